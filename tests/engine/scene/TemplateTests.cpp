/*
 * Checks templates from file to copy: references, authored events and bindings, injection,
 * overrides in nested templates, and faults. A reference to a part inside a template leads to the
 * matching part in the copy, while a reference to another template stays shared. The fixture only
 * fills a type registry; each test opens its own assets on it, and those that create objects build
 * an application first. Loading and checking files need no application.
 */
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/Json.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "engine/scene/AuthoredBindings.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/ResourceReferenceComponent.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/TemplateFile.h"
#include "engine/scene/Transform.h"
#include "tests/support/BrokenFiles.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <map>

using namespace Engine;

namespace
{

class Plate : public Component
{
public:
    int Thickness = 1;

    static void Mark(Marks<Plate>& marks) { marks[&Plate::Thickness].Main(); }
    BOOST_DESCRIBE_CLASS(Plate, (Component), (Thickness), (), ())
};

class Banner : public Component
{
public:
    std::string Text;
    std::vector<Color> Colors;
    // Not described, so it is no part of the authored data. Wave and Say are described, which lets
    // an event in a file call them by name.
    int Waves = 0;

    void Wave() { Waves++; }

    void Say(const std::string& text) { Text = text; }

    BOOST_DESCRIBE_CLASS(Banner, (Component), (Text, Colors, Wave, Say), (), ())
};

class Sign : public Component
{
public:
    const std::string& Text() const { return text; }

    static void Mark(Marks<Sign>& marks) { marks[&Sign::text].Main(); }

private:
    // Private but listed in the description, so files can set what other code can only read
    // through Text().
    std::string text, shade;

    BOOST_DESCRIBE_CLASS(Sign, (Component), (), (), (text, shade))
};

class Clip
{
public:
    int Shots = 0;
};

class Gun : public Component
{
public:
    float Range = 10;
    Ref<Transform> Muzzle;
    Ref<Plate> Armour;
    Ref<SceneObject> Target;
    Template<Gun> Shell;
    AuthoredEvent OnFired;
    // Left out of the description and set by Construct alone, so a value here proves that
    // injection took place.
    Clip* Loaded = nullptr;

    void Construct(Clip& clip) { Loaded = &clip; }

    static void Mark(Marks<Gun>& marks)
    {
        marks[&Gun::Range].AtLeast(0);
        // Adding a gun to an object adds a plate along with it. The rule holds for derived classes
        // too, as Mortar shows.
        marks.Needs<Plate>();
        marks.OnlyOne();
    }
    BOOST_DESCRIBE_CLASS(Gun, (Component), (Range, Muzzle, Armour, Target, Shell, OnFired), (), ())
};

class Mortar : public Gun
{
    BOOST_DESCRIBE_CLASS(Mortar, (Gun), (), (), ())
};

// Neither described nor registered, which makes any object that carries it impossible to copy.
class Unknown : public Component
{};

const std::filesystem::path TestFolder = "tests/engine/scene";

class TemplateTests : public testing::Test
{
protected:
    TemplateTests()
    {
        RegisterDataTypes(types);
        RegisterSceneTypes(types);
        types.Add<Plate>();
        types.Add<Banner>();
        types.Add<Sign>();
        types.Add<Gun>();
    }

