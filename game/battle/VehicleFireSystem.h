#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/combat/ledger/CombatActionFactory.h"
#include "game/combat/shots/WeaponShotScheduler.h"
#include "game/common/CancellationScope.h"

namespace KV
{

/// A vehicle's trigger: it fires what is aimed when the vehicle's controller asks for it, one shot at a time.
class VehicleFireSystem : public Living, public IPostLateTickable, public IDisposable
{
public:
    VehicleFireSystem(GameEntityScope& entity, const EntityHealth& health, IVehicleInputController& vehicleInput,
                      IProjectileInputController& projectileInput, const VehicleAimSystem& aim,
                      const WeaponController& weapon, WeaponShotScheduler& scheduler, ICombatActionFactory& actions);

    /// A shot has begun. Whoever waits for it goes on inside this event, after all who subscribed before.
    Event<ShotOperation> ShotSequenceStarted;

    /// A volley has left the barrel. The first one does so before anybody hears of the shot.
    Event<> Shot;

    /// The shot in progress.
    const std::optional<ShotOperation>& CurrentShot() const { return currentShot; }

    /// The next shot that begins after this call.
    Task<ShotOperation> WaitForNextShotAsync(Token token);

    /// Fires if somebody has asked for it.
    void PostLateTick() override;

    /// Ends the shot in progress, with all that still flies.
    void Dispose() override;

private:
    void Fire(const VehicleAimSolution& solution);
    void StartShot(const ShotOperation& shot);
    Task<> WatchCompletionAsync(ShotOperation shot);

    GameEntityScope& entity;
    const EntityHealth& health;
    IVehicleInputController& vehicleInput;
    IProjectileInputController& projectileInput;
    const VehicleAimSystem& aim;
    const WeaponController& weapon;
    WeaponShotScheduler& scheduler;
    ICombatActionFactory& actions;
    std::optional<ShotOperation> currentShot;
    CancellationScope lifetime;
};

} // namespace KV
