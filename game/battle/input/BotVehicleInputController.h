#pragma once

#include "engine/core/Math.h"
#include "game/battle/input/BaseVehicleInputController.h"

namespace KV
{

/// A bot's hand on its vehicle.
class BotVehicleInputController : public BaseVehicleInputController
{
public:
    /// From -1 to 1. Forgotten when the bot may no longer drive.
    void SetThrottle(float value) { throttle = isMovementActive.Value() ? std::clamp(value, -1.f, 1.f) : 0; }

    Vec2 Move() const override { return {0, isMovementActive.Value() ? throttle : 0}; }

private:
    float throttle = 0;
    Subscription movement = isMovementActive.Subscribe([this](bool isActive) {
        if (!isActive) throttle = 0;
    });
};

} // namespace KV
