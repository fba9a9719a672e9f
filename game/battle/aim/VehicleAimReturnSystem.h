#pragma once

#include "game/battle/VehicleFireSystem.h"
#include "game/battle/aim/VehicleAimSystem.h"

namespace KV
{

/// Turns a weapon back when its shot has left it and nobody aims: the short way, at an even speed. Who aims again ends
/// that at once.
class VehicleAimReturnSystem : public Living, public IInitializable, public ITickable, public IDisposable
{
public:
    VehicleAimReturnSystem(IVehicleInputController& inputController, const EntityHealth& entityHealth,
                           VehicleAimSystem& aimSystem, VehicleFireSystem& fireSystem,
                           const ShootingConfig& shootingConfig);

    void Initialize() override;
    void Tick() override;
    void Dispose() override;

private:
    Task<> BeginReturnAfterLaunchAsync(ShotOperation shot, Token token);
    bool MayReturn() const;
    void TryBeginReturn();
    void Stop();

    IVehicleInputController& inputController;
    const EntityHealth& entityHealth;
    VehicleAimSystem& aimSystem;
    VehicleFireSystem& fireSystem;
    const ShootingConfig& shootingConfig;

    std::unique_ptr<CancellationScope> launchWait; // of the last shot
    VehicleAimAngles targetAngles;
    bool isReturnPending = false; // until the controller lets go
    bool isReturning = false;
    Subscription subscriptions[3];
};

} // namespace KV
