/*
 * Checks how dependency scopes and scene objects live together: scopes built while a scene loads,
 * scopes made from a template, and loads that fail or are cancelled. Components, Configure and the
 * callbacks write into one diary, and the expected strings fix the order between them. Services
 * are constructed and initialized with their scope, and disposed when it ends. Their objects
 * follow the rules of the scene and leave at a step or with the unload.
 */
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/ScopeComponent.h"
#include "engine/scene/Transform.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

// Shared by the whole file and alive between tests, which is why the fixture clears it first.
std::string diary;

void Note(const std::string& what)
{
    diary += (diary.empty() ? "" : " ") + what;
}

std::string TakeDiary()
{
    return std::exchange(diary, {});
}

// A service that carries the name of the scope that supplied it, so the diary can tell whose rules
// a witness was given.
class Rules
{
public:
    explicit Rules(std::string name) : Name(std::move(name)) {}

    std::string Name;
};

/// Writes down what happens to it, as a component and as a service.
class Witness : public Component, public IInitializable, public IDisposable
{
public:
    // The argument comes from the scope. Where no Rules are registered, making the witness as a
    // service fails with InvalidOperationError.
    void Construct(Rules& rules) { Note(Name() + ".constructed by " + rules.Name); }

    void OnCreated() override { Note(Name() + ".created"); }

    void OnEnabled() override { Note(Name() + ".enabled"); }

    void OnDisabled() override { Note(Name() + ".disabled"); }

    void OnDestroyed() override { Note(Name() + ".destroyed"); }

    void Initialize() override { Note(Name() + ".initialized"); }

    void Dispose() override { Note(Name() + ".disposed"); }

    BOOST_DESCRIBE_CLASS(Witness, (Component), (), (), ())
};

class LevelScope : public ScopeComponent
{
public:
    void Configure(Builder& builder) override
    {
        Note("level configured");
        // Takes the name of the scope's own object, hence "constructed by level" in the diary.
        builder.Use(Rules(Name()));
        // Takes a witness that already stands in the scene, whereas the next line makes a new one
        // from a template below this object. Initialization follows this order and disposal
        // reverses it.
        AddFound<Witness>(builder, GetTransform().Find("spawn")->Object());
        AddCopy<Witness>(builder, Assets::Current().Load<Witness>("Props/Wind"), Object());
    }

    BOOST_DESCRIBE_CLASS(LevelScope, (ScopeComponent), (), (), ())
};

class ScopeTests : public testing::Test
{
protected:
    ScopeTests()
    {
        diary.clear();
        RegisterSceneTypes(types);
        types.Add<Witness>();
        types.Add<LevelScope>();
    }

    Application application;
    TypeRegistry types;
    // Built from a registry that is still empty. The constructor's body fills it afterwards,
    // before a test loads anything, and types must be declared above assets.
    Assets assets{types, {std::filesystem::path("tests/engine/scene/Level")}};
    Scenes& scenes = Scenes::Current();
};

TEST_F(ScopeTests, ALoadedSceneBuildsItsScopesAndThenWakesAtOnce)
{
    // An unknown name gives null and throws nothing.
    EXPECT_EQ(scenes.LoadAdditive("Atlantis"), nullptr);

    Scope& root = application.Services().CreateChild();
    // Case doesn't matter in the name: asked for as "canyon", the scene is found as "Canyon".
    const auto load = scenes.LoadAdditive("canyon", {.Parent = &root, .Install = [](ScopeComponent& scope, Builder&) {
                                                         Note("installed into " + scope.Name());
                                                     }});
    // The scene can be found at once, but it isn't loaded and none of its scopes has been
    // configured.
    EXPECT_TRUE(scenes.Find("Canyon").IsValid());
    EXPECT_FALSE(scenes.Find("Canyon").IsLoaded());
    EXPECT_EQ(TakeDiary(), "");
    application.Finish(load->Done());
    EXPECT_EQ(load->Progress(), 1);
    // Configure runs first and Install after it. The services are then constructed and initialized
    // before the first object in the scene wakes. After that OnCreated goes through the whole
    // scene, followed by OnEnabled.
    EXPECT_EQ(TakeDiary(),
              "level configured installed into level spawn.constructed by level Wind.constructed by level "
              "spawn.initialized Wind.initialized rock.created level.created spawn.created Wind.created rock.enabled "
              "level.enabled spawn.enabled Wind.enabled");

    const Scene canyon = scenes.Find("Canyon");
    EXPECT_TRUE(canyon.IsLoaded());
    auto* level = canyon.Roots().at(1)->Get<LevelScope>();
    // The scope component can be had from its own services, by its own class and by its base.
    EXPECT_EQ(&level->Services().Get<LevelScope>(), level);
    EXPECT_EQ(&level->Services().Get<ScopeComponent>(), level);

    // Parked and back: nothing but the switches.
    SceneObject& container = canyon.Create("Parked");
    container.SetActive(false);
    for (SceneObject* object : canyon.Roots())
        if (object != &container) object->GetTransform().SetParent(&container.GetTransform());
    EXPECT_EQ(TakeDiary(), "rock.disabled level.disabled spawn.disabled Wind.disabled");
    for (Transform* object : container.GetTransform().Children())
        object->SetParent(nullptr);
    EXPECT_EQ(TakeDiary(), "rock.enabled level.enabled spawn.enabled Wind.enabled");

    const Subscription subscription = scenes.Unloaded.Subscribe([&](const Scene& scene) {
        EXPECT_EQ(scene, canyon);
        Note("unloaded");
    });
    application.Finish(scenes.Unload(canyon));
    // The level's witnesses are disabled before the services are disposed, last made first, and
    // destroyed only after that, so OnDestroyed runs on disposed services. The object "hidden" was
    // never created or enabled, yet it gets its OnDestroyed.
    EXPECT_EQ(TakeDiary(), "rock.disabled rock.destroyed level.disabled spawn.disabled Wind.disabled Wind.disposed "
                           "spawn.disposed level.destroyed spawn.destroyed hidden.destroyed Wind.destroyed unloaded");
    EXPECT_FALSE(canyon.IsValid());
}

