#pragma once

#include "engine/input/OnScreenControl.h"

#include <optional>

namespace Engine
{

/// Gives its control an authored value while a finger that went down on it stays down, wherever it moves:
/// `"OnScreenButton": { "Control": "Move", "Value": [0, 1] }`.
class OnScreenButton : public OnScreenControl
{
public:
    Vec2 Value{1, 0};
    float PressedScale = 0.92f;

    bool IsPressed() const { return finger.has_value(); }

    void OnInput() override;
    void OnDisabled() override;

private:
    bool IsOn(Vec2 point) const;
    void SetFinger(std::optional<int> value);

    std::optional<int> finger;

    BOOST_DESCRIBE_CLASS(OnScreenButton, (OnScreenControl), (Value, PressedScale), (), ())
};

} // namespace Engine
