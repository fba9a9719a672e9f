/*
 * Turns a request to fire into a shot and keeps the trigger locked until that shot is over.
 * PostLateTick takes the request, Fire opens an action and lets the scheduler shoot, StartShot
 * announces the shot, and WatchCompletionAsync closes the action. `currentShot` is the lock: while
 * it is set, nothing new is fired.
 */
#include "game/battle/VehicleFireSystem.h"

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"

namespace KV
{

VehicleFireSystem::VehicleFireSystem(GameEntityScope& entity, const EntityHealth& health,
                                     IVehicleInputController& vehicleInput, IProjectileInputController& projectileInput,
                                     const VehicleAimSystem& aim, const WeaponController& weapon,
                                     WeaponShotScheduler& scheduler, ICombatActionFactory& actions)
    : entity(entity), health(health), vehicleInput(vehicleInput), projectileInput(projectileInput), aim(aim),
      weapon(weapon), scheduler(scheduler), actions(actions)
{}

Task<ShotOperation> VehicleFireSystem::WaitForNextShotAsync(Token token)
{
    // Only the first shot counts, as later results are refused. Declared before the subscription,
    // which refers to it and so has to be destroyed first.
    CompletionSource<ShotOperation> next;
    const Subscription started =
        ShotSequenceStarted.Subscribe([&next](const ShotOperation& shot) { next.TrySetResult(shot); });
    co_return co_await Abandonable(next.GetTask(), token);
}

void VehicleFireSystem::PostLateTick()
{
    // These checks come before the request is consumed, so one made during a shot isn't used up
    // here.
    if (currentShot || !health.IsAlive().Value() || !aim.CurrentSolution()) return;
    if (vehicleInput.ConsumeFireRequest()) Fire(*aim.CurrentSolution());
}

void VehicleFireSystem::Fire(const VehicleAimSolution& solution)
{
    const CombatActionContext action = actions.Begin(entity);
    try
    {
        StartShot(scheduler.Shoot({.Owner = entity,
                                   .ProjectileInput = projectileInput,
                                   .FirePoints = weapon.FirePoints(),
                                   .Weapon = solution.Projectile,
                                   .Trajectory = solution.Trajectory,
                                   .Wind = solution.Wind,
                                   .ActionContext = action,
                                   .OnVolley = [this] { Shot.RaiseEach("A listener of a volley failed: {0}"); }},
                                  lifetime.GetToken()));
    }
    catch (...)
    {
        // Without this an action that never became a shot would stay open.
        actions.Cancel(action);
        throw;
    }
}

void VehicleFireSystem::StartShot(const ShotOperation& shot)
{
    // Set before the event, so that listeners find the shot in CurrentShot. Watching starts after
    // it, so even a shot that is over at once is announced before it is cleared.
    currentShot = shot;
    ShotSequenceStarted.RaiseEach("A listener of a shot failed: {0}", shot);
    Forget(WatchCompletionAsync(shot), this);
}

/// Its action is sealed when all that the shot brought forth has ended, and cancelled when it failed.
Task<> VehicleFireSystem::WatchCompletionAsync(ShotOperation shot)
{
    const Outcome<ShotResult> end = co_await Settle(Abandonable(shot.Completion, lifetime.GetToken()));
    if (end.HasValue())
        actions.Seal(shot.ActionContext);
    else
        actions.Cancel(shot.ActionContext);
    // The trigger is freed before a failure is thrown on; otherwise one failed shot would block
    // the vehicle for good.
    currentShot.reset();
    if (end.IsFailed()) end.Rethrow();
}

void VehicleFireSystem::Dispose()
{
    // Comes before the cancellation, which may wake WatchCompletionAsync and so clear
    // `currentShot`.
    if (currentShot) actions.Cancel(currentShot->ActionContext);
    lifetime.Cancel();
}

} // namespace KV
