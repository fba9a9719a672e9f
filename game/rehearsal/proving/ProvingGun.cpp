/*
 * Turns a fire request into a flying shell and, where it hits, a crater. Once per frame
 * PostLateTick looks for a request and starts ShootAsync, which opens the shot on the trigger,
 * switches the player's input off and waits for FlyAsync to move the shell. The landing place, or
 * its absence, then decides between a crater with a pause and an immediate next turn. Both
 * coroutines hang on the token of lifetime, so Dispose ends a flight midway.
 */
#include "game/rehearsal/proving/ProvingGun.h"

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/async/Waits.h"
#include "engine/data/Assets.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Transform.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"

namespace KV
{

namespace
{

constexpr float CraterRadius = 1.6f;

} // namespace

ProvingGun::ProvingGun(GameEntityScope& entity, IVehicleInputController& hand, const VehicleAimSystem& aim,
                       VehicleFireSystem& trigger, ICombatActionFactory& actions, const LevelBounds& bounds,
                       ProvingGround& ground)
    : entity(entity), hand(hand), aim(aim), trigger(trigger), actions(actions), bounds(bounds), ground(ground)
{}

void ProvingGun::PostLateTick()
{
    // The hand is asked last, so a request made during a shot or without a solution isn't consumed
    // here.
    if (trigger.CurrentShot() || !aim.CurrentSolution() || !hand.ConsumeFireRequest()) return;
    Forget(ShootAsync(*aim.CurrentSolution()), this);
}

// The solution comes by value, because the aim may change while the shell is still in the air.
Task<> ProvingGun::ShootAsync(VehicleAimSolution solution)
{
    CompletionSource<ShotResult> completion;
    trigger.StartShot({.Weapon = solution.Projectile,
                       .Trajectory = solution.Trajectory,
                       .Wind = solution.Wind,
                       .ActionContext = actions.Begin(entity),
                       .Completion = completion.GetTask()});
    trigger.Shot.Raise();
    hand.IsActive().Set(false); // the turn is over

    // Settle hands a cancelled flight back as an outcome instead of throwing, so that the shot's
    // completion can still be cancelled below. The input then stays off.
    const Outcome<std::optional<Vec3>> landing = co_await Settle(FlyAsync(solution));
    if (!landing.HasValue())
    {
        completion.TrySetCancelled();
        co_return;
    }
    completion.TrySetResult({});
    if (landing.Value())
    {
        // Not awaited: the pause runs beside the digging, and the turn may come back before the
        // crater is done.
        Forget(ground.Blast(*landing.Value(), CraterRadius), this);
        co_await Delay(1, lifetime.GetToken()); // to look at it
    }
    hand.IsActive().Set(true);
}

/// Gives the place where it lands; none when it leaves the level.
Task<std::optional<Vec3>> ProvingGun::FlyAsync(VehicleAimSolution solution)
{
    const auto model = Assets::Current().Load<SceneObject>("Battle/PracticeShell");
    const Ref<SceneObject> shell = Instantiate(model, {.In = entity.GetScene()});
    const double start = Clock::Current().Now();
    std::optional<Hit> hit;
    Vec3 last = solution.Trajectory.Origin;
    const auto fly = [&] {
        const auto time = static_cast<float>(Clock::Current().Now() - start);
        const Vec3 next = WindTrajectoryEvaluator::GetPosition(solution.Trajectory, time, solution.Wind);
        // The ray covers the whole stretch since the last frame, so a fast shell can't skip a thin
        // wall: at 50 units per second and steps of 0.02 s it is 1 unit long. Without movement, as
        // at time 0, there is no direction to cast in.
        if (next != last) hit = Physics::Current().RayCast(last, next - last, Distance(last, next));
        last = hit ? hit->Point : next;
        shell->GetTransform().SetPosition(last);
        return hit || !bounds.Contains(last);
    };
    // The shell is destroyed on cancellation, too.
    co_await Finally(WaitUntil(fly, lifetime.GetToken()), [shell] { Destroy(*shell); });
    // A hit counts even if its point lies outside the bounds.
    co_return hit ? std::optional(last) : std::nullopt;
}

} // namespace KV
