/*
 * Loads views from JSON files, binds them to view models and checks what the components show. The
 * fixture registers the types first, because the files refer to them by name, then instantiates
 * one SampleScreen and registers it in a UIFrame. Tests show the screen with a model, change the
 * model's values and look up the affected components by their path. The last test runs the view
 * check over a correct and a faulty folder and compares the faults word for word.
 */
#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/Json.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ItemList.h"
#include "engine/ui/UIFrame.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/binding/Operators.h"
#include "engine/ui/binding/SampleViewModel.h"
#include "engine/ui/binding/ViewCheck.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "engine/ui/layout/LayoutElement.h"

#include <cstring>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <set>

using namespace Engine;

namespace
{

class TabViewModel : public ViewModel
{
public:
    Observable<bool> IsSelected{false}, HasAlert{false};
    Command<> Click;
    // C++ keeps no member names at run time; this description supplies those that a file can bind
    // to.
    BOOST_DESCRIBE_CLASS(TabViewModel, (ViewModel), (IsSelected, HasAlert, Click), (), ())
};

class CardViewModel : public ViewModel
{
public:
    explicit CardViewModel(float height = 0) : Height(height) {}

    Observable<float> Height;
    BOOST_DESCRIBE_CLASS(CardViewModel, (ViewModel), (Height), (), ())
};

// Adds no members, but the type alone picks another template. That template has a fixed height of
// 300, whatever Height says.
class BigCardViewModel : public CardViewModel
{
    BOOST_DESCRIBE_CLASS(BigCardViewModel, (CardViewModel), (), (), ())
};

// The screen's list has no template under this name, so the one for its base class CardViewModel
// serves, and the item gets the height 10.
class SmallCardViewModel : public CardViewModel
{
public:
    SmallCardViewModel() : CardViewModel(10) {}

    BOOST_DESCRIBE_CLASS(SmallCardViewModel, (CardViewModel), (), (), ())
};

// Hides the engine's class of the same name within this namespace, so that one has to be written
// as Engine::SampleViewModel.
class SampleViewModel : public ViewModel
{
public:
    Observable<std::shared_ptr<TabViewModel>> AllTab{std::make_shared<TabViewModel>()},
        NewTab{std::make_shared<TabViewModel>()};
    ObservableCollection<CardViewModel> Cards;
    BOOST_DESCRIBE_CLASS(SampleViewModel, (ViewModel), (AllTab, NewTab, Cards), (), ())
};

class SampleScreen : public Window<SampleViewModel>
{};

// Gives the opacity of a tab: 1 when it is selected, 0.5 when it is not.
class SelectedToAlpha : public Operator<bool, float>
{
    float Convert(const bool& value) override { return value ? 1.f : 0.5f; }
};

/// Fails when its item is taken, and where it gets services already before.
class Stumbler : public Component, public IPooledItem
{
public:
    // Reached only when the list has services to hand on. Until then an item gets as far as
    // OnTaken and fails there.
    void Construct(Scope&) { throw InvalidOperationError("No service."); }

    void OnTaken() override { throw InvalidOperationError("No picture."); }

    void OnReturned() override {}

    BOOST_DESCRIBE_CLASS(Stumbler, (Component), (), (), ())
};

class ViewFileTest : public testing::Test
{
protected:
    ViewFileTest()
    {
        // All types have to be known before the screen is loaded below.
        RegisterDataTypes(types);
        RegisterSceneTypes(types);
        RegisterUiTypes(types);
        types.Add<TabViewModel>();
        types.Add<CardViewModel>();
        types.Add<BigCardViewModel>();
        types.Add<SmallCardViewModel>();
        types.Add<SampleViewModel>();
        types.Add<SampleScreen>();
        types.Add<SelectedToAlpha>();
        types.Add<Stumbler>();

        SceneObject& object = Scenes::Current().Active().Create("Frame");
        object.Add<RectTransform>();
        frame = &object.Add<UIFrame>();
        // Inactive, so that the screen doesn't appear before the frame shows it.
        screen = Instantiate(assets.Load<SampleScreen>("UI/SampleScreen"), {.Active = false});
        frame->Register(*screen);
    }

    // The path has to exist below the screen and the object there has to carry a T; both results
    // are used unchecked.
    template <class T>
    T& At(const char* path)
    {
        return *screen->GetTransform().Find(path)->Get<T>();
    }

