/*
 * Checks the HUD widgets in a scene: row and grid layouts, placement beside a touched element,
 * touch binders, a delayed fill, animated dots and operators that turn bound values into text. The
 * fixture registers the types and builds the application; Make adds elements and PlacesIn turns a
 * layout into a short text to compare. Layout tests force a rebuild, timed ones step the
 * application, and binding tests put a view model on a parent of the bound elements.
 */
#include "engine/data/DataTypes.h"
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/binding/SampleViewModel.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "engine/ui/layout/Layout.h"
#include "game/hud/widgets/BindingOperators.h"
#include "game/hud/widgets/DelayedFillSlider.h"
#include "game/hud/widgets/EllipsisLabel.h"
#include "game/hud/widgets/Layouts.h"
#include "game/hud/widgets/Placement.h"
#include "game/hud/widgets/WidgetTypes.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Widgets : public testing::Test
{
protected:
    // Registers in its own constructor, so the types are complete before application, the next
    // member, is built.
    struct GameTypes : TypeRegistry
    {
        GameTypes()
        {
            RegisterDataTypes(*this);
            RegisterSceneTypes(*this);
            RegisterUiTypes(*this);
            RegisterWidgetTypes(*this);
        }
    };

    /// In the middle of its parent.
    static RectTransform& Make(RectTransform* parent, Vec2 size)
    {
        SceneObject& object = Scenes::Current().Active().Create("Element");
        auto& element = object.Add<RectTransform>();
        if (parent) element.SetParent(parent, Keeping::Local);
        element.SetSize(size);
        return element;
    }

    /// Where children begin, from the top left corner: "0,0 100,0".
    static std::string PlacesIn(const RectTransform& parent)
    {
        std::string places;
        const Rect room = parent.GetRect();
        for (int i = 0; i < parent.ChildCount(); i++)
        {
            const auto& child = *parent.Child(i).As<RectTransform>();
            // The top left corner of the child is its least x and greatest y. Heights grow
            // upwards, so the distance from the top is the parent's Max.y less the corner's y.
            const Vec2 corner = child.Convert({child.GetRect().Min.x, child.GetRect().Max.y}, parent);
            places += fmt::format("{}{:g},{:g}", i ? " " : "", corner.x - room.Min.x, room.Max.y - corner.y);
        }
        return places;
    }

    GameTypes types;
    Application application;
};

TEST_F(Widgets, StandInEvenRows)
{
    // The group is 390 wide. Three cells of 100 with gaps of 10 take 320, so a full row begins at
    // (390 - 320) / 2 = 35, and a row of two, 210 wide, at 90. Four with three columns split into
    // two and two, not three and one.
    const struct
    {
        int Count, Columns;
        const char* Places;
        // 384 / 320 gives 1.2 for a row of three. A row of two would allow 384 / 210, about 1.83,
        // but the scale stops at 1.4. An empty group keeps 1.
        float Scale;
    } cases[] = {
        {1, 5, "145,0", 1.4f},
        {5, 3, "35,0 145,0 255,0 90,110 200,110", 1.2f},
        {4, 3, "90,0 200,0 90,110 200,110", 1.4f},
        {2, 0, "145,0 145,110", 1.4f}, // fewer than one column count as one
        {0, 5, "", 1},
    };

    for (const auto& [count, columns, places, scale] : cases)
    {
        SCOPED_TRACE(places);
        RectTransform& group = Make(nullptr, {0, 0});
        auto& rows = group.Object().Add<CenteredRowsLayoutGroup>();
        rows.cellSize = {100, 100};
        rows.spacing = {10, 10};
        rows.maxColumns = columns;
        rows.maxRowWidth = 384; // 1.2 rows of three
        rows.Alignment = RectPlace::Top;
        for (int i = 0; i < count; i++)
            Make(&group, {1, 1});
        group.SetSize({390, 300});
        Layout::RebuildNow(group);
        EXPECT_EQ(PlacesIn(group), places);
        EXPECT_FLOAT_EQ(group.LocalScale().x, scale);
    }
}

