#pragma once

#include "game/battle/VehicleFireSystem.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/combat/level/LevelBounds.h"
#include "game/rehearsal/proving/ProvingGround.h"

namespace KV
{

/// Fires a ball along the aimed arc, and leaves a crater where it lands. One that leaves the level is lost.
class ProvingGun : public Living, public IPostLateTickable, public IDisposable
{
public:
    ProvingGun(GameEntityScope& entity, IVehicleInputController& hand, const VehicleAimSystem& aim,
               VehicleFireSystem& trigger, ICombatActionFactory& actions, const LevelBounds& bounds,
               ProvingGround& ground);

    void PostLateTick() override;

    void Dispose() override { lifetime.Cancel(); }

private:
    Task<> ShootAsync(VehicleAimSolution solution);
    Task<std::optional<Vec3>> FlyAsync(VehicleAimSolution solution);

    GameEntityScope& entity;
    IVehicleInputController& hand;
    const VehicleAimSystem& aim;
    VehicleFireSystem& trigger;
    ICombatActionFactory& actions;
    const LevelBounds& bounds;
    ProvingGround& ground;
    CancellationScope lifetime;
};

} // namespace KV
