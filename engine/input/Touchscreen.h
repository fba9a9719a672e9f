#pragma once

#include "engine/core/Math.h"
#include "engine/host/WindowEvent.h"

#include <vector>

namespace Engine
{

enum class TouchPhase
{
    Began,
    Held,
    Ended,
    Canceled
};

/// One finger on the screen, or the left mouse button. Positions are pixels from the bottom left.
struct Touch
{
    int Finger = 0;
    TouchPhase Phase = TouchPhase::Began;
    Vec2 StartPosition{};
    Vec2 Position{};
    Vec2 Delta{}; // since the last frame

    /// The frame in which it went down.
    bool IsNew() const { return Phase == TouchPhase::Began; }

    /// False in its last frame.
    bool IsHeld() const { return Phase == TouchPhase::Began || Phase == TouchPhase::Held; }
};

/// All fingers as they are in this frame. A tap that begins and ends between two frames is shown as pressed in one and
/// lifted in the next. `Input::Current().Screen()` gives it.
class Touchscreen
{
public:
    /// In the order in which they went down. One that ends is in the list for a last frame.
    const std::vector<Touch>& Touches() const { return touches; }

    /// The finger that went down while no other was, until it lifts; null when there is none.
    const Touch* Primary() const { return Find(primary); }

    const Touch* Find(int finger) const { return const_cast<Touchscreen*>(this)->FindTouch(finger); }

    /// Whether some of what has come is left for the next frame.
    bool IsBehind() const { return !queue.empty(); }

    /// For the input phase alone.
    void Queue(const TouchEvent& event) { queue.push_back(event); }

    void BeginFrame();
    void CancelAll();

private:
    Touch* FindTouch(int finger);
    bool Apply(const TouchEvent& event); // false: not yet
    bool Begin(const TouchEvent& event);

    std::vector<Touch> touches;
    std::vector<TouchEvent> queue;
    int primary = None;

    static constexpr int None = -1;
};

} // namespace Engine