TEST_F(Widgets, PutTheLastOfAGridInTheMiddle)
{
    // The grid holds exactly three cells across and two down. A second row of two is 210 wide and
    // begins at (320 - 210) / 2 = 55, so its last cell is at 165, or at 55 when filled from the
    // right. A lone first row is not centred, nor is the last column of a grid filled by columns.
    const struct
    {
        int Count;
        RectPlace Corner;
        LayoutAxis Axis;
        const char* Last;
    } cases[] = {
        {4, RectPlace::TopLeft, LayoutAxis::Width, "110,110"}, {5, RectPlace::TopLeft, LayoutAxis::Width, "165,110"},
        {5, RectPlace::TopRight, LayoutAxis::Width, "55,110"}, {6, RectPlace::TopLeft, LayoutAxis::Width, "220,110"},
        {2, RectPlace::TopLeft, LayoutAxis::Width, "110,0"},   {5, RectPlace::TopLeft, LayoutAxis::Height, "220,0"},
    };

    for (const auto& [count, corner, axis, last] : cases)
    {
        RectTransform& group = Make(nullptr, {320, 210});
        auto& grid = group.Object().Add<CenteredGridLayoutGroup>();
        grid.Cell = {100, 100};
        grid.Spacing = {10, 10};
        grid.Columns = 3;
        grid.StartCorner = corner;
        grid.StartAxis = axis;
        for (int i = 0; i < count; i++)
            Make(&group, {1, 1});
        Layout::RebuildNow(group);
        const std::string places = PlacesIn(group);
        EXPECT_EQ(places.substr(places.rfind(' ') + 1), last) << places;
    }
}

class TouchedViewModel : public ViewModel
{
public:
    Observable<ScreenAnchor> Anchor;
    ObservableEvent<> Explain;
    Command<> Close;
    Command<ScreenAnchor> Open;

private:
    // The paths bound below, such as "{Anchor}", use the names listed here, so a member that is
    // renamed must change in both places.
    BOOST_DESCRIBE_CLASS(TouchedViewModel, (ViewModel), (Anchor, Explain, Close, Open), (), ())
};

TEST_F(Widgets, LieBesideWhatWasTouched)
{
    types.Add<TouchedViewModel>();
    const auto touched = std::make_shared<TouchedViewModel>();
    RectTransform& sheet = Make(nullptr, {1000, 800}); // around the origin
    sheet.Object().Add<ViewModelComponent>().SetViewModel(touched);
    RectTransform &body = Make(&sheet, {300, 200}), &top = Make(&body, {40, 50}), &bottom = Make(&body, {40, 50});
    auto& binder = body.Object().Add<ScreenAnchorPlacementBinder>();
    binder.topPointer = top;
    binder.bottomPointer = bottom;
    binder.anchor.Bind("{Anchor}");

    constexpr Rect Everywhere{{-500, -400}, {500, 400}}, LowestRows{{-500, -400}, {500, -200}};

    // The target is 100 by 60 around its point, and the body keeps 20 away from it. For {0, 100}
    // the target ends at 70, so the top of the body lies at 50 and its bottom at 50 - 200 = -150.
    // For {0, -100} the body goes above, with its bottom at -70 + 20 = -50.
    const struct
    {
        const char* What;
        Vec2 Target;
        Rect Area;
        float Height;
        Vec2 Corner; // of the body, at the bottom left
        // Offset from the middle of the body. At the right edge that middle is 170 + 150 = 320 and
        // the target is 160 further on, but the pointer stops at 100.
        float Pointer;
    } cases[] = {
        {"upper half", {0, 100}, Everywhere, 200, {-150, -150}, 0},
        {"lower half", {0, -100}, Everywhere, 200, {-150, -50}, 0},
        {"upper half with room above only", {0, -150}, LowestRows, 200, {-150, -100}, 0},
        {"lower half without any room", {0, -10}, Everywhere, 900, {-150, 40}, 0},
        {"at the right edge", {480, 100}, Everywhere, 200, {170, -150}, 100},
    };

    for (const auto& [what, target, area, height, corner, pointer] : cases)
    {
        SCOPED_TRACE(what);
        // The height must be set before the anchor: the binder places the body when the anchor
        // changes, and the expectations follow without a step.
        body.SetSize({300, height});
        touched->Anchor.Set({Rect::Around(target, {100, 60}), area});
        const Vec2 place = body.GetRect().Min + body.LocalPosition().XY();
        EXPECT_EQ(place.x, corner.x);
        EXPECT_EQ(place.y, corner.y);
        // A body under its target shows the top pointer, one over it the bottom pointer, and never
        // both.
        const bool isBelow = place.y < target.y;
        EXPECT_EQ(top.Object().IsActive(), isBelow);
        EXPECT_EQ(bottom.Object().IsActive(), !isBelow);
        EXPECT_EQ((isBelow ? top : bottom).Offset().x, pointer);
    }
}

