/*
 * Moves the content by drags, the wheel, tweens and its own momentum, all of which end in
 * SetOffset. While a finger leads, OnDrag places the content and LateUpdate measures its speed
 * from the way since the last frame. Once the finger is gone, Glide uses up that speed or springs
 * back from beyond an end, but only while no tween runs. A wanted focus waits in a flag until
 * LateUpdate finds its item.
 */
#include "engine/ui/ScrollView.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "engine/ui/layout/Layout.h"

#include <algorithm>
#include <cmath>

namespace Engine
{

namespace
{

constexpr float KeptSpeed = 0.13f;  // the share of its speed that is left after a second
constexpr float SpringTime = 0.12f; // back from beyond an end
constexpr float RestSpeed = 5;      // slower than this it stands
constexpr float CatchSpeed = 200;   // what is faster is stopped by a finger that meant nothing else
constexpr float WheelStep = 120;
constexpr double FocusSeconds = 0.3;

/// What is seen of a pull beyond an end: the further, the harder, and never more than half the view.
float Resist(float pull, float view)
{
    // With a view of 400, a pull of 400 shows as 100 and one of 1200 as 150. The lower bound of 1
    // keeps an empty view from dividing by zero.
    const float strength = std::abs(pull) / std::max(view, 1.f);
    return std::copysign(view / 2 * (1 - 1 / (strength + 1)), pull);
}

} // namespace

Vec2 ScrollView::Offset() const
{
    if (!Content) return {};
    const Rect view = View().GetRect(), content = Content->GetRect();
    // Y points up, so the beginning is the upper left corner. Content whose top lies 50 above the
    // view's top has an offset of 50 down.
    const Vec2 topLeft = Content->Convert({content.Min.x, content.Max.y}, View());
    return {view.Min.x - topLeft.x, topLeft.y - view.Max.y};
}

void ScrollView::SetOffset(Vec2 value)
{
    const Vec2 move = value - Offset();
    if (!Content || move == Vec2()) return;
    // Scrolling to the right moves the content left, scrolling down moves it up, so only x changes
    // its sign.
    Content->SetOffset(Content->Offset() + Vec2(-move.x, move.y));
}

Vec2 ScrollView::MaxOffset() const
{
    // Content smaller than the view gets 0, not a negative end, and so rests at its beginning.
    return Content ? Max(Content->Size() - View().Size(), Vec2()) : Vec2();
}

void ScrollView::StopMotion()
{
    scrolling.Cancel();
    velocity = {};
}

Subscription ScrollView::Hold()
{
    StopMotion();
    // A drag under way then has no leader, and OnDrag names a new one only when MovesByHand allows
    // it. If the finger is still dragging when the hold ends, it takes over from where the content
    // is.
    finger.reset();
    return hold.Acquire();
}

void ScrollView::ScrollTo(Vec2 offset, double seconds, Ease ease)
{
    StopMotion();
    target = Min(Max(offset, Vec2()), MaxOffset());
    scrolling = Animate(Offset(), target, seconds,
                        [view = Ref(*this)](Vec2 value) {
                            if (view) view->SetOffset(value);
                        },
                        {.Easing = ease});
}

void ScrollView::ScrollTo(const RectTransform& element, double seconds)
{
    if (Canvas* canvas = Object().GetInParents<Canvas>())
        Layout::RebuildNow(canvas->Root().Element()); // it may be as new as this frame
    ScrollTo(FindOffset(element), seconds);
}

/// The offset with the least way at which the element is seen.
Vec2 ScrollView::FindOffset(const RectTransform& element) const
{
    const Rect part = element.GetRect(), view = View().GetRect();
    const Vec2 min = element.Convert(part.Min, View()), max = element.Convert(part.Max, View());
    Vec2 offset = Offset();
    if (min.x < view.Min.x || max.x - min.x > view.Size().x)
        offset.x += min.x - view.Min.x;
    else if (max.x > view.Max.x)
        offset.x += max.x - view.Max.x;
    // An element taller than the view is aligned by its top, as a wider one is by its left side.
    // Otherwise it moves just far enough: in a view from 0 to 400, an element from -60 to 40 adds
    // 60 to the offset.
    if (max.y > view.Max.y || max.y - min.y > view.Size().y)
        offset.y += view.Max.y - max.y;
    else if (min.y < view.Min.y)
        offset.y += view.Min.y - min.y;
    return offset;
}

void ScrollView::OnCreated()
{
    slots.On(Focus, [this](const std::shared_ptr<ViewModel>&) { isFocusWanted = true; });
}

void ScrollView::OnEnabled()
{
    UiComponent::OnEnabled();
    slots.Connect(*this);
    // Otherwise a move made while disabled would raise Moved in the next LateUpdate.
    lastOffset = Offset();
}

void ScrollView::OnDisabled()
{
    UiComponent::OnDisabled();
    slots.Disconnect();
    StopMotion();
    finger.reset();
}

bool ScrollView::Catches(const PointerEvent&)
{
    // The speed is dropped whether or not the touch is caught. At 300 the finger only stops the
    // content; at 150 it stops it too, but may still click.
    return MovesByHand() && Length(std::exchange(velocity, {})) > CatchSpeed;
}

void ScrollView::OnDrag(const PointerEvent& event)
{
    // The first finger to drag leads, and others are ignored until it lifts.
    if (!finger && MovesByHand())
    {
        finger = event.Finger;
        StopMotion();
        pulled = Offset();
        DragBegan.Raise();
    }
    const std::optional<Vec2> from = View().FromScreen(event.Position - event.Delta),
                              to = View().FromScreen(event.Position);
    if (finger != event.Finger || !from || !to) return;
    isPulled = true;
    const Vec2 move(Horizontal ? from->x - to->x : 0, Vertical ? to->y - from->y : 0);
    pulled += move;
    const Vec2 beyond = Beyond(pulled), view = View().Size();
    // The pull is kept in full and only its display is softened. With an end at 1000 and a view of
    // 400, a pull to 1400 shows 1100.
    SetOffset(pulled - beyond + Vec2(Resist(beyond.x, view.x), Resist(beyond.y, view.y)));
}

void ScrollView::OnDragEnd(const PointerEvent& event)
{
    if (finger == event.Finger) finger.reset();
}

void ScrollView::OnWheel(Vec2 lines)
{
    if (!MovesByHand()) return;
    // A view that scrolls only sideways also follows the ordinary wheel.
    const Vec2 way(Horizontal ? (Vertical ? lines.x : lines.x - lines.y) : 0, Vertical ? -lines.y : 0);
    // Steps add up from the target, not from where the tween has got to: two quick lines from 0
    // lead to 240, if there is room.
    ScrollTo((scrolling.IsActive() ? target : Offset()) + way * WheelStep, 0.1);
}

/// The part of an offset that lies outside the ends.
Vec2 ScrollView::Beyond(Vec2 offset) const
{
    return offset - Min(Max(offset, Vec2()), MaxOffset());
}

void ScrollView::LateUpdate()
{
    if (isFocusWanted) SeekFocus();
    const auto seconds = static_cast<float>(Clock::Current().UnscaledDelta());
    if (std::exchange(isPulled, false) || finger) // the last pull may have come with the finger's end
    {
        // The speed is smoothed over frames, and a finger that rests before it lifts brings it
        // down towards 0, so the content isn't flung.
        if (seconds > 0) velocity = Lerp(velocity, (Offset() - lastOffset) / seconds, 10 * seconds);
    }
    else if (!scrolling.IsActive())
        Glide(seconds);
    if (const Vec2 offset = Offset(); std::exchange(lastOffset, offset) != offset) Moved.Raise();
}

void ScrollView::Glide(float seconds)
{
    const Vec2 offset = Offset(), beyond = Beyond(offset);
    Vec2 next = offset;
    for (int i = 0; i < 2; i++)
    {
        if (beyond[i] != 0)
        {
            next[i] = SmoothDamp(offset[i], offset[i] - beyond[i], velocity[i], SpringTime, seconds);
            // Less than half a unit from the end, it snaps there and stops.
            if (std::abs(next[i] - offset[i] + beyond[i]) >= 0.5f) continue;
            next[i] = offset[i] - beyond[i];
            velocity[i] = 0;
        }
        else
        {
            // The power makes the loss independent of the frame rate: two frames of half a second
            // keep 0.13, as one of a second does.
            velocity[i] *= std::pow(KeptSpeed, seconds);
            if (std::abs(velocity[i]) < RestSpeed) velocity[i] = 0;
            next[i] += velocity[i] * seconds;
        }
    }
    SetOffset(next);
}

// Without content or a matching item the flag stays set, and the search is repeated in the next
// LateUpdate.
void ScrollView::SeekFocus()
{
    if (!Content) return;
    const std::shared_ptr<ViewModel>& wanted = Focus.Value();
    if (!wanted)
    {
        isFocusWanted = false;
        return ScrollTo(Vec2(), FocusSeconds);
    }
    std::vector<ViewModelComponent*> items;
    Content->Object().GetAllInChildren<ViewModelComponent>(items);
    const auto found = std::ranges::find(items, wanted, [](ViewModelComponent* item) { return item->GetViewModel(); });
    if (found == items.end()) return; // perhaps it comes later
    isFocusWanted = false;
    if (const RectTransform* item = (*found)->GetTransform().As<RectTransform>()) ScrollTo(*item, FocusSeconds);
}

} // namespace Engine
