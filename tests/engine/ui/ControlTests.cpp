/*
 * Drives controls with touches and wheel events and checks what they report after whole frames.
 * ControlTest makes a canvas the size of the window with a view model on its root; Frame sends its
 * events and then steps the application once, so events given together fall into one frame.
 * Touches count y from the bottom, while places given to Add count from the top, so a box from 100
 * to 200 is touched at 850. ScrollTest adds a list of 20 items in a view 400 high.
 */
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/input/InputAction.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Canvases.h"
#include "engine/ui/Image.h"
#include "engine/ui/OnScreenButton.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "engine/ui/layout/Layout.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LineGroup.h"
#include "engine/ui/layout/SafeArea.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class Options : public ViewModel
{
public:
    Observable<bool> IsLoud{false};
    Command<> SwitchLoud;
    // Of its own type, so that it can name one of the items a ScrollTest lists.
    Observable<std::shared_ptr<Options>> Chosen;
    BOOST_DESCRIBE_CLASS(Options, (ViewModel), (IsLoud, SwitchLoud, Chosen), (), ())
};

/// A screen of 1000 × 1000 units and pixels.
class ControlTest : public testing::Test
{
protected:
    ControlTest()
    {
        RegisterUiTypes(types);
        types.Add<Options>();
        Pointers::Current();
        root.Add<RectTransform>();
        Canvas& canvas = root.Add<Canvas>();
        canvas.ReferenceSize = {1000, 1000};
        root.Add<InputReceiver>();
        root.Add<ViewModelComponent>().SetViewModel(options);
        Layout::RebuildNow(canvas.Element());
    }

    /// An empty box; its place counts from the top left.
    SceneObject& Add(SceneObject& parent, Rect place)
    {
        SceneObject& object = parent.GetScene().Create("Element", parent);
        RectTransform& rect = object.Add<RectTransform>();
        rect.SetPlace(RectPlace::TopLeft);
        rect.SetSize(place.Size());
        // Offsets grow upwards and places downwards, hence the sign.
        rect.SetOffset({place.Min.x, -place.Min.y});
        object.Add<Image>();
        return object;
    }

    void Frame(std::initializer_list<WindowEvent> events = {}, double seconds = 0.02)
    {
        for (const WindowEvent& event : events)
            application.Send(event);
        application.Step(seconds);
    }

    // Down and up fall into two frames, so one step passes with the finger on the screen.
    void Tap(float x, float y)
    {
        Frame({TouchEvent{TouchEvent::Kind::Down, 0, x, y}});
        Frame({TouchEvent{TouchEvent::Kind::Up, 0, x, y}});
    }

    Application application{{{"size", "1000x1000"}}};
    TypeRegistry types;
    std::shared_ptr<Options> options = std::make_shared<Options>();
    SceneObject& root = Scenes::Current().Active().Create("Canvas");
};

TEST_F(ControlTest, AButtonFollowsItsCommandAndItsGroups)
{
    int clicks = 0;
    const Subscription subscription = options->SwitchLoud.Subscribe([&] { clicks++; });
    SceneObject& object = Add(root, {{100, 100}, {300, 200}});
    Button& button = object.Add<Button>();
    button.Click.Bind("{SwitchLoud}");
    Tap(200, 850);
    EXPECT_EQ(clicks, 1);

    options->SwitchLoud.CanExecute().Set(false);
    EXPECT_FALSE(button.IsInteractable());
    Tap(200, 850);
    options->SwitchLoud.CanExecute().Set(true);
    // The command allows clicks again; now the group above the button forbids them.
    CanvasGroup& group = root.Add<CanvasGroup>();
    group.Interactable = false;
    Tap(200, 850);
    EXPECT_EQ(clicks, 1);
    group.Interactable = true;

    // Held, it gives way, and it springs back wherever the finger goes.
    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 200, 850}});
    Frame({}, 0.2);
    EXPECT_FLOAT_EQ(button.Element().LocalScale().x, 0.95f);
    // Let go at 900, beside the button, which ends at 300: no click.
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 900, 850}});
    Frame({}, 0.2);
    EXPECT_EQ(button.Element().LocalScale(), Vec3(1));
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlTest, AButtonIsClickedAtItsVeryEdge)
{
    int clicks = 0;
    // At 0.95 of its size the width of 800 becomes 760, so the left edge moves from 100 to 120.
    // The touch at 102 then lies outside, and 99 lies outside even the full width, yet the click
    // must count.
    Button& button = Add(root, {{100, 100}, {900, 200}}).Add<Button>();
    const Subscription subscription = button.Clicked.Subscribe([&] { clicks++; });
    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 102, 850}});
    Frame({}, 0.2); // it has given way, so the finger lies beside it
    Frame({TouchEvent{TouchEvent::Kind::Moved, 0, 99, 855}});
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 99, 855}});
    EXPECT_EQ(clicks, 1);

    // A window that opened over it meanwhile takes the finger.
    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 102, 850}});
    Add(root, {{0, 0}, {1000, 1000}}).Add<Button>();
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 102, 850}});
    EXPECT_EQ(clicks, 1);
}

