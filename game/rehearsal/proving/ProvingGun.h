#pragma once

#include "game/battle/VehicleFireSystem.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/rehearsal/proving/ProvingGround.h"

namespace KV::Skarnhold
{

/// Fires a ball along the aimed arc, and leaves a crater where it lands.
class ProvingGun : public Living, public IPostLateTickable, public IDisposable
{
public:
    ProvingGun(GameEntityScope& entity, IVehicleInputController& hand, const VehicleAimSystem& aim,
               VehicleFireSystem& trigger, ICombatActionFactory& actions, ProvingGround& ground);

    void PostLateTick() override;

    void Dispose() override { lifetime.Cancel(); }

private:
    Task<> ShootAsync(VehicleAimSolution solution);

    GameEntityScope& entity;
    IVehicleInputController& hand;
    const VehicleAimSystem& aim;
    VehicleFireSystem& trigger;
    ICombatActionFactory& actions;
    ProvingGround& ground;
    CancellationScope lifetime;
};

} // namespace KV::Skarnhold
