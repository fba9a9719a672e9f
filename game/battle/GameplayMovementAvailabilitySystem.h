/*
 * Takes a lock on the player's movement input when the battle is initialized, if the configured
 * restrictions aren't passed, and holds it until Dispose. The restrictions are checked just once,
 * so passing them in mid-battle doesn't free the vehicle.
 */
#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/battle/input/PlayerVehicleInputController.h"
#include "game/core/GameConfig.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

namespace KV
{

/// Keeps the player from driving through a whole battle, as long as the game doesn't let him drive yet.
class GameplayMovementAvailabilitySystem : public IGameplaySubSystem, public IDisposable
{
public:
    GameplayMovementAvailabilitySystem(GameplayRoster& roster, const GameConfig& gameConfig,
                                       const RestrictionsProcessor& restrictions)
        : roster(roster), gameConfig(gameConfig), restrictions(restrictions)
    {}

    void OnGameplayInitialized(GameplaySystem&) override
    {
        // The lock lives in the member; as a local it would end with this call.
        if (!restrictions.IsPassed(gameConfig.MovementAvailabilityRestrictions))
            movementLock = roster.Player()->Resolve<PlayerVehicleInputController>().MovementLock.Acquire();
    }

    // Also runs when no lock was taken, with an empty handle.
    void Dispose() override { movementLock.Reset(); }

private:
    GameplayRoster& roster;
    const GameConfig& gameConfig;
    const RestrictionsProcessor& restrictions;
    Subscription movementLock;
};

} // namespace KV
