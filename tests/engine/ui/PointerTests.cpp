/*
 * Sends touches to a small tree of list, button and label and checks who is told what. The
 * handlers append to one shared text, so the order of calls across components can be compared as a
 * whole. Touches reach an element through its graphic and the input receiver of its canvas, and a
 * drag may take a press away from the button and give it to the list.
 */
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/layout/Layout.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

// Shared by all handlers and therefore cleared before each script. Every entry ends with a space,
// and so do the expected texts.
std::string story;

void Tell(const UiComponent& teller, const char* what)
{
    story += fmt::format("{}.{} ", teller.Name(), what);
}

// Draws nothing but can be touched, which gives components without a graphic of their own a
// surface.
class Area : public Graphic
{
public:
    void Draw(CanvasMesh&) override {}
};

class Clicker : public UiComponent, public IPointerDownHandler, public IPointerUpHandler, public IPointerClickHandler
{
public:
    void OnPointerDown(const PointerEvent&) override { Tell(*this, "down"); }

    void OnPointerUp(const PointerEvent&) override { Tell(*this, "up"); }

    void OnPointerClick(const PointerEvent&) override { Tell(*this, "click"); }
};

// Also its own gate: while IsOpen is false it declines the drag, and the press underneath remains
// a click.
class Scroller : public UiComponent, public IDragHandler, public IDragGate
{
public:
    bool IsOpen = true;

    bool AllowsDrag(const PointerEvent&) override { return IsOpen; }

    void OnDragBegin(const PointerEvent&) override { Tell(*this, "begin"); }

    void OnDrag(const PointerEvent& event) override
    {
        // Records the movement since the last event, not the position.
        story += fmt::format("{:g},{:g} ", event.Delta.x, event.Delta.y);
    }

    void OnDragEnd(const PointerEvent&) override { Tell(*this, "end"); }
};

/// A list that fills the left half of the screen of 1000 × 1000, with a button at its bottom that has a label.
class PointerTest : public testing::Test
{
protected:
    PointerTest()
    {
        story.clear();
        canvas.Object().Add<InputReceiver>();
    }

    // Places the element in screen units from the lower left corner, whatever its parent is. This
    // relies on the canvas having a scale of one. The pivot is set first because the position is
    // that of the pivot.
    template <class T>
    T& Add(SceneObject& parent, const char* name, Rect place)
    {
        SceneObject& object = parent.GetScene().Create(name, parent);
        RectTransform& rect = object.Add<RectTransform>();
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetSize(place.Size());
        rect.SetPosition(Vec3(place.Min, 0));
        // An Area is already a graphic; the other types get one beside them.
        if constexpr (!std::same_as<T, Area>) object.Add<Area>();
        return object.Add<T>();
    }

    void Frame(std::vector<TouchEvent> events = {})
    {
        for (const TouchEvent& event : events)
            application.Send(event);
        application.Step(0.02);
    }

    static TouchEvent Down(float x, float y, int finger = 0) { return {TouchEvent::Kind::Down, finger, x, y}; }

    static TouchEvent Move(float x, float y, int finger = 0) { return {TouchEvent::Kind::Moved, finger, x, y}; }

    static TouchEvent Up(float x, float y, int finger = 0) { return {TouchEvent::Kind::Up, finger, x, y}; }

    Application application{{{"size", "1000x1000"}}};
    Pointers& pointers = Pointers::Current();
    // The members below are initialised in this order, each as the parent of the next, and before
    // the constructor's body runs. The canvas is laid out right here so that it has its size when
    // they are placed.
    Canvas& canvas = []() -> Canvas& {
        SceneObject& object = Scenes::Current().Active().Create("Canvas");
        object.Add<RectTransform>();
        Canvas& canvas = object.Add<Canvas>();
        canvas.ReferenceSize = {1000, 1000};
        Layout::RebuildNow(canvas.Element());
        return canvas;
    }();
    Scroller& list = Add<Scroller>(canvas.Object(), "list", {{0, 0}, {500, 1000}});
    Clicker& button = Add<Clicker>(list.Object(), "button", {{100, 100}, {300, 200}});
    Area& label = Add<Area>(button.Object(), "label", {{150, 120}, {200, 160}});
};

