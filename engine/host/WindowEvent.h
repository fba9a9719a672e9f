#pragma once

#include <string>
#include <variant>

namespace Engine
{

/// A finger on the window, or the left mouse button, which is finger 0. Pixels from the bottom left.
struct TouchEvent
{
    enum class Kind
    {
        Down,
        Moved, // also reported for a mouse that moves with no button pressed: `IsPressed` is false then
        Up,
        Canceled
    };
    static constexpr int Mouse = 0; // as a finger; those on a touchscreen count from 1

    Kind What = Kind::Down;
    int Finger = Mouse;
    float X = 0, Y = 0;
    bool IsPressed = true;
};

/// A key by the name that is printed on it, such as "Space", "A", "Left", "Backspace", "F1".
struct KeyEvent
{
    std::string Key;
    bool IsDown = true;
    bool IsRepeat = false;
    bool Shift = false, Control = false, Alt = false;
};

/// Typed text in UTF-8.
struct TextEvent
{
    std::string Text;
};

/// Lines away from the user (y) and to the right (x), at a place in pixels from the bottom left.
struct WheelEvent
{
    float DeltaX = 0, DeltaY = 0;
    float X = 0, Y = 0;
};

/// The picture has a new size in pixels.
struct ResizeEvent
{
    int Width = 0, Height = 0;
};

using WindowEvent = std::variant<TouchEvent, KeyEvent, TextEvent, WheelEvent, ResizeEvent>;

} // namespace Engine
