/*
 * Carries out one shot order, from the cost and damage of the whole shot to its last volley and
 * the end of its presentation. Shoot builds a Launching, whose constructor checks the order and
 * pays for it, and sets its RunAsync going. Each projectile is registered as a root of one shared
 * ShotExecution and launched through it, with a copy of the shared activation context. The caller
 * holds only the tasks in ShotOperation; failures and cancellation during the volleys reach it
 * through them.
 */
#include "game/combat/shots/WeaponShotScheduler.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Random.h"
#include "engine/physics/Physics.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/ProjectileController.h"
#include "game/combat/projectiles/damage/ProjectileActionDamageCalculator.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"
#include "game/combat/shots/ProjectileDescendantSpawner.h"
#include "game/combat/shots/ShotPresentation.h"

#include <algorithm>
#include <cmath>

namespace KV
{

namespace
{

/// One shot while its projectiles leave the barrels.
class Launching : public Living
{
public:
    Launching(ShotOrder order, std::vector<Ref<GameEntityScope>> targets, ProjectileFactory& projectiles, Token token);

    /// Fires all volleys, the first one at once.
    Task<> RunAsync();

    ShotOperation Operation() const;

private:
    Task<> FireVolleysAsync();
    void FireVolley(int volley);
    void Fire(int index);
    BallisticTrajectory SpreadArc(int firePoint, bool isLast) const;
    void Interrupt(const std::exception_ptr& error);
    Task<> ShowUntilTheEndAsync();