    TypeRegistry types;
};

TEST_F(TemplateTests, CopiesStandOnTheirOwn)
{
    Application application;
    Assets assets(types, {TestFolder / "Sample"});
    Template<Gun> scout = assets.Load<Gun>("Vehicles/Scout");
    EXPECT_EQ(scout, assets.Load<Gun>("Vehicles/Scout"));
    // The shell names itself as its own shell, so loading has to cope with a template that refers
    // back to itself.
    EXPECT_EQ(scout->Shell->Shell, scout->Shell);

    const Ref<Gun> gun = Instantiate(scout, {.Active = false, .Position = Vec3(1, 2, 3)});
    EXPECT_EQ(gun->Range, 30);
    // Another template, hence shared with the original. Muzzle and Armour below point at parts of
    // the new copy.
    EXPECT_EQ(gun->Shell, scout->Shell);
    EXPECT_EQ(gun->Object().Name(), "Scout");
    EXPECT_EQ(gun->Object().Layer(), 2);
    EXPECT_FALSE(gun->Object().IsActive());
    Transform& top = gun->GetTransform();
    EXPECT_EQ(gun->Muzzle, Ref(*top.Find("Turret/Barrel")));
    EXPECT_EQ(gun->Armour->Thickness, 4);
    EXPECT_EQ(&gun->Armour->GetTransform(), top.Find("Turret"));
    // With the poses that the last test prints for Hero, the turret adds (0, 1, 0) to (1, 2, 3).
    // Its quarter turn swings the barrel's (0, 0, 2) round to (2, 0, 0), which gives (3, 3, 3).
    EXPECT_TRUE(Approximately(gun->Muzzle->Position(), Vec3(3, 3, 3)));

    auto* banner = top.Find("Turret/Flag")->Get<Banner>();
    EXPECT_EQ(banner->Colors.size(), 2u);
    const auto& bindings = banner->Get<AuthoredBindings>()->Entries;
    ASSERT_EQ(bindings.size(), 1u);
    EXPECT_EQ(bindings[0].Target, Ref(*banner));
    // The binding arrives as the text that was written: loading and copying leave the braces
    // unresolved.
    EXPECT_EQ(bindings[0].Binding.Member + " = " + bindings[0].Binding.Text, "Text = {Team.Name}");

    gun->Object().SetActive(true);
    int heard = 0;
    // Reads the count during the event. A 1 shows that the authored steps ran before the
    // subscriber; the other way round it would be 0.
    const Subscription subscription = gun->OnFired.Subscribe([&] { heard = banner->Waves; });
    gun->OnFired.Raise();
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(banner->Text, "Hit!");
    EXPECT_TRUE(banner->IsActive());
    // The event switched on the flag of the copy. The flag in the template must still be off, or
    // later copies would start out wrong.
    EXPECT_FALSE(scout->GetTransform().Find("Turret/Flag")->Object().IsSwitchedOn());
}

TEST_F(TemplateTests, ObjectsCarryReferencesToOtherTemplates)
{
    Application application;
    Assets assets(types, {TestFolder / "Sample"});
    const auto carrier = assets.Load<EngineObjectResourceReferenceComponent>("Props/Crate");
    EXPECT_EQ(carrier->Reference.Load(), assets.Load<SceneObject>("Props/Flag"));
    // As asks for a component on the object that is referred to. The flag has a banner but no gun,
    // so the second request gives null.
    EXPECT_NE(carrier->Reference.As<Banner>().Load(), nullptr);
    EXPECT_EQ(carrier->Reference.As<Gun>().Load(), nullptr);
}

TEST_F(TemplateTests, AValueTakesThePlaceOfItsOwnBindingAlone)
{
    Assets assets(types, {TestFolder / "Sample"});
    const auto front = assets.Load<Sign>("Props/ShopSign");
    // A plain value removes the binding to the same member and leaves others alone. The front has
    // no bindings left, while the back has a value for its text and keeps the binding for its
    // shade.
    EXPECT_EQ(front->Text(), "Shop");
    EXPECT_TRUE(front->Get<AuthoredBindings>()->Entries.empty());

    const auto* back = front->GetTransform().Find("Back")->Get<Sign>();
    EXPECT_EQ(back->Text(), "Closed");
    const auto& bindings = back->Get<AuthoredBindings>()->Entries;
    ASSERT_EQ(bindings.size(), 1u);
    EXPECT_EQ(bindings[0].Binding.Member, "Shade");
}

TEST_F(TemplateTests, InjectsInactiveComponentsToo)
{
    Application application;
    Assets assets(types, {TestFolder / "Sample"});
    Clip clip;
    // Passed by reference, so the gun must receive this very clip. A copy would have another
    // address.
    Scope& scope = application.Services().CreateChild([&](Builder& builder) { builder.Use(std::ref(clip)); });
    const Ref<Gun> gun = Instantiate(assets.Load<Gun>("Vehicles/Scout"), {.Active = false, .Services = &scope});
    EXPECT_EQ(gun->Loaded, &clip);
}

TEST_F(TemplateTests, AddsWhatABaseClassNeeds)
{
    Application application;
    // Registered here and not in the fixture. The class has no marks of its own, so the plate can
    // only come from the rule on Gun.
    types.Add<Mortar>();
    SceneObject& object = Scenes::Current().Active().Create("Battery");
    object.Add<Mortar>();
    EXPECT_NE(object.Get<Plate>(), nullptr);
}

TEST_F(TemplateTests, ACopyThatFailsLeavesNothing)
{
    Application application;
    const Scene scene = Scenes::Current().Active();
    SceneObject& object = scene.Create("Tank");
    scene.Create("Wheel", scene.Create("Axle", object));
    // Sits two levels down, beside a branch that can be copied, so a copy may be well under way
    // when it fails.
    scene.Create("Crew", scene.Create("Turret", object)).Add<Unknown>();
    const int before = Living::Count();
    EXPECT_THROW(CopyObject(object), InvalidOperationError);
    // No step lies between the throw and this count, so the partial copy must be gone at once and
    // not merely marked.
    EXPECT_EQ(Living::Count(), before);
}

TEST_F(TemplateTests, CheckFindsTheFaultOfEachFile)
{
    // Both folders are opened, but the faults to expect are those written down in Broken.
    Assets assets(types, {TestFolder / "Broken", TestFolder / "Sample"});
    ExpectFaultsAsWritten(assets, TestFolder / "Broken");
}

TEST_F(TemplateTests, NestedTemplatesTakeOverridesOnEachLevel)
{
    Assets assets(types, {TestFolder / "Sample"});
    // Turns a fault met while loading into a test failure, which would otherwise show only as odd
    // text.
    assets.OnFault = [](const AssetFault& fault) { ADD_FAILURE() << fault.ToText(); };
    const auto scene = assets.Load<SceneFile>("Scenes/Sample");
    std::map<const void*, std::string> parts;
    // A pass of its own, because a reference may lead to a part that comes later. The names have
    // to be complete before the first member is written.
    scene->EachPart([&](const TypeInfo&, void* part, const std::string& where) { parts[part] = where; });
    const auto nameOf = [&](const Living& object) {
        // Casting to const void* gives the address of the complete object. A Living base may lie
        // elsewhere inside it, and the map would then miss the part.
        const auto part = parts.find(dynamic_cast<const void*>(&object));
        // What isn't part of the scene must be an asset and is written as its path, such as
        // Props/Shell.
        return part == parts.end() ? assets.PathOf(object) : part->second;
    };
    std::string text;
    scene->EachPart([&](const TypeInfo& type, void* part, const std::string& where) {
        const std::string members = WriteAuthored(type, part, nameOf);
        // Parts that have nothing but defaults come out as {} and are skipped, so the text shows
        // only what the files have set.
        if (where.starts_with("Hero") && members != "{}") text += where + " " + members + "\n";
    });
    EXPECT_EQ(text, R"(Hero {"Layer":2}
Hero, Transform {"Position":[10.0,0.0,5.0]}
Hero, Gun {"Range":30.0,"Muzzle":"Hero/Turret/Barrel, Transform","Armour":"Hero/Turret, Plate","Target":"Ground",)"
                    R"("Shell":"Props/Shell","OnFired":{"Owner":"Hero, Gun","Steps":[)"
                    R"({"Target":"Hero/Turret/Flag, Banner","Call":"Wave"},)"
                    R"({"Target":"Hero/Turret/Flag","Call":["SetActive",true]},)"
                    R"({"Target":"Hero/Turret/Flag, Banner","Call":["Say","Hit!"]}]}}
Hero/Turret, Transform {"Position":[0.0,1.0,0.0],"Rotation":[0.0,90.0,0.0]}
Hero/Turret, Plate {"Thickness":2}
Hero/Turret, Plate {"Thickness":4}
Hero/Turret/Barrel, Transform {"Position":[0.0,0.0,2.0]}
Hero/Turret/Flag {"Active":false}
Hero/Turret/Flag, Transform {"Position":[0.0,1.0,0.0]}
Hero/Turret/Flag, Banner {"Text":"Hero","Colors":["#00ff00","#0000ff"]}
Hero/Turret/Antenna, Transform {"Scale":[0.5,0.5,0.5]}
Hero/Turret/Antenna, Plate {"Thickness":3}
)");
}

} // namespace
