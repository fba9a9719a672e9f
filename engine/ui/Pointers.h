#pragma once

#include "engine/input/Touchscreen.h"
#include "engine/ui/CanvasWalk.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"

#include <vector>

namespace Engine
{

/// An element under a point, with the canvas it belongs to.
struct ElementHit
{
    Graphic* Element = nullptr;
    Canvas* On = nullptr;
    bool IsSilent = false; // its view takes no touches at present, but lets none through to what lies below
};

/// Brings touches to the elements of all canvases, one stream of events for each finger.
class Pointers
{
public:
    static Pointers& Current();

    Pointers();

    /// What stops a touch at that point of the screen, topmost first.
    std::vector<ElementHit> HitTest(Vec2 point) { return HitTest(point, nullptr); }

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

    std::vector<ElementHit> HitTest(Vec2 point, const Graphic* held);

    /// The element that hears of a touch there, or null.
    Graphic* FindTouched(Vec2 point, const Graphic* held = nullptr);

    void Deliver();
    void Press(const Touch& touch);
    void Move(Stream& stream, const Touch& touch);
    bool BeginDrag(Stream& stream);
    static bool IsCaught(const Stream& stream);
    static bool HasMoved(const Stream& stream);
    void Release(Stream& stream, const Touch& touch);
    void LetGo(Stream& stream);

    CanvasWalk walk;
    std::vector<Stream> streams;
    std::vector<WheelEvent> wheels;
    Subscription subscriptions[2];
};

} // namespace Engine
