#pragma once

#include "engine/input/Touchscreen.h"
#include "engine/ui/CanvasWalk.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"

#include <optional>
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

/// Touches of any fingers that follow each other without a pause. What lies under them may change meanwhile. Once they
/// have clicked, a button at another place begins the next row.
struct TouchRow
{
    // In seconds without a finger that comes or lifts; others may rest on the screen.
    static constexpr double Pause = 0.65;
    static constexpr double PauseInPlace = 1.25; // where the last click was: there, people tap on without looking

    std::int64_t Beginning = 0; // in ticks of the screen's time, by which rows are told apart
    /// What they are meant for: the first button that they met; as long as they have met none, the view on which they
    /// began; nothing after a click.
    Ref<SceneObject> Target = {};
    std::optional<std::pair<Vec2, std::int64_t>> LastClick = {}; // where, and when
};

/// Brings touches to the elements of all canvases, one stream of events for each finger.
class Pointers
{
public:
    static Pointers& Current();

    Pointers();

    /// What stops a touch at that point of the screen, topmost first.
    std::vector<ElementHit> HitTest(Vec2 point) { return HitTest(point, nullptr); }

    /// The one that a touch of the object would go on with; none after a pause. Null stands for a touch of nothing.
    std::optional<TouchRow> RowAt(const SceneObject* object) const;

    /// When that row has last clicked there; none when it hasn't.
    std::optional<std::int64_t> LastClickAt(const SceneObject* object) const;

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
    void FollowRow(const Graphic* touched, Vec2 place);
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
    std::int64_t lastTouch = 0;  // when a finger came or lifted
    Subscription subscriptions[2];
};

} // namespace Engine