TEST_F(Widgets, HearOfTouchesOnThemAndBesideThem)
{
    types.Add<TouchedViewModel>();
    const auto touched = std::make_shared<TouchedViewModel>();
    RectTransform& sheet = Make(nullptr, {});
    sheet.Object().Add<Canvas>();
    sheet.Object().Add<InputReceiver>();
    sheet.Object().Add<ViewModelComponent>().SetViewModel(touched);
    RectTransform &card = Make(&sheet, {400, 200}), &hint = Make(&card, {200, 100});
    card.Object().Add<Image>();
    card.Object().Add<ButtonAnchorBinder>().onClick.Bind("{Open}");
    card.Object().Add<OutsidePointerPressBinder>().outsidePointerPress.Bind("{Close}");
    auto& explanation = card.Object().Add<TransientHintBinder>();
    explanation.hint = hint;
    explanation.show.Bind("{Explain}");
    hint.Object().SetActive(false);

    std::string heard;
    const Subscription closed = touched->Close.Subscribe([&] { heard += "close "; });
    // Raises Explain from within Open, so the hint appears as the answer to a press on the card.
    const Subscription opened = touched->Open.Subscribe([&](const ScreenAnchor& anchor) {
        heard += fmt::format("open {:g},{:g} ", anchor.Target.Size().x, anchor.Area.Size().y);
        touched->Explain.Raise();
    });
    // Presses and lifts with a step after each, then hands over what was heard and empties it for
    // the next touch. The result ends in "hint" if the hint is up by then.
    const auto touch = [&](float x, float y) {
        for (const auto what : {TouchEvent::Kind::Down, TouchEvent::Kind::Up})
        {
            application.Send(TouchEvent{.What = what, .X = x, .Y = y});
            application.Step(0.1);
        }
        return std::exchange(heard, "") + (hint.Object().IsActive() ? "hint" : "");
    };
    application.Step(0.1);
    EXPECT_EQ(touch(270, 480), "open 200,960 hint");
    EXPECT_EQ(touch(270, 480), "open 200,960 hint");
    EXPECT_EQ(touch(10, 10), "close ");
    touch(270, 480);
    // Nothing is touched here: the hint goes by itself within this time.
    application.Step(1.5);
    EXPECT_FALSE(hint.Object().IsActive());

    auto& road = Make(&sheet, {100, 100}).Object().Add<ScrollView>();
    road.Content = Make(&road.Element(), {100, 1000});
    explanation.scroll = road;
    touch(270, 480);
    // The hint outlives a move of 20 and goes with a further 100, though only 0.1 seconds pass
    // after each.
    for (const float way : {20.f, 100.f}) // it comes to rest, and is scrolled
    {
        road.SetOffset(road.Offset() + Vec2(0, way));
        application.Step(0.1);
        EXPECT_EQ(hint.Object().IsActive(), way == 20);
    }
}

TEST_F(Widgets, ShowWhatWasJustLost)
{
    RectTransform &bar = Make(nullptr, {100, 10}), &trail = Make(&bar, {0, 0});
    auto& health = bar.Object().Add<DelayedFillSlider>();
    health.delayedFillRect = trail;
    health.Value = 1;
    const auto after = [&](double seconds) {
        // Counts whole steps of 0.05, so 0.15 makes three; the 1e-6 keeps rounding in the sum from
        // adding one more.
        for (double time = 0; time < seconds - 1e-6; time += 0.05)
            application.Step(0.05);
        return trail.AnchorMax().x;
    };
    EXPECT_EQ(after(0.05), 1);
    health.Value = 0.6f;
    EXPECT_EQ(after(0.15), 1);
    // By the next check 0.3 seconds have passed since the first loss. The trail is gliding 0.25
    // seconds after the second one, so it would have moved already had the wait not begun again.
    health.Value = 0.5f;
    EXPECT_EQ(after(0.15), 1); // another loss, another wait
    const float gliding = after(0.1);
    EXPECT_TRUE(gliding > 0.5f && gliding < 1);
    EXPECT_EQ(after(2), 0.5f);
    // A gain is followed within one step, with no wait.
    health.Value = 0.8f;
    EXPECT_EQ(after(0.05), 0.8f);
}