/// An advert gets ready, or a price can be paid, at any time around the touch of a finger that came too early.
TEST_F(ControlTest, ADeliberateButtonRefusesATouchThatCameTooEarly)
{
    int clicks = 0;
    Button& button = Add(root, {{100, 100}, {300, 200}}).Add<Button>();
    button.Deliberate = true;
    const Subscription subscription = button.Clicked.Subscribe([&] { clicks++; });
    const auto isFaded = [&] {
        CanvasWalk walk;
        walk.Run(Canvases::Current().Roots());
        // The button is the one thing drawn here, so the last item walked is its own.
        float alpha = 0;
        walk.Each([&](const CanvasWalk::Item& item) { alpha = item.State.Alpha; });
        return alpha < 1;
    };
    for (const bool isLate : {false, true}) // the touch: after the button has gone, or in the frame in which it goes
    {
        SCOPED_TRACE(isLate);
        button.Interactable = true;
        Frame({}, 1);
        button.Interactable = false;
        // Without this frame the button is switched off and touched within the same one.
        if (!isLate) Frame({}, 1);
        Frame({TouchEvent{TouchEvent::Kind::Down, 0, 200, 850}});
        Frame();
        // It becomes ready while the finger is still down; lifting that finger must not click.
        button.Interactable = true;
        Frame({}, 1);
        EXPECT_TRUE(isFaded());
        Frame({TouchEvent{TouchEvent::Kind::Up, 0, 200, 850}});
        EXPECT_EQ(std::exchange(clicks, 0), 0);
        for (int i = 0; i < 3; i++)
            Frame({}, 0.5); // a single long one would be a stall
        EXPECT_FALSE(isFaded());
        Tap(200, 850);
        EXPECT_EQ(std::exchange(clicks, 0), 1);
    }
}

TEST_F(ControlTest, ASliderStretchesItsFill)
{
    SceneObject& object = Add(root, {{0, 0}, {200, 20}});
    Slider& slider = object.Add<Slider>();
    slider.Fill = static_cast<RectTransform&>(Add(object, {}).GetTransform());
    // No size beyond the anchors, so the fill's width shows where the slider puts them.
    slider.Fill->SetSizeDelta({});
    slider.Max = 50;
    slider.Value = 10;
    slider.Direction = FillFrom::Right;
    Frame();
    // 10 of 50 is a fifth: 40 of 200 units, and from the right the fill starts at 0.8.
    EXPECT_FLOAT_EQ(slider.Fill->Size().x, 40);
    EXPECT_FLOAT_EQ(slider.Fill->AnchorMin().x, 0.8f);
    // Beyond Max, so the fill stops at the full 200.
    slider.Value = 80;
    Frame();
    EXPECT_FLOAT_EQ(slider.Fill->Size().x, 200);
}

TEST_F(ControlTest, ADriveButtonHoldsItsControlWhileTheFingerStays)
{
    OnScreenButton& forward = Add(root, {{0, 0}, {100, 100}}).Add<OnScreenButton>();
    forward.Control = "Move";
    forward.Value = {0, 1};
    InputAction move;
    move.Bindings = {{"Move", {}}};
    const Subscription enabled = move.Enable();
    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 50, 950}});
    EXPECT_EQ(move.Vector(), Vec2(0, 1));
    // Far outside the button, but the finger that pressed it keeps the control held.
    Frame({TouchEvent{TouchEvent::Kind::Moved, 0, 500, 500}});
    EXPECT_EQ(move.Vector(), Vec2(0, 1));
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 500, 500}});
    EXPECT_EQ(move.Vector(), Vec2());
    EXPECT_EQ(forward.GetTransform().LocalScale(), Vec3(1));

    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 50, 950}});
    // Switched off under the finger, it has to let go of the control without an Up.
    forward.Object().SetActive(false);
    EXPECT_EQ(move.Vector(), Vec2());
}