    TypeRegistry types;
    Application application;
    Assets assets{types, {"tests/engine/ui/Views"}};
    // Owned by its scene object. It is set in the constructor's body, after the types are
    // registered.
    UIFrame* frame;
    Ref<SampleScreen> screen;
    std::shared_ptr<SampleViewModel> model = std::make_shared<SampleViewModel>();
};

TEST_F(ViewFileTest, CopiesStandWhereTheirModelDoes)
{
    const auto model = assets.Load<SceneObject>("UI/Corners");
    const auto placeOf = [](const SceneObject& top) {
        return top.GetTransform().Find("Card/Badge")->LocalPosition().XY();
    };
    EXPECT_EQ(placeOf(*model), Vec2(160, 20)); // from the card's own pivot
    const Ref<SceneObject> copy = Instantiate(model);
    EXPECT_EQ(placeOf(*copy), Vec2(160, 20));
    // A copy of a living copy must not shift either, so this one is made from the instance instead
    // of the loaded file.
    EXPECT_EQ(placeOf(*Instantiate(*copy)), Vec2(160, 20));

    const Ref<SceneObject> more = Instantiate(assets.Load<SceneObject>("UI/CornersWithMore"));
    const auto* card = more->GetTransform().Find("Card")->As<RectTransform>();
    const auto* cover = more->GetTransform().Find("Card/Cover")->As<RectTransform>();
    // A local position counts from the parent's pivot. A centred child therefore stands at the
    // centre of the card's rectangle, which is zero only for a pivot in the middle.
    EXPECT_EQ(cover->LocalPosition().XY(), card->GetRect().Center());
}

TEST_F(ViewFileTest, TellsPeopleWhatWasAuthored)
{
    // Bound members come out as the binding that was authored, such as "{NewTab}", and not as
    // their current value. The callback turns a referenced object into its asset path, which is
    // how the templates get readable names.
    const auto write = [&]<class T>(const T& component) {
        return WriteAuthored(TypeOf<T>(), &component, [&](const Living& object) { return assets.PathOf(object); });
    };
    EXPECT_EQ(write(At<ViewModelComponent>("Tabs/New")), R"({"ViewModel":"{NewTab}"})");
    EXPECT_EQ(write(At<ItemList>("Cards")),
              R"({"Templates":{"CardViewModel":"UI/Items/Card","BigCardViewModel":"UI/Items/BigCard"},)"
              R"("Items":"{Cards}"})");
}

TEST_F(ViewFileTest, AFileBecomesAScreen)
{
    Forget(frame->Show<SampleScreen>(model));
    application.Step(0.02);
    EXPECT_EQ(screen->Element().Size(), frame->Element().Size());

    // Each tab binds to a view model of its own.
    EXPECT_FLOAT_EQ(At<CanvasGroup>("Tabs/All").Alpha, 0.5f);
    model->AllTab.Value()->IsSelected.Set(true);
    EXPECT_FLOAT_EQ(At<CanvasGroup>("Tabs/All").Alpha, 1);
    // Selecting one tab leaves the other as it was, though both have the same type of view model.
    EXPECT_FLOAT_EQ(At<CanvasGroup>("Tabs/New").Alpha, 0.5f);
    int clicks = 0;
    const Subscription subscription = model->NewTab.Value()->Click.Subscribe([&] { clicks++; });
    EXPECT_FALSE(At<RectTransform>("Lamp").Object().IsActive());
    // One press does two things: it reaches the subscriber of Click and switches the lamp on.
    At<Button>("Tabs/New").Press();
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(At<RectTransform>("Lamp").Object().IsActive());
    model->NewTab.Value()->IsSelected.Set(true);
    EXPECT_EQ(At<RectTransform>("Lamp").Size(), Vec2(1, 80)); // the width alone is bound

    // What switches an object off can switch it on again, also on a screen that was away.
    SceneObject& badge = At<RectTransform>("Tabs/All/Badge").Object();
    EXPECT_FALSE(badge.IsActive());
    model->AllTab.Value()->HasAlert.Set(true);
    EXPECT_TRUE(badge.IsActive());
    // HasAlert changes while the screen is away, so showing it again has to bring the badge up to
    // date. The tab's CanvasGroup is destroyed in between, and a binding without its target must
    // not keep the others from working.
    Forget(frame->HideAll());
    Destroy(At<CanvasGroup>("Tabs/New")); // it was bound, too
    application.Step(0.02);
    model->AllTab.Value()->HasAlert.Set(false);
    Forget(frame->Show<SampleScreen>(model));
    EXPECT_FALSE(badge.IsActive());
    model->AllTab.Value()->HasAlert.Set(true);
    EXPECT_TRUE(badge.IsActive());
}

TEST_F(ViewFileTest, ListsShowTheirCollectionWhateverHappensToIt)
{
    Forget(frame->Show<SampleScreen>(model));
    ItemList& list = At<ItemList>("Cards");
    // Cycles through the three types: 0 gives a big card, 1 a small one, and 5 a plain card of
    // height 5.
    const auto make = [](int i) -> std::shared_ptr<CardViewModel> {
        if (i % 3 == 0) return std::make_shared<BigCardViewModel>();
        if (i % 3 == 1) return std::make_shared<SmallCardViewModel>();
        return std::make_shared<CardViewModel>(static_cast<float>(i));
    };
    // A fixed start makes each run take the same path.
    std::uint32_t random = 7;
    const auto next = [&](int below) {
        // Unsigned arithmetic wraps around without harm, and the upper 16 bits fit into an int
        // without a sign, so the result lies between 0 and below - 1. The first draw is 15648,
        // which gives 8 for next(10). The argument must not be 0.
        return static_cast<int>((random = random * 1664525 + 1013904223) >> 16) % below;
    };
    std::size_t most = 0;
    for (int i = 0; i < 300; i++)
    {
        const int count = static_cast<int>(model->Cards.Count());
        const int what = next(10);
        // Five draws in ten insert, three remove, one reverses and one clears. An empty collection
        // gets an insertion whatever was drawn, because next(count) would divide by zero. So the
        // first round inserts although it drew 8.
        if (what < 5 || count == 0)
            model->Cards.Insert(static_cast<std::size_t>(next(count + 1)), make(i));
        else if (what < 8)
            model->Cards.Remove(model->Cards[static_cast<std::size_t>(next(count))]);
        else if (what == 8)
        {
            // Replace gets the same view models in another order, and the items have to follow
            // them to their new places.
            std::vector<std::shared_ptr<CardViewModel>> turned(model->Cards.begin(), model->Cards.end());
            std::ranges::reverse(turned);
            model->Cards.Replace(turned);
        }
        else
            model->Cards.Clear();
        most = std::max(most, model->Cards.Count());
        application.Step(0.02);

        // Stops the test on a mismatch, since the loop below uses one index for both lists.
        ASSERT_EQ(list.Items().size(), model->Cards.Count());
        for (std::size_t j = 0; j < model->Cards.Count(); j++)
        {
            const ItemList::Item& item = list.Items()[j];
            ASSERT_EQ(item.ViewModel, model->Cards[j]);
            ASSERT_TRUE(item.Object->IsActive());
            // Items in use stand first and in the order of the collection, so returned ones that
            // remain below the list have to come after them.
            ASSERT_EQ(item.Object->GetTransform().SiblingIndex(), static_cast<int>(j));
            const float height =
                std::dynamic_pointer_cast<BigCardViewModel>(model->Cards[j]) ? 300 : model->Cards[j]->Height.Value();
            ASSERT_EQ(item.Object->Get<LayoutElement>()->Height, height);
        }
    }
    // A list that made a new object for each insertion would grow with the 300 rounds. The bound
    // depends only on the largest number of cards shown at one time.
    EXPECT_LE(list.GetTransform().ChildCount(), static_cast<int>(3 * most)); // returned items serve again
}

TEST_F(ViewFileTest, AListGoesOnAfterAnItemThatFails)
{
    Forget(frame->Show<SampleScreen>(model));
    ItemList& list = At<ItemList>("Cards");
    // An entry for the exact type goes before the one for its base class, so small cards now use
    // the broken template.
    list.Templates.Add("SmallCardViewModel", assets.Load<SceneObject>("UI/Items/BrokenCard"));
    LogCapture log;
    model->Cards.Add(std::make_shared<SmallCardViewModel>());
    EXPECT_TRUE(log.Contains("No picture."));
    // From here on the list has services, and the next broken item fails earlier, in Construct.
    list.Construct(application.Services());
    model->Cards.Add(std::make_shared<SmallCardViewModel>());
    EXPECT_TRUE(log.Contains("No service."));
    model->Cards.Add(std::make_shared<CardViewModel>(20.f));
    // Each view model keeps its entry, so indexes still match the collection. The item that failed
    // in OnTaken stays visible, the one that failed in Construct has no object, and the third is
    // not affected.
    ASSERT_EQ(list.Items().size(), 3u);
    EXPECT_TRUE(list.Items()[0].Object->IsActive());
    EXPECT_FALSE(list.Items()[1].Object);
    EXPECT_TRUE(list.Items()[2].Object->IsActive());
}

TEST_F(ViewFileTest, SampleValuesShowAScreenWithoutItsViewModel)
{
    const char* values = R"json({
        "AllTab": { "IsSelected": true, "HasAlert": false, "Click": "()" },
        "NewTab": { "IsSelected": false, "HasAlert": true, "Click": "()" },
        "Cards": [{ "$type": "CardViewModel", "Height": 20 }, { "$type": "BigCardViewModel", "Height": 1 }] })json";
    // The "$type" of each card decides which template the list takes. The big card shows 300
    // although its sample says 1. Nothing steps the application here: the values are in place when
    // Show returns.
    Forget(frame->Show<SampleScreen>(Engine::SampleViewModel::FromJson(values)));
    EXPECT_EQ(At<CanvasGroup>("Tabs/All").Alpha, 1);
    EXPECT_TRUE(At<RectTransform>("Tabs/New/Badge").Object().IsActive());
    const auto& items = At<ItemList>("Cards").Items();
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0].Object->Get<LayoutElement>()->Height, 20);
    EXPECT_EQ(items[1].Object->Get<LayoutElement>()->Height, 300);
    At<Button>("Tabs/New").Press();
    EXPECT_TRUE(At<RectTransform>("Lamp").Object().IsActive());
}

