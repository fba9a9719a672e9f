#pragma once

#include "engine/ui/InputField.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lifts a panel while somebody types into it, so that the keyboard on the screen doesn't cover what it must show. The
/// panel's top stays inside the safe area.
class KeyboardAvoidance : public Component
{
public:
    Ref<InputField> inputField;
    Ref<RectTransform> target;          // the panel
    Ref<RectTransform> bottomReference; // its lowest part that stays in sight
    float padding = 24;                 // above the keyboard
    float smoothTime = 0.12f;           // seconds; 0: it jumps

    void OnDisabled() override;
    void LateUpdate() override;

private:
    float FindLift() const;
    void Lift(float value);

    float offset = 0, velocity = 0; // in units of the panel's parent

    BOOST_DESCRIBE_CLASS(KeyboardAvoidance, (Component), (inputField, target, bottomReference, padding, smoothTime), (),
                         ())
};

} // namespace KV
