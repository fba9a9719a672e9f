#pragma once

#include "engine/core/Math.h"

namespace Engine
{

/// What one finger does, in pixels from the bottom left.
struct PointerEvent
{
    int Finger = 0;
    Vec2 PressPosition;
    Vec2 Position;
    Vec2 Delta; // of a drag: since the last call
};

// A UI component that implements one of these hears of touches on its element, and on those below it that have no such
// component themselves. They come before the Update of the same frame.

class IPointerDownHandler
{
public:
    virtual void OnPointerDown(const PointerEvent& event) = 0;

protected:
    ~IPointerDownHandler() = default;
};

/// Follows each down, also when the finger has left the element, was cancelled or became somebody else's drag.
class IPointerUpHandler
{
public:
    virtual void OnPointerUp(const PointerEvent& event) = 0;

protected:
    ~IPointerUpHandler() = default;
};

/// The finger went down and up on the element without dragging anything.
class IPointerClickHandler
{
public:
    /// A finger went down. True when it can't have meant what lies there now: it then clicks nothing.
    virtual bool Refuses(const PointerEvent&) { return false; }

    virtual void OnPointerClick(const PointerEvent& event) = 0;

protected:
    ~IPointerClickHandler() = default;
};

/// Begins when the finger has moved a little; then the pressed element gets its up, and no click.
class IDragHandler
{
public:
    /// A finger went down that may begin a drag. True when it took hold of something in motion: nobody else then hears
    /// of it, and it clicks nothing.
    virtual bool Catches(const PointerEvent&) { return false; }

    virtual void OnDragBegin(const PointerEvent& event) = 0;
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnDragEnd(const PointerEvent& event) = 0;

protected:
    ~IDragHandler() = default;
};

/// Beside an IDragHandler on the same element: may refuse a drag that is about to begin.
class IDragGate
{
public:
    virtual bool AllowsDrag(const PointerEvent& event) = 0;

protected:
    ~IDragGate() = default;
};

class IWheelHandler
{
public:
    /// Lines to the right (x) and away from the user (y).
    virtual void OnWheel(Vec2 lines) = 0;

protected:
    ~IWheelHandler() = default;
};

} // namespace Engine