TEST_F(ViewFileTest, TheCheckFollowsEveryPath)
{
    const auto check = [&](const char* folder) {
        Assets files(types, {folder});
        // Has to come before CheckAll, which would otherwise run without the check of the views.
        AddViewCheck(files);
        std::set<std::string> faults;
        files.OnFault = [&](const AssetFault& fault) {
            const std::string text = fault.ToText();
            // Cuts off the folder and the slash after it, so that
            // "tests/engine/ui/Broken/Items/Card.json" becomes "Items/Card.json". A text that
            // starts otherwise stays whole. The set makes the order irrelevant and counts equal
            // faults once.
            faults.insert(text.starts_with(folder) ? text.substr(std::strlen(folder) + 1) : text);
        };
        files.CheckAll();
        return faults;
    };
    EXPECT_EQ(check("tests/engine/ui/Views"), std::set<std::string>());
    // Two faults can share one position, as in Items/Card.json. A suggestion comes only with a
    // similar name: "Clik" gets one, "Size" gets none.
    const std::set<std::string> expected = {
        R"(Items/Card.json:1:43: LayoutElement: there is no member "Hight" in CardViewModel; did you mean "Height"?)",
        R"(Items/Card.json:1:43: LayoutElement: there is no operator "Doubled")",
        R"(UI/SampleScreen.json:10:65: Well, When: nothing can be bound here)",
        R"(UI/SampleScreen.json:5:7: Tab, Button: there is no member "Clik" in TabViewModel; did you mean "Click"?)",
        R"(UI/SampleScreen.json:6:24: Tab, CanvasGroup: only a variable can be bound to this member)",
        R"(UI/SampleScreen.json:7:64: Cards, LayoutElement: expected optional<float>, not bool)",
        R"(UI/SampleScreen.json:7:97: Cards, LayoutElement: there is no member "Size" in TabViewModel)",
        R"(UI/SampleScreen.json:8:21: Cards, ItemList: this can't be bound to Observable<bool>)",
        R"(UI/SampleScreen: Cards, ItemList: there is no view model "Card")",
    };
    EXPECT_EQ(check("tests/engine/ui/Broken"), expected);
}

} // namespace
