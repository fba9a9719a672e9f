#include "engine/ui/Pointers.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Canvases.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UIView.h"

#include <algorithm>

namespace Engine
{

namespace
{

/// How far a finger trembles while it rests, in the units of its canvas.
constexpr float DragThreshold = 20;

/// How far beside an element a hasty finger may hit, in the element's units.
constexpr float Scatter = 80;

std::int64_t Now()
{
    return Clock::Current().Ticks(Time::Unscaled);
}

} // namespace

Pointers& Pointers::Current()
{
    return Application::Current().Shared<Pointers>();
}

Pointers::Pointers()
    : subscriptions{Input::Current().OnPointers([this] { Deliver(); }),
                    Application::Current().OnWindowEvent(WindowLayer::Game, [this](const WindowEvent& event) {
                        const auto* wheel = std::get_if<WheelEvent>(&event);
                        if (wheel) wheels.push_back(*wheel);
                        return wheel != nullptr;
                    })}
{}

/// What a resting finger holds stays under it: buttons shrink under the finger, away from one at their edge.
std::vector<ElementHit> Pointers::HitTest(Vec2 point, const Graphic* held)
{
    std::vector<ElementHit> hits;
    walk.Run(Canvases::Current().Roots());
    walk.Each([&](const CanvasWalk::Item& item) {
        if (item.State.TakesTouches() && item.Graphic->IsTouchTarget && item.State.Clip.Area.Contains(point) &&
            (item.Graphic == held || item.Graphic->Element().ContainsScreenPoint(point)))
            hits.push_back({item.Graphic, item.State.Canvas, item.State.IsSilent});
    });
    std::ranges::reverse(hits);
    return hits;
}

Graphic* Pointers::FindTouched(Vec2 point, const Graphic* held)
{
    const std::vector<ElementHit> hits = HitTest(point, held);
    return hits.empty() || hits.front().IsSilent ? nullptr : hits.front().Element;
}

template <class Handler>
SceneObject* Pointers::HandlerOf(const SceneObject& element)
{
    for (const SceneObject* object = &element; object; object = object->Parent())
        if (const RectTransform* rect = object->GetTransform().As<RectTransform>())
            for (UiComponent* part : rect->Parts())
                if (part->As<Handler>()) return &part->Object();
    return nullptr;
}

/// All components of the object that listen. One may end the object, or itself.
template <class Handler, class... Args>
void Pointers::Tell(const Ref<SceneObject>& object, void (Handler::*call)(Args...),
                    const std::type_identity_t<Args>&... args)
{
    const RectTransform* rect = object ? object->GetTransform().As<RectTransform>() : nullptr;
    if (!rect) return;
    std::vector<Ref<UiComponent>> parts;
    for (UiComponent* part : rect->Parts())
        if (part->As<Handler>()) parts.push_back(part);
    for (const Ref<UiComponent>& part : parts)
    {
        if (!part || !part->IsActive()) continue;
        const Pin memory(*part, "a touch");
        LogErrors([&] { (part->As<Handler>()->*call)(args...); }, part.Get());
    }
}

/// Whether any component of the object says yes. All are asked.
template <class Handler>
bool Pointers::Ask(const Ref<SceneObject>& object, bool (Handler::*question)(const PointerEvent&),
                   const PointerEvent& event)
{
    bool answer = false;
    if (object)
        for (UiComponent* part : static_cast<RectTransform&>(object->GetTransform()).Parts())
            if (Handler* handler = part->As<Handler>()) answer |= (handler->*question)(event);
    return answer;
}

/// How long after a touch, or a click, the next touch begins another row: 0.65 s. People who look before each touch
/// take 0.7 s or more from one to the next, people who tap on 0.6 s at most. It counts when a finger comes, not when it
/// lifts: it may rest on the screen. Long frames hide a part of each pause, so they ask for a little less.
std::int64_t Pointers::Pause() const
{
    constexpr std::int64_t hundredth = Clock::TicksPerSecond / 100;
    return 65 * hundredth - std::min((Now() - seen) / 2, 4 * hundredth);
}

std::optional<TouchRow> Pointers::RowAt(const RectTransform* element) const
{
    if (!row || seen >= std::max(rowEnd, row->Beginning + Pause())) return std::nullopt;
    const std::optional<Vec2> click = element && row->LastClick ? element->FromScreen(*row->LastClick) : std::nullopt;
    const bool isElsewhere = click && Distance(*click, element->GetRect().ClosestPoint(*click)) > Scatter;
    return isElsewhere ? std::nullopt : row;
}

void Pointers::Deliver()
{
    for (const Touch& touch : Input::Current().Screen().Touches())
    {
        if (touch.IsNew()) Press(touch);
        const auto stream =
            std::ranges::find(streams, touch.Finger, [](const Stream& each) { return each.Event.Finger; });
        if (stream == streams.end()) continue;
        if (touch.Phase != TouchPhase::Canceled) Move(*stream, touch);
        if (touch.IsHeld()) continue;
        Stream ended = std::move(*stream);
        streams.erase(stream);
        if (touch.Phase == TouchPhase::Ended)
            Release(ended, touch);
        else
            LetGo(ended);
    }
    if (!Input::Current().Screen().IsBehind()) seen = Now();
    for (const WheelEvent& wheel : std::exchange(wheels, {}))
    {
        const Graphic* touched = FindTouched({wheel.X, wheel.Y});
        if (SceneObject* target = touched ? HandlerOf<IWheelHandler>(touched->Object()) : nullptr)
            Tell(Ref(*target), &IWheelHandler::OnWheel, Vec2(wheel.DeltaX, wheel.DeltaY));
    }
}

void Pointers::FollowRow(const Graphic* touched)
{
    const SceneObject* button = touched ? ClickHandlerOf(touched->Object()) : nullptr;
    row = RowAt(button ? button->GetTransform().As<RectTransform>() : nullptr);
    // A touch may have come at any time in its frame, and the next pause counts from the latest: the row's end, if it
    // goes on with the row. So what a long frame has hidden of a pause shows with the next touch or two.
    rowEnd = (row ? std::clamp(rowEnd, seen, Now()) : Now()) + Pause();
    if (!row) row = {.Beginning = Now(), .View = touched ? touched->Object().GetInParents<UIView>() : nullptr};
}

void Pointers::Press(const Touch& touch)
{
    const std::vector<ElementHit> hits = HitTest(touch.StartPosition);
    FollowRow(hits.empty() ? nullptr : hits.front().Element);
    if (hits.empty()) return;

    const SceneObject& element = hits.front().Element->Object();
    Stream stream{.Event = {touch.Finger, touch.StartPosition, touch.StartPosition, {}},
                  .Touched = *hits.front().Element,
                  .Pressed = HandlerOf<IPointerDownHandler>(element),
                  .Clicked = HandlerOf<IPointerClickHandler>(element),
                  .Dragged = HandlerOf<IDragHandler>(element)};
    if (Ask(stream.Clicked, &IPointerClickHandler::Refuses, stream.Event)) stream.Clicked = {};
    if (hits.front().IsSilent) return;
    if (Ask(stream.Dragged, &IDragHandler::Catches, stream.Event)) stream.Pressed = stream.Clicked = {};
    streams.push_back(stream);
    Tell(stream.Pressed, &IPointerDownHandler::OnPointerDown, stream.Event);
}

/// More than a finger trembles.
bool Pointers::HasMoved(const Stream& stream)
{
    Canvas* canvas = stream.Touched ? stream.Touched->Object().GetInParents<Canvas>() : nullptr;
    const float threshold = DragThreshold * (canvas ? canvas->ScaleFactor() : 1);
    return Distance(stream.Event.Position, stream.Event.PressPosition) >= threshold;
}

void Pointers::Move(Stream& stream, const Touch& touch)
{
    const Vec2 move = touch.Position - stream.Event.Position;
    if (move == Vec2()) return;
    stream.Event.Delta = move;
    stream.Event.Position = touch.Position;
    if (stream.IsDragging || BeginDrag(stream)) Tell(stream.Dragged, &IDragHandler::OnDrag, stream.Event);
}

bool Pointers::BeginDrag(Stream& stream)
{
    if (!stream.Dragged || !HasMoved(stream)) return false;

    for (UiComponent* part : static_cast<RectTransform&>(stream.Dragged->GetTransform()).Parts())
        if (IDragGate* gate = part->As<IDragGate>(); gate && !gate->AllowsDrag(stream.Event))
        {
            stream.Dragged = {};
            return false;
        }
    stream.IsDragging = true;
    const Ref<SceneObject> dragged = stream.Dragged;
    const Ref<SceneObject> pressed = stream.Pressed == dragged ? Ref<SceneObject>() : std::exchange(stream.Pressed, {});
    if (!(stream.Clicked == dragged)) stream.Clicked = {};
    const PointerEvent event = stream.Event;
    Tell(pressed, &IPointerUpHandler::OnPointerUp, event);
    Tell(dragged, &IDragHandler::OnDragBegin, event);
    return true;
}

void Pointers::Release(Stream& stream, const Touch& touch)
{
    const Graphic* held = HasMoved(stream) ? nullptr : stream.Touched.Get();
    const Graphic* touched = stream.Clicked ? FindTouched(touch.Position, held) : nullptr;
    const bool isClick = touched && ClickHandlerOf(touched->Object()) == stream.Clicked.Get();
    LetGo(stream);
    if (!isClick) return;
    Tell(stream.Clicked, &IPointerClickHandler::OnPointerClick, stream.Event);
    row = {.Beginning = Now(), .LastClick = touch.Position};
}

void Pointers::NoteClick(Vec2 place)
{
    row = {.Beginning = Now(), .LastClick = place};
    rowEnd = Now() + Pause(); // Press hasn't seen this touch come
}

void Pointers::LetGo(Stream& stream)
{
    Tell(stream.Pressed, &IPointerUpHandler::OnPointerUp, stream.Event);
    if (stream.IsDragging) Tell(stream.Dragged, &IDragHandler::OnDragEnd, stream.Event);
}

} // namespace Engine
