#pragma once

#include "engine/core/CountedLock.h"
#include "game/battle/input/BaseVehicleInputController.h"
#include "game/battle/input/PlayerInputsProvider.h"

namespace KV
{

/// The player's hand on his vehicle.
class PlayerVehicleInputController : public BaseVehicleInputController
{
public:
    explicit PlayerVehicleInputController(PlayerInputsProvider& inputsProvider) : inputsProvider(inputsProvider) {}

    /// Keeps the player from driving.
    CountedLock MovementLock;

    Vec2 Move() const override
    {
        const bool mayMove = isMovementActive.Value() && !MovementLock.IsHeld().Value();
        return mayMove ? inputsProvider.Move() : Vec2();
    }

protected:
    /// What was done before the turn doesn't leak into it.
    void OnActivated() override { inputsProvider.ClearGameplayState(); }

private:
    PlayerInputsProvider& inputsProvider;
};

} // namespace KV