TEST_F(Widgets, AddDotsToAnyText)
{
    SceneObject& object = Make(nullptr, {400, 50}).Object();
    Text& text = object.Add<Text>();
    text.Content = "<b>Anna";
    object.Add<EllipsisLabel>();
    const auto seen = [&] { return text.Content.ToMarkup(); };
    const std::string name = TextContent::Guard("<b>Anna");
    // All three dots are in the text from the start; those not yet due stand behind a zero alpha,
    // which hides them but keeps their room.
    EXPECT_EQ(seen(), name + "<alpha=#00>...");
    application.Step(0.3);
    EXPECT_EQ(seen(), name + ".<alpha=#00>..");
    // New content keeps the count going: one dot was shown for the old name, so the next step
    // shows two.
    text.Content = "Bert";
    application.Step(0.3);
    EXPECT_EQ(seen(), "Bert..<alpha=#00>.");
    application.Step(0.3);
    EXPECT_EQ(seen(), "Bert...");
}

TEST_F(Widgets, WriteAmountsInTheLanguageOfTheMoment)
{
    Localization texts({{"en", "English"}, {"de", "Deutsch"}});
    texts.AddTable("de", "Game", {{"Decimal", "{0},{1}"}});
    IntToCompactFormatOperator operation;
    const auto shown = [&] {
        const void* text = std::dynamic_pointer_cast<AnyVariable>(operation.Output().Target)->Find();
        return text ? *static_cast<const std::string*>(text) : "";
    };
    const int coins = 12345;
    operation.Feed({&TypeOf<int>(), &coins, {}});
    EXPECT_EQ(shown(), "12.3K");
    // No new Feed follows: the operator itself must write its amount again when the language
    // changes.
    texts.Select("de");
    EXPECT_EQ(shown(), "12,3K");
    // An empty feed drops the amount, and the change of language after it must not bring the old
    // one back.
    operation.Feed({});
    texts.Select("en");
    EXPECT_EQ(shown(), "") << "the amount has gone";
}

TEST_F(Widgets, WriteValuesAsViewsNeedThem)
{
    const std::pair<const char*, const char*> cases[] = {
        {"{Coins | IntToCompactFormatOperator}", "12.3K"},
        {"{Coins | IntToThousandSeparatorFormatOperator}", "12 345"},
        {"{Debt | IntToThousandSeparatorFormatOperator}", "-1 234"},
        {"{Debt | IntIsEvenOperator}", "True"},
        {"{Coins | IntIsEvenOperator}", "False"},
        {"{Debt | IntToBoolOperator}", "True"},
    };
    SceneObject& sheet = Make(nullptr, {0, 0}).Object();
    sheet.Add<ViewModelComponent>().SetViewModel(SampleViewModel::FromJson(R"({ "Coins": 12345, "Debt": -1234 })"));
    // The binding is connected to the label alone, so it has to find the view model on the parent.
    Text& label = Make(sheet.GetTransform().As<RectTransform>(), {0, 0}).Object().Add<Text>();
    for (const auto& [binding, expected] : cases)
    {
        Binding shown(binding, nullptr);
        shown.Connect(label);
        EXPECT_EQ(shown.Value().ToText(), expected) << binding;
    }

    const auto price = [](float value) {
        PriceISOToFormattedStringOperator operation;
        const std::pair<float, std::string> pair{value, "USD"};
        operation.Feed({&TypeOf<std::pair<float, std::string>>(), &pair, {}});
        // Copies the text out, because the operator that holds it ends with this lambda.
        return *static_cast<const std::string*>(
            std::dynamic_pointer_cast<AnyVariable>(operation.Output().Target)->Find());
    };
    // At most two decimals, rounded, and no zero before the point: 1234.567 gives 1234.57, 0.5
    // gives .5, and 0 leaves no digits at all.
    EXPECT_EQ(price(4.99f), "4.99 USD");
    EXPECT_EQ(price(0.5f), ".5 USD");
    EXPECT_EQ(price(1234.567f), "1234.57 USD");
    EXPECT_EQ(price(0), " USD");
}

} // namespace