TEST_F(ControlTest, TheSafeAreaLeavesRoomForNotchesAndAdverts)
{
    class Advert : public UiComponent, public IMarginsProvider
    {
    public:
        // The last value is the bottom: with 30 at the top, the area runs from 50 to 970.
        Insets MarginsFor(SafeArea&) override { return {0, 0, 0, 50}; }
    };

    application.Device().SafeMargins.Top = 30;
    SceneObject& object = Add(root, {});
    object.Add<SafeArea>();
    object.Add<Advert>();
    Frame();
    const RectTransform& rect = static_cast<RectTransform&>(object.GetTransform());
    EXPECT_EQ(rect.ScreenRect(), (Rect{{0, 50}, {1000, 970}}));
}

class ScrollTest : public ControlTest
{
protected:
    ScrollTest()
    {
        SceneObject& object = Add(root, {{0, 0}, {500, 400}});
        SceneObject& content = Add(object, {{0, 0}, {500, 1}});
        content.Add<Column>();
        content.Add<Fit>();
        view = &object.Add<ScrollView>();
        view->Content = static_cast<RectTransform&>(content.GetTransform());
        // Needs Content, so it follows the assignment; the frame then lays out 2000 units of
        // items.
        AddItems(20);
        Frame();
    }

    void AddItems(int count)
    {
        for (int i = 0; i < count; i++)
        {
            // The view models are kept, so that a test can later name an item by its own.
            items.push_back(std::make_shared<Options>());
            Add(view->Content->Object(), {{0, 0}, {500, 100}}).Add<ViewModelComponent>().SetViewModel(items.back());
        }
    }

    // Leaves the finger down; the caller lifts it. The way is cut into equal steps, so more frames
    // mean a slower finger: 300 in 10 frames of 0.02 s is 1500 a second.
    void Drag(float fromY, float toY, int frames)
    {
        Frame({TouchEvent{TouchEvent::Kind::Down, 0, 200, fromY}});
        for (int i = 1; i <= frames; i++)
            Frame({TouchEvent{TouchEvent::Kind::Moved, 0, 200,
                              fromY + (toY - fromY) * static_cast<float>(i) / static_cast<float>(frames)}});
    }

    std::vector<std::shared_ptr<Options>> items;
    ScrollView* view;
};

TEST_F(ScrollTest, FollowsTheFingerGlidesOnAndSpringsBack)
{
    int moves = 0, drags = 0;
    const Subscription moved = view->Moved.Subscribe([&] { moves++; }),
                       began = view->DragBegan.Subscribe([&] { drags++; });
    // 2000 units of items less the 400 in view.
    EXPECT_EQ(view->MaxOffset(), Vec2(0, 1600));

    Drag(650, 950, 10);
    EXPECT_FLOAT_EQ(view->Offset().y, 300);
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 200, 950}});
    Frame({}, 0.1);
    EXPECT_GT(view->Offset().y, 400);
    view->StopMotion();
    const Vec2 rest = view->Offset();
    Frame({}, 0.1);
    EXPECT_EQ(view->Offset(), rest);
    EXPECT_GT(moves, 10);
    EXPECT_EQ(drags, 1);

    // Beyond the beginning it resists, and comes back exactly.
    view->SetOffset({});
    // Pulled back by 300 from the very beginning, it gives way by 50 to 200.
    Drag(950, 650, 10);
    EXPECT_LT(view->Offset().y, -50);
    EXPECT_GT(view->Offset().y, -200);
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 200, 650}});
    // Two seconds, enough to end exactly at zero and not just near it.
    for (int i = 0; i < 100; i++)
        Frame();
    EXPECT_EQ(view->Offset(), Vec2());

    view->ByHand = false;
    Drag(650, 950, 3);
    Frame({WheelEvent{0, -1, 200, 800}});
    EXPECT_EQ(view->Offset(), Vec2());
}

TEST_F(ScrollTest, GlidesHoweverFewFramesAFlickTakes)
{
    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 200, 650}});
    // The whole flick lies in one frame: the speed has to come from a single move of 300 in 0.1 s.
    Frame({TouchEvent{TouchEvent::Kind::Moved, 0, 200, 950}, TouchEvent{TouchEvent::Kind::Up, 0, 200, 950}}, 0.1);
    const float released = view->Offset().y;
    Frame({}, 0.1);
    EXPECT_GT(view->Offset().y, released + 50);
}

