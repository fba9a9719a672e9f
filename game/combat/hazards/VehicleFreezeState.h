#pragma once

#include "engine/core/Living.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Whether ice holds a vehicle. Driving against it wears it down.
class VehicleFreezeState : public Living
{
public:
    bool IsFrozen() const { return false; }

    void ConsumeMovementAttempt(float /*seconds*/) {}

    /// The vehicle's turn is over: some of the ice has melted.
    void CompleteTurn(int /*turnId*/) {}

    void Clear() {}
};

} // namespace KV