TEST_F(ScopeTests, AFailingScopeFailsTheLoadAndLeavesNothingBehind)
{
    // Install throws after Configure has run, so no witness is constructed or woken. The error
    // comes out of Finish, and the objects already read are destroyed without having been created
    // or enabled.
    const auto load = scenes.LoadAdditive(
        "Canyon", {.Install = [](ScopeComponent&, Builder&) { throw InvalidOperationError("No level for you."); }});
    EXPECT_THROW(application.Finish(load->Done()), InvalidOperationError);
    EXPECT_FALSE(scenes.Find("Canyon").IsValid());
    EXPECT_EQ(TakeDiary(), "level configured rock.destroyed level.destroyed spawn.destroyed hidden.destroyed");
}

TEST_F(ScopeTests, ALoadEndsWithTheScopeItWasMeantFor)
{
    Scope& battle = application.Services().CreateChild();
    const auto load = scenes.LoadAdditive("Canyon", {.Parent = &battle});
    // Ending the parent scope cancels the load before anything is configured, which the empty
    // diary shows.
    battle.Dispose();
    EXPECT_THROW(application.Finish(load->Done()), Cancelled);
    EXPECT_FALSE(load->GetScene().IsValid());
    EXPECT_EQ(TakeDiary(), "");
}

// Fails in its own constructor, when the object meant to carry it may already exist. That object
// must go as well.
class Broken : public Witness
{
public:
    Broken() { throw InvalidOperationError("It can't be made."); }
};

TEST_F(ScopeTests, ObjectsThatCantBeFinishedGo)
{
    const auto wind = assets.Load<Witness>("Props/Wind");
    const auto outpost = assets.Load<LevelScope>("Props/Outpost");
    // Counted after both templates are loaded, so that they don't pass for leftovers.
    const int before = Living::Count();
    const auto make = [&](auto addService) {
        application.Services().CreateChild([&](Builder& builder) { addService(builder); }); // there are no Rules
    };
    EXPECT_THROW(make([](Builder& builder) { AddOnNewObject<Witness>(builder, "crew"); }), InvalidOperationError);
    EXPECT_THROW(make([](Builder& builder) { AddOnNewObject<Broken>(builder, "wreck"); }), InvalidOperationError);
    EXPECT_THROW(make([&](Builder& builder) { AddCopy<Witness>(builder, wind); }), InvalidOperationError);
    EXPECT_THROW(Instantiate(outpost), KeyNotFoundError);
    // What the failed attempts have destroyed leaves only in a step, so counting earlier would be
    // too soon.
    application.Step(0.02);
    EXPECT_EQ(Living::Count(), before);
    EXPECT_TRUE(scenes.Active().Roots().empty());
}

TEST_F(ScopeTests, AChildScopeStandsOnACopyOfATemplate)
{
    SceneObject& top = scenes.Active().Create("battle");
    auto& battle = top.Add<ScopeComponent>();
    // The new scope stands on a copy of the template, placed below the battle's object. Only the
    // crew is added to the builder as a service; the diary has no constructed or initialized note
    // for the copy's own witness.
    auto& vehicle = CreateChildScope(battle, assets.Load<Witness>("Props/Wind"), [](Builder& builder) {
        builder.Use(Rules("vehicle"));
        AddOnNewObject<Witness>(builder, "crew");
    });
    // The crew is complete, Initialize included, before the copy itself wakes. In a loaded scene
    // Initialize comes before OnCreated, but here the crew is created and enabled first.
    EXPECT_EQ(TakeDiary(), "crew.constructed by vehicle crew.created crew.enabled crew.initialized Wind.created "
                           "Wind.enabled");
    EXPECT_EQ(vehicle.Object().Parent(), &top);
    EXPECT_TRUE(vehicle.IsResolvable());

    const Ref<ScopeComponent> reference = vehicle;
    // Dispose ends the services at once, but the objects stay until the next step. In between the
    // reference is still valid while the scope no longer resolves anything.
    vehicle.Dispose();
    EXPECT_EQ(TakeDiary(), "Wind.disabled crew.disposed");
    EXPECT_FALSE(reference->IsResolvable());
    application.Step(0.02);
    EXPECT_FALSE(reference);
    EXPECT_EQ(TakeDiary(), "crew.disabled crew.destroyed Wind.destroyed");
}

} // namespace
