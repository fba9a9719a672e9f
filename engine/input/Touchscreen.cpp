/*
 * Replays queued touch events into the list of touches once per frame, holding back what would
 * hide a state from that frame. An event that can't be applied yet stays queued and holds back the
 * later ones of its finger, so that their order is kept.
 */
#include "engine/input/Touchscreen.h"

#include <algorithm>

namespace Engine
{

Touch* Touchscreen::FindTouch(int finger)
{
    const auto found = std::ranges::find(touches, finger, &Touch::Finger);
    return found == touches.end() ? nullptr : &*found;
}

void Touchscreen::BeginFrame()
{
    std::erase_if(touches, [](const Touch& touch) { return !touch.IsHeld(); });
    if (!FindTouch(primary)) primary = None;
    for (Touch& touch : touches)
    {
        touch.Phase = TouchPhase::Held;
        touch.Delta = Vec2(0);
    }

    std::vector<int> waiting; // fingers whose remaining events belong to the next frame
    std::erase_if(queue, [&](const TouchEvent& event) {
        const bool isApplied = std::ranges::find(waiting, event.Finger) == waiting.end() && Apply(event);
        if (!isApplied) waiting.push_back(event.Finger);
        return isApplied;
    });
}

bool Touchscreen::Apply(const TouchEvent& event)
{
    if (event.What == TouchEvent::Kind::Down) return Begin(event);
    Touch* touch = FindTouch(event.Finger);
    if (!touch || !touch->IsHeld()) return true; // a hovering mouse, or a finger whose touch was cancelled

    if (event.What != TouchEvent::Kind::Moved)
    {
        // For a tap within one frame, Down is applied and Up waits; the next frame turns the touch
        // to Held and then ends it.
        if (touch->IsNew()) return false;
        touch->Phase = event.What == TouchEvent::Kind::Up ? TouchPhase::Ended : TouchPhase::Canceled;
    }
    if (event.What != TouchEvent::Kind::Canceled)
    {
        const Vec2 position(event.X, event.Y);
        // Adds up over several moves in a frame: from 10 to 14 to 17 gives 7.
        touch->Delta += position - touch->Position;
        touch->Position = position;
    }
    return true;
}

bool Touchscreen::Begin(const TouchEvent& event)
{
    // A second Down of a held finger is dropped; one whose touch has just ended waits until that
    // touch is gone.
    if (const Touch* touch = FindTouch(event.Finger)) return touch->IsHeld();
    const bool isAlone = std::ranges::none_of(touches, &Touch::IsHeld);
    if (isAlone && !touches.empty()) return false; // everybody should see the previous primary touch end
    if (isAlone) primary = event.Finger;
    const Vec2 position(event.X, event.Y);
    touches.push_back({event.Finger, TouchPhase::Began, position, position, Vec2(0)});
    return true;
}

void Touchscreen::CancelAll()
{
    queue.clear();
    // Goes through the queue, so that the touches show as Canceled for a frame instead of
    // vanishing.
    for (const Touch& touch : touches)
        if (touch.IsHeld()) queue.push_back({TouchEvent::Kind::Canceled, touch.Finger});
}

} // namespace Engine