    // Owner and ProjectileInput are references inside the order, so both must live as long as the
    // shot uses them.
    const ShotOrder order;
    const ProjectileConfig& config;
    const int count; // of all projectiles
    const Token token;
    ProjectileFactory& projectiles;
    const std::vector<ProjectileDamageAllocation::Pointer> allocations;
    const std::shared_ptr<ShotExecution> execution = std::make_shared<ShotExecution>();
    const std::shared_ptr<ShotPresentation> presentation;
    // A template: Fire copies it and fills in the node, action context and damage allocation of
    // one projectile.
    ProjectileActivationContext activation; // what all projectiles share
    CompletionSource<> started, completed;
    CompletionSource<ShotTracking> tracking;
};

/// Barrels pass through everything, so a projectile begins beyond the wall or rim before the tank. But the muzzle of a
/// steep one may lie in the ground, from where the projectile would fall out of the world. Then it begins right above
/// the place where the barrel enters.
Vec3 FindStart(const Transform& muzzle, Vec3 direction)
{
    // For a direction of length one, y is minus the sine of the angle below the horizon: 30
    // degrees down gives -0.5 and keeps the muzzle, 45 degrees gives -0.71 and needs the ray.
    constexpr float steep = -0.55f; // 33 degrees
    constexpr float gap = 0.1f;
    if (direction.y > steep) return muzzle.Position();
    const float length = muzzle.LocalPosition().z;
    std::vector<Hit> hits;
    // The ray runs along the barrel, from its rear end to the muzzle, with the muzzle's local z
    // taken as the length. Pointing straight down with the muzzle at height -0.5 and a length of
    // 2, it starts at 1.5, meets ground at 0, and the projectile begins at 0.1.
    Physics::Current().RayCastAll(muzzle.Position() - direction * length, direction, length, {}, hits);
    // A hit without a body counts as ground; vehicles and other bodies are passed over.
    const auto ground = std::ranges::find_if(hits, [](const Hit& hit) { return !hit.Body; });
    return ground == hits.end() ? muzzle.Position() : ground->Point - direction * gap;
}

// Three volleys from two fire points make 6. No fire points or no volleys make 0, which throws.
int CountProjectiles(const ShotOrder& order)
{
    const int count = CheckedMultiply(order.Weapon->Config->ShotsCount, static_cast<int>(order.FirePoints.size()));
    if (count < 1) throw ArgumentOutOfRangeError("count", std::to_string(count));
    return count;
}

// Members are initialised in the order of their declaration, not of this list. So count must stay
// declared before allocations: it throws for an empty order before CalculateAndPay takes the
// price. For the same reason execution, token and presentation stand before activation, which
// shares them. Damage is calculated once and turned into one root allocation for each projectile
// index.
Launching::Launching(ShotOrder given, std::vector<Ref<GameEntityScope>> targets, ProjectileFactory& projectiles,
                     Token token)
    : order(std::move(given)), config(*order.Weapon->Config), count(CountProjectiles(order)), token(std::move(token)),
      projectiles(projectiles),
      allocations(ProjectileDamageAllocation::CreateRoots(
          ProjectileActionDamageCalculator::CalculateAndPay(order.Owner, *order.Weapon), count)),
      presentation(std::make_shared<ShotPresentation>(order.Owner.GetScene(), order.Trajectory)),
      activation{.Owner = order.Owner,
                 .ProjectileConfig = order.Weapon->Config,
                 .DescendantSpawner =
                     std::make_shared<ProjectileDescendantSpawner>(projectiles, execution, this->token),
                 .Targets = std::make_shared<const std::vector<Ref<GameEntityScope>>>(std::move(targets)),
                 .Presentation = presentation}
{}

ShotOperation Launching::Operation() const
{
    return {.Weapon = order.Weapon,
            .Trajectory = order.Trajectory,
            .Wind = order.Wind,
            .ActionContext = order.ActionContext,
            .LaunchStarted = started.GetTask(),
            .LaunchCompleted = completed.GetTask(),
            .Tracking = tracking.GetTask(),
            .Completion = execution->Completion()};
}

// The presentation starts waiting before anything is fired, so it is wound up however the volleys
// end. Settle turns an exception into an outcome, which lets SealRoots run after a failure too; no
// root may be registered after it.
Task<> Launching::RunAsync()
{
    Forget(ShowUntilTheEndAsync(), this);
    const Outcome<> end = co_await Settle(FireVolleysAsync());
    if (end.HasValue())
        completed.TrySetResult();
    else
        Interrupt(end.IsFailed() ? end.Failure() : std::make_exception_ptr(Cancelled()));
    execution->SealRoots();
}

// Sources that are already settled keep their result. When the second of three volleys fails,
// started stays successful, while completed and tracking fail; without this their waiters would
// hang.
void Launching::Interrupt(const std::exception_ptr& error)
{
    execution->ReportError(error);
    started.TrySetFailed(error);
    completed.TrySetFailed(error);
    tracking.TrySetFailed(error);
}

Task<> Launching::FireVolleysAsync()
{
    for (int volley = 0; volley < config.ShotsCount; volley++)
    {
        // The wait stands before each volley but the first, so the launch completes right after
        // the last volley and not an interval later.
        if (volley > 0) co_await Delay(config.ShotInterval, token);
        FireVolley(volley);
    }
}

// Indices run on through the volleys: with two fire points, volley 1 fires 2 and 3. OnVolley comes
// once all barrels have fired, so a projectile that fails skips it. It must hold a function, as
// calling an empty one throws and interrupts the shot.
void Launching::FireVolley(int volley)
{
    const int firePoints = static_cast<int>(order.FirePoints.size());
    for (int i = 0; i < firePoints; i++)
        Fire(volley * firePoints + i);
    order.OnVolley();
}

void Launching::Fire(int index)
{
    // A shot of one projectile is first and last at once, so both sets of steps below run for it.
    const bool isFirst = index == 0, isLast = index == count - 1;
    const int firePoint = index % static_cast<int>(order.FirePoints.size());
    const BallisticTrajectory arc = SpreadArc(firePoint, isLast);

    // The node comes first because its id goes into the launch context and the derived action
    // context.
    const ShotNodeId node = execution->RegisterRoot();
    ProjectileLaunchContext launch{activation, order.ProjectileInput, arc, order.Wind};
    launch.Activation.NodeId = node;
    launch.Activation.ActionContext = order.ActionContext.DeriveProjectile(node.Value);
    launch.Activation.DamageAllocation = allocations[static_cast<std::size_t>(index)];
    const bool showsShot = isFirst || config.ShotSpawnMode == ShotEffectSpawnMode::PerProjectile;
    const auto flight = execution->Launch(node, [&] { return projectiles.Create(launch, showsShot, token); });

    // Only the last projectile is followed, so tracking can't be handed out before it flies.
    // Follow must come before Target is read for the result.
    if (isLast) presentation->Follow(node, flight->Target(), config.UseAftermathCamera);
    if (isFirst) started.TrySetResult();
    if (isLast)
        tracking.TrySetResult(
            ShotTracking{presentation->Target(), execution->TrackingEnded(), presentation->AftermathStarted()});
}

BallisticTrajectory Launching::SpreadArc(int firePoint, bool isLast) const
{
    const BallisticTrajectory& aimed = order.Trajectory;
    const float spread = isLast ? config.FinalProjectileSpreadAngle : config.OtherProjectilesSpreadAngle;
    const Vec3 direction = WeaponShotScheduler::ApplySpread(NormalizeOrZero(aimed.InitialVelocity),
                                                            -NormalizeOrZero(aimed.Gravity), spread);
    const Transform& muzzle = *order.FirePoints[static_cast<std::size_t>(firePoint)];
    // Spread turns the velocity but keeps its speed; the muzzle gives only the place, not the
    // direction.
    return {FindStart(muzzle, direction), direction * Length(aimed.InitialVelocity), aimed.Gravity};
}

/// The camera still looks at the place in the frame in which the shot ends.
Task<> Launching::ShowUntilTheEndAsync()
{
    const Outcome<> end = co_await Settle(execution->TrackingEnded());
    presentation->CompleteTracking();
    co_await NextFrame();
    presentation->Dispose();
    // The failure was held back so that the presentation could be disposed of first.
    end.Rethrow();
}

} // namespace

// The participants are fetched once, so all projectiles of the shot share the same list of
// targets. What the constructor throws goes straight to the caller, before any task exists.
ShotOperation WeaponShotScheduler::Shoot(ShotOrder order, Token token)
{
    const auto launching =
        std::make_shared<Launching>(std::move(order), battleEffects.Participants(), projectiles, std::move(token));
    Forget(launching->RunAsync(), launching.get());
    return launching->Operation();
}

// The direction must have length one, since the offset is measured against it: at 5 degrees the
// disc has the radius tan 5 = 0.087, and a point on its rim tilts the result by just 5 degrees. An
// angle of 0 or less returns the direction unchanged and draws no random number.
Vec3 WeaponShotScheduler::ApplySpread(Vec3 direction, Vec3 up, float angle)
{
    if (angle <= 0) return direction;
    const Vec3 right = NormalizeOrZero(Cross(up, direction));
    const Vec3 above = NormalizeOrZero(Cross(direction, right));
    const Vec2 offset = Random::Current().InsideUnitDisc() * std::tan(ToRadians(angle));
    return NormalizeOrZero(direction + right * offset.x + above * offset.y);
}

} // namespace KV
