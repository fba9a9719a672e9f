/*
 * Brings the aim back to its initial angles after a shot, as long as the vehicle lives and its
 * controller is inactive. A started shot opens a wait for its launch; when that ends, the return
 * begins at once or stays pending until the controller goes inactive. Tick then turns the aim step
 * by step through the aim system. Stop clears the wait, the pending flag and the turn together,
 * and runs on new input, death, a new shot and disposal.
 */
#include "game/battle/aim/VehicleAimReturnSystem.h"

#include "engine/async/Combine.h"
#include "engine/core/Clock.h"

namespace KV
{

VehicleAimReturnSystem::VehicleAimReturnSystem(IVehicleInputController& inputController,
                                               const EntityHealth& entityHealth, VehicleAimSystem& aimSystem,
                                               VehicleFireSystem& fireSystem, const ShootingConfig& shootingConfig)
    : inputController(inputController), entityHealth(entityHealth), aimSystem(aimSystem), fireSystem(fireSystem),
      shootingConfig(shootingConfig)
{}

void VehicleAimReturnSystem::Initialize()
{
    subscriptions[0] = inputController.IsActive().Subscribe([this](bool isActive) {
        // Taking control also drops a launch that is still awaited, so letting go afterwards
        // starts no return for that shot.
        if (isActive)
            Stop();
        else if (std::exchange(isReturnPending, false))
            TryBeginReturn();
    });
    subscriptions[1] = entityHealth.IsAlive().Subscribe([this](bool isAlive) {
        if (!isAlive) Stop();
    });
    subscriptions[2] = fireSystem.ShotSequenceStarted.Subscribe([this](const ShotOperation& shot) {
        Stop();
        launchWait = std::make_unique<CancellationScope>();
        Forget(BeginReturnAfterLaunchAsync(shot, launchWait->GetToken()), this);
    });
}

// The shot comes by value because the coroutine can outlast the reference that the event handed
// over.
Task<> VehicleAimReturnSystem::BeginReturnAfterLaunchAsync(ShotOperation shot, Token token)
{
    co_await Abandonable(shot.LaunchCompleted, token);
    // The vehicle may have died or the wait been cancelled in the meantime, so both are looked at
    // after the await.
    if (token.IsCancelled() || !MayReturn()) co_return;
    if (inputController.IsActive().Value())
        isReturnPending = true;
    else
        TryBeginReturn();
}

bool VehicleAimReturnSystem::MayReturn() const
{
    // A return speed of 0 or less switches the return off.
    return shootingConfig.AimReturnSpeed > 0 && entityHealth.IsAlive().Value();
}

void VehicleAimReturnSystem::TryBeginReturn()
{
    if (!MayReturn() || inputController.IsActive().Value()) return;
    // Fixed once for the whole turn, and clamped so that the last step lands on angles the weapon
    // may take.
    targetAngles = aimSystem.ClampAngles({shootingConfig.InitialAimPitch, shootingConfig.InitialAimYaw});
    isReturning = true;
}

void VehicleAimReturnSystem::Tick()
{
    if (!isReturning) return;
    isReturning = MayReturn() && !inputController.IsActive().Value();
    if (!isReturning) return;

    // Turning between directions instead of angles moves pitch and yaw together along the shortest
    // way.
    const Vec3 current = aimSystem.CreateSnapshot(aimSystem.CurrentAngles()).Trajectory.Direction();
    const Vec3 target = aimSystem.CreateSnapshot(targetAngles).Trajectory.Direction();
    const float step = shootingConfig.AimReturnSpeed * static_cast<float>(Clock::Current().Delta());
    // At a speed of 90 and a tick of 0.02 seconds a step is 1.8; with 1.5 left, the target angles
    // themselves are applied, so the aim can't overshoot.
    isReturning = Angle(current, target) > step;
    aimSystem.ApplyPassiveAim(isReturning ? aimSystem.CreateAngles(RotateTowards(current, target, step))
                                          : targetAngles);
}

void VehicleAimReturnSystem::Stop()
{
    isReturnPending = false;
    isReturning = false;
    launchWait.reset();
}

void VehicleAimReturnSystem::Dispose()
{
    // Unsubscribed before Stop, so that no later event can start a return again.
    for (Subscription& subscription : subscriptions)
        subscription.Reset();
    Stop();
}

} // namespace KV