TEST_F(PointerTest, TouchScripts)
{
    struct Case
    {
        const char* Name;
        std::vector<std::vector<TouchEvent>> Frames;
        std::string Story;
    };

    // A movement of about 11 units is still a tap, one of 30 is a drag. When the list takes over,
    // the button is told "up" but not "click", and the first 30 units are not lost. Each finger
    // has its own press: the second one starts on the bare list and leaves the button's click
    // alone. A press that starts beside everything stays without a target even when it slides onto
    // the button.
    const Case cases[] = {
        {"a tap on the label", {{Down(160, 130), Up(160, 130)}, {}}, "button.down button.up button.click "},
        {"trembling", {{Down(160, 130)}, {Move(170, 135)}, {Up(165, 130)}}, "button.down button.up button.click "},
        {"scrolling",
         {{Down(160, 130)}, {Move(160, 160)}, {Move(160, 190)}, {Up(160, 190)}},
         "button.down button.up list.begin 0,30 0,30 list.end "},
        {"beside everything", {{Down(700, 130)}, {Move(160, 130)}, {Up(160, 130)}}, ""},
        {"two fingers",
         {{Down(160, 130, 1), Down(400, 500, 2)}, {Move(460, 500, 2)}, {Up(160, 130, 1)}, {Up(460, 500, 2)}},
         "button.down list.begin 60,0 button.up button.click list.end "},
        {"cancelled", {{Down(160, 130)}, {{TouchEvent::Kind::Canceled, 0}}}, "button.down button.up "},
    };
    for (const Case& test : cases)
    {
        story.clear();
        for (const auto& frame : test.Frames)
            Frame(frame);
        EXPECT_EQ(story, test.Story) << test.Name;
    }
}

TEST_F(PointerTest, WhoTakesNoTouches)
{
    const auto click = [&] {
        story.clear();
        Frame({Down(160, 130)});
        Frame({Up(160, 130)});
        return story;
    };
    list.IsOpen = false;
    Frame({Down(160, 130)});
    // Moves 100 units, far enough for a drag, yet ends on the button, which reaches to 300.
    Frame({Move(260, 130)});
    Frame({Up(260, 130)});
    EXPECT_EQ(story, "button.down button.up button.click "); // nobody took the drag

    button.SetEnabled(false);
    EXPECT_EQ(click(), "");
    button.SetEnabled(true);

    CanvasGroup& group = list.Object().Add<CanvasGroup>();
    group.BlocksTouches = false;
    EXPECT_EQ(click(), "");
    group.BlocksTouches = true;

    // A canvas of its own needs a receiver of its own.
    Canvas& own = button.Object().Add<Canvas>();
    EXPECT_EQ(click(), "");
    InputReceiver& receiver = button.Object().Add<InputReceiver>();
    EXPECT_EQ(click(), "button.down button.up button.click ");
    // A receiver that is switched off counts like none; the touch does not fall through to the
    // outer canvas.
    receiver.SetEnabled(false);
    EXPECT_EQ(click(), "");
    Destroy(own);
    // The canvas is gone only after this frame. The button then belongs to the outer canvas again,
    // and its own disabled receiver no longer matters.
    Frame();
    EXPECT_EQ(click(), "button.down button.up button.click ");
}

TEST_F(PointerTest, HitsAreListedFromTheTop)
{
    const auto describe = [&](Vec2 point) {
        std::string names;
        for (const ElementHit& hit : pointers.HitTest(point))
            names += hit.Element->Name() + " ";
        return names;
    };
    EXPECT_EQ(describe({160, 130}), "label button list ");
    // The search goes from the touched element up through its parents, so the label leads to the
    // button. It does not look at children, so the list has no click handler.
    EXPECT_EQ(Pointers::ClickHandlerOf(label.Object()), &button.Object());
    EXPECT_EQ(Pointers::ClickHandlerOf(list.Object()), nullptr);
    // Takes only the label out; what lies beneath it is still listed.
    label.IsTouchTarget = false;
    EXPECT_EQ(describe({160, 130}), "button list ");
    label.IsTouchTarget = true;

    Clicker& cover = Add<Clicker>(canvas.Object(), "cover", {{0, 0}, {1000, 1000}});
    EXPECT_EQ(describe({160, 130}), "cover label button list ");
    Canvas& raised = list.Object().Add<Canvas>();
    list.Object().Add<InputReceiver>();
    // Children lie above their parents and later siblings above earlier ones, which put the cover
    // on top. The order of 5 now lifts the list with everything in it above the cover.
    raised.OverrideSorting = true;
    raised.SortingOrder = 5;
    EXPECT_EQ(describe({160, 130}), "label button list cover ");
    EXPECT_EQ(pointers.HitTest({160, 130}).front().On, &raised);
    cover.Object().SetActive(false);
}

} // namespace
