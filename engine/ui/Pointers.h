#pragma once

#include "engine/input/Touchscreen.h"
#include "engine/ui/CanvasWalk.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"

#include <optional>
#include <vector>

namespace Engine
{

class UIView;

/// An element under a point, with the canvas it belongs to.
struct ElementHit
{
    Graphic* Element = nullptr;
    Canvas* On = nullptr;
    bool IsSilent = false; // its view takes no touches at present, but lets none through to what lies below
};

/// Touches of any fingers that follow each other without a pause and, once they have clicked, at one place. What lies
/// under them may change meanwhile: they mean what was there when they began, or at their last click.
struct TouchRow
{
    std::int64_t Beginning = 0;    // or their last click, in ticks of the screen's time
    Ref<UIView> View;              // on which they began
    std::optional<Vec2> LastClick; // where
};

/// Brings touches to the elements of all canvases, one stream of events for each finger.
class Pointers
{
public:
    static Pointers& Current();

    Pointers();

    /// What stops a touch at that point of the screen, topmost first.
    std::vector<ElementHit> HitTest(Vec2 point) { return HitTest(point, nullptr); }

    /// The one that a touch of the element, or of nothing, would go on with.
    std::optional<TouchRow> RowAt(const RectTransform* element) const;

    /// Touches that go on there mean what was clicked, also when it lay over all canvases.
    void NoteClick(Vec2 place);

    /// The object that would get a click on the element: itself or the nearest above. Null when nobody would.
    static SceneObject* ClickHandlerOf(const SceneObject& element) { return HandlerOf<IPointerClickHandler>(element); }

private:
    struct Stream
    {
        PointerEvent Event;
        Ref<Graphic> Touched; // what it went down on
        Ref<SceneObject> Pressed, Clicked, Dragged;
        bool IsDragging = false;
    };

    template <class Handler>
    static SceneObject* HandlerOf(const SceneObject& element);
    template <class Handler, class... Args>
    static void Tell(const Ref<SceneObject>& object, void (Handler::*call)(Args...),
                     const std::type_identity_t<Args>&... args);
    template <class Handler>
    static bool Ask(const Ref<SceneObject>& object, bool (Handler::*question)(const PointerEvent&),
                    const PointerEvent& event);

    std::vector<ElementHit> HitTest(Vec2 point, const Graphic* held);

    /// The element that hears of a touch there, or null.
    Graphic* FindTouched(Vec2 point, const Graphic* held = nullptr);

    void Deliver();
    void ForgetStall();
    void FollowRow(const Graphic* touched);
    void Press(const Touch& touch);
    void Move(Stream& stream, const Touch& touch);
    bool BeginDrag(Stream& stream);
    static bool HasMoved(const Stream& stream);
    void Release(Stream& stream, const Touch& touch);
    void LetGo(Stream& stream);

    CanvasWalk walk;
    std::vector<Stream> streams;
    std::vector<WheelEvent> wheels;
    std::optional<TouchRow> row; // the latest one
    std::int64_t rowEnd = 0;     // unless a touch comes before
    std::int64_t lastTouch = 0;  // when a finger came
    std::int64_t lastFrame = 0;  // how long it took
    Subscription subscriptions[2];
};

} // namespace Engine