TEST_F(ScrollTest, AFingerHoldsWhatGlides)
{
    int clicks = 0;
    view->Content->Object().Add<Button>();
    const Subscription clicked = view->Content->Get<Button>()->Clicked.Subscribe([&] { clicks++; });
    Drag(650, 950, 3);
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 200, 950}});
    // This touch catches the gliding list, so lifting it is no click; the tap on the resting list
    // afterwards is one.
    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 200, 800}});
    const float held = view->Offset().y;
    Frame({}, 0.1);
    EXPECT_EQ(view->Offset().y, held);
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 200, 800}});
    EXPECT_EQ(clicks, 0);
    Tap(200, 800);
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollTest, StandsStillWhileItIsHeld)
{
    int clicks = 0;
    view->Content->Object().Add<Button>();
    const Subscription clicked = view->Content->Get<Button>()->Clicked.Subscribe([&] { clicks++; });
    Drag(650, 700, 2);
    const float pulled = view->Offset().y;
    // While this lives, the finger already on the list, its release and the wheel change nothing.
    Subscription hold = view->Hold();
    Frame({TouchEvent{TouchEvent::Kind::Moved, 0, 200, 900}});
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 200, 900}});
    Frame({WheelEvent{0, -1, 200, 800}}, 0.2);
    EXPECT_EQ(view->Offset().y, pulled);

    // Slipping by 30 doesn't spoil the click as long as the view is held; after Reset the same way
    // scrolls by 30.
    Drag(800, 830, 2); // a tap that slips
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 200, 830}});
    EXPECT_EQ(view->Offset().y, pulled);
    EXPECT_EQ(clicks, 1);

    hold.Reset();
    Drag(800, 830, 1);
    EXPECT_FLOAT_EQ(view->Offset().y, pulled + 30);
}

TEST_F(ScrollTest, FollowsTheFingerThatStays)
{
    const auto move = [&](int finger, float y) {
        Frame({TouchEvent{TouchEvent::Kind::Moved, finger, 200, y}});
        return view->Offset().y;
    };
    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 200, 650}, TouchEvent{TouchEvent::Kind::Down, 1, 200, 650}});
    EXPECT_FLOAT_EQ(move(0, 700), 50);
    EXPECT_FLOAT_EQ(move(1, 690), 50); // one finger leads
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 200, 700}});
    // Takes away the glide after the first finger, which would add to the distance.
    view->StopMotion();
    const float start = view->Offset().y;
    // Measured from 690, where this finger was last, not from 650, where it went down: it takes
    // over without a jump.
    EXPECT_FLOAT_EQ(move(1, 790), start + 100);
}

TEST_F(ScrollTest, TheWheelLosesNoLines)
{
    // Three lines make 360, so 120 each, although two share a frame and the third follows soon
    // after.
    Frame({WheelEvent{0, -1, 200, 800}, WheelEvent{0, -1, 200, 800}});
    Frame();
    Frame({WheelEvent{0, -1, 200, 800}});
    Frame({}, 0.2);
    EXPECT_FLOAT_EQ(view->Offset().y, 360);
}

TEST_F(ScrollTest, BringsABoundItemIntoView)
{
    view->Focus.Bind("{Chosen}");
    options->Chosen.Set(items[9]);
    // Two long frames, so that the way to the item is over before the offset is read.
    const auto settle = [&] {
        Frame({}, 0.5);
        Frame({}, 0.5);
        return view->Offset().y;
    };
    // Item 9 lies from 900 to 1000; the view of 400 goes just as far as needed, to 600.
    EXPECT_FLOAT_EQ(settle(), 600);
    options->Chosen.Set(items[7]);
    EXPECT_FLOAT_EQ(settle(), 600); // it is there
    options->Chosen.Set(items[19]);
    EXPECT_FLOAT_EQ(settle(), 1600);
    options->Chosen.Set(nullptr);
    EXPECT_FLOAT_EQ(settle(), 0);
    // Item 29 ends at 3000, so 2600 can be reached only once the new height is known.
    AddItems(10); // no layout has seen them yet
    options->Chosen.Set(items[29]);
    EXPECT_FLOAT_EQ(settle(), 2600);
}

} // namespace
