#include "game/levels/bots/BotVehicleBehavior.h"

#include "engine/core/Clock.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/battle/PresentationAnchor.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"
#include "game/common/WeightedRandom.h"
#include "game/levels/bots/BotWaits.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr int FutileShots = 4; // from one place, after which it looks for another
constexpr float SamePlace = 2; // metres

constexpr int ShotsToKnowWind = 20; // by then anybody has seen enough of it; battles would have no end otherwise

constexpr double TriggerInterval = 0.5; // seconds
constexpr int MaxTriggerPulls = 10;

// How far from its end something may stop a flight, in metres.
constexpr float NearMiss = 1.5f; // a shell that ends there hurts, or clears the way
constexpr float FarMiss = 4;     // whoever gets no nearer goes elsewhere

constexpr float PointBlank = 3; // metres between two tanks; then the muzzle is about where the other one stands

constexpr int FlightSteps = 24; // in which it looks along a flight

Vec3 Down()
{
    return NormalizeOrZero(Physics::Current().Gravity());
}

template <class T>
std::shared_ptr<T> PickStyle(const std::vector<Weighted<T>>& styles)
{
    const Weighted<T>* picked = WeightedRandom::Pick(styles, &Weighted<T>::Weight);
    return picked ? picked->Style : nullptr;
}

} // namespace

BotVehicleBehavior::BotVehicleBehavior(BotVehicleInputController& inputController, const VehicleAimSystem& aimSystem,
                                       VehicleFireSystem& fireSystem, const WeaponController& weaponController,
                                       const TankController& tankController, const BotDifficultyConfig& difficulty,
                                       BotVehicleMovement& movement, const BotMovementConfig& movementConfig,
                                       const BotAimStrokeDriver& aimDriver,
                                       BotProjectileActionDriver& projectileActionDriver)
    : inputController(inputController), aimSystem(aimSystem), fireSystem(fireSystem),
      weaponController(weaponController), tankController(tankController), difficulty(difficulty), movement(movement),
      movementConfig(movementConfig), aimDriver(aimDriver), projectileActionDriver(projectileActionDriver),
      aimStyle(PickStyle(difficulty.AimStyles)), drivingStyle(PickStyle(difficulty.DrivingStyles)),
      shots(fireSystem.ShotSequenceStarted.Subscribe(
          [this](const ShotOperation&) { shotCount = SaturatingAdd(shotCount, 1); }))
{}

Task<std::optional<ShotOperation>> BotVehicleBehavior::ExecuteTurnAsync(Ref<GameEntityScope> target, Token token)
{
    co_await FindPlaceAsync(token);
    if (token.IsCancelled()) co_return std::nullopt;

    currentAngles = aimSystem.CurrentAngles();
    const int shotNumber = SaturatingAdd(shotCount, 1);
    const BotShotConfig& shot = difficulty.GetShotPhase(shotNumber).SelectShot();
    float windCorrection = difficulty.WindCorrection.GetRandom();
    if (shotNumber >= ShotsToKnowWind) windCorrection = 1;
    const Vec2 offset = shot.GetRandomOffset();
    Aim aim = FindAim(*target, offset, windCorrection);
    if (aim.Miss > FarMiss)
    {
        co_await movement.TryMoveAsync(difficulty.MovementDistance, token);
        if (token.IsCancelled()) co_return std::nullopt;
        aim = FindAim(*target, offset, windCorrection);
    }

    if (!co_await AimAsync(aim.Angles, token)) co_return std::nullopt;
    SetAim(aim.Angles);
    if (!co_await PauseAsync(difficulty.ShotDelay.GetRandom(), token)) co_return std::nullopt;
    if (!co_await WaitForLandingAsync(token)) co_return std::nullopt;
    const std::optional<ShotOperation> fired = co_await FireAsync(token);
    if (!fired) co_return std::nullopt;
    projectileActionDriver.Track(*fired, target);
    Forget(LearnAsync(*fired, target), this);
    co_return fired;
}

/// Counts the shots that were of no use here.
Task<> BotVehicleBehavior::LearnAsync(ShotOperation shot, Ref<GameEntityScope> target)
{
    const Vec3 here = tankController.GetTransform().Position();
    if (Distance(here, firingPlace) > SamePlace)
    {
        firingPlace = here;
        futileShots = 0;
    }
    futileShots++;
    const Outcome<ShotResult> result = co_await Settle(shot.Completion);
    if (result.HasValue() && Contains(result.Value().AffectedEntities, target)) futileShots = 0;
}

Task<> BotVehicleBehavior::FindPlaceAsync(Token token)
{
    if (futileShots >= FutileShots)
        return movement.TryMoveAsync({SamePlace, difficulty.MovementDistance.Max()}, std::move(token));
    if (Random::Current().Value() >= difficulty.OwnTurnMovementChance) return {};
    if (drivingStyle) return movement.TryNudgeAsync(*drivingStyle, std::move(token));
    return movement.TryMoveAsync(difficulty.MovementDistance, std::move(token));
}

Task<> BotVehicleBehavior::ExecuteEvasionAsync(Token token)
{
    if (token.IsCancelled() || difficulty.PlayerShotMovementChance <= 0) co_return;
    const float delay = drivingStyle ? drivingStyle->EvasionDelay.GetRandom() : movementConfig.PlayerShotMovementDelay;
    if (!co_await PauseAsync(delay, token)) co_return;
    if (Random::Current().Value() >= difficulty.PlayerShotMovementChance) co_return;
    co_await movement.TryMoveAsync(drivingStyle ? drivingStyle->EvasionDistance : difficulty.MovementDistance, token);
}

float BotVehicleBehavior::GetTargetDistance(const GameEntityScope& target) const
{
    const Vec3 way = target.GetTransform().Position() - tankController.GetTransform().Position();
    return Length(ProjectOnPlane(way, Down()));
}

/// Beside the target, if a shot can get there. Flat shots are quick and sure, but who hides in a pit or behind a wall
/// is reached from above, unless he is so near that even the steepest shots fly over him. Where nothing gets there,
/// flat ones clear the way. Only who is caught in a pit below a bridge shoots a hole into that: it breaks sooner than
/// the ground ahead.
BotVehicleBehavior::Aim BotVehicleBehavior::FindAim(const GameEntityScope& target, Vec2 offset,
                                                    float windCorrection) const
{
    if (GetTargetDistance(target) < PointBlank)
    {
        const Vec3 way = target.GetTransform().Position() - tankController.GetTransform().Position();
        return {aimSystem.ClampAngles(aimSystem.CreateAngles(way)), 0};
    }
    const Vec3 aimPoint = PresentationAnchorOf(target).Position();
    const Vec3 down = Down();
    const Vec3 forward = NormalizeOrZero(ProjectOnPlane(aimPoint - weaponController.TrajectoryRoot().Position(), down));
    const Vec3 right = NormalizeOrZero(Cross(forward, down));
    offset *= difficulty.GetSpreadMultiplier(GetTargetDistance(target));

    Vec3 end = aimPoint + forward * offset.x + right * offset.y;
    VehicleAimTargetSolution solution = aimSystem.SolveTarget(end, windCorrection);
    if (!solution.HasSolution && SquaredLength(offset) > 0)
        solution = aimSystem.SolveTarget(end = aimPoint, windCorrection);
    const Aim flat = Examine(solution, end, target);
    if (flat.Miss < NearMiss) return flat;
    const Aim steep = Examine(aimSystem.SolveTarget(end, windCorrection, AimArc::High), end, target);
    if (std::min(flat.Miss, steep.Miss) > FarMiss) return IsCovered() ? steep : flat;
    return steep.Miss < flat.Miss ? steep : flat;
}

bool BotVehicleBehavior::IsCovered() const
{
    const Vec3 muzzle = weaponController.TrajectoryRoot().Position();
    return Physics::Current().RayCast(muzzle, -Down(), Physics::Unlimited, {movementConfig.SurfaceMask}).has_value();
}

/// Looks along the flight, which wind may carry aside. The steepest ones are beyond the limits of the barrel, but may
/// do when it goes as far as it can.
BotVehicleBehavior::Aim BotVehicleBehavior::Examine(const VehicleAimTargetSolution& solution, Vec3 end,
                                                    const GameEntityScope& target) const
{
    if (!solution.HasSolution) return {aimSystem.ClampAngles(currentAngles)};
    const VehicleAimAngles angles = aimSystem.ClampAngles(solution.Angles);
    const BallisticTrajectory trajectory = aimSystem.CreateSolution(angles)->Trajectory;
    const float duration = solution.BallisticSolution.TimeToTarget;
    if (solution.IsInRange && solution.IsWithinAimLimits)
        end = WindTrajectoryEvaluator::GetPosition(trajectory, duration, solution.Wind);
    Vec3 place = trajectory.Origin;
    for (int i = 1; i <= FlightSteps; i++)
    {
        const float time = duration * static_cast<float>(i) / FlightSteps;
        const Vec3 way = WindTrajectoryEvaluator::GetPosition(trajectory, time, solution.Wind) - place;
        if (const auto hit = Physics::Current().RayCast(place, way, Length(way), {movementConfig.SurfaceMask}))
        {
            const Vec3 aimPoint = PresentationAnchorOf(target).Position();
            const bool isTarget = hit->Collider->Object().GetInParents<GameEntityScope>() == &target;
            return {angles, isTarget ? 0 : std::min(Distance(hit->Point, end), Distance(hit->Point, aimPoint))};
        }
        place += way;
    }
    return {angles, Distance(place, end)};
}

Task<bool> BotVehicleBehavior::AimAsync(VehicleAimAngles target, Token token)
{
    if (!aimStyle) return TurnToAsync(target, std::move(token));
    return aimDriver.AimAsync(
        currentAngles, target, *aimStyle, [this](const VehicleAimAngles& angles) { SetAim(angles); }, std::move(token));
}

Task<bool> BotVehicleBehavior::TurnToAsync(VehicleAimAngles target, Token token)
{
    const Vec3 aim = aimSystem.CreateSnapshot(target).Trajectory.Direction();
    for (;;)
    {
        const Vec3 direction = aimSystem.CreateSnapshot(currentAngles).Trajectory.Direction();
        if (Angle(direction, aim) <= difficulty.AngularEpsilon) co_return true;
        const float step = difficulty.AngularSpeed * static_cast<float>(Clock::Current().Delta());
        SetAim(aimSystem.CreateAngles(RotateTowards(direction, aim, step)));
        if (!co_await UnlessCancelled(NextFrame(token))) co_return false;
    }
}

/// Who doesn't land in time fires in the air.
Task<bool> BotVehicleBehavior::WaitForLandingAsync(Token token)
{
    if (token.IsCancelled()) co_return false;
    if (tankController.MotionState().IsGrounded || difficulty.LandingWaitTimeout() <= 0) co_return true;
    CancellationSource wait = CancellationSource::Linked({token});
    wait.CancelAfter(difficulty.LandingWaitTimeout(), Time::Unscaled);
    co_await UnlessCancelled(WaitUntil([this] { return tankController.MotionState().IsGrounded; }, wait.GetToken()));
    co_return !token.IsCancelled();
}

/// The trigger may refuse, while an old shot is still under way for instance. Then the opponent pulls it again, but not
/// for ever: the battle waits.
Task<std::optional<ShotOperation>> BotVehicleBehavior::FireAsync(Token token)
{
    const CancellationScope attempt({token});
    const Task<ShotOperation> shot = fireSystem.WaitForNextShotAsync(attempt.GetToken());
    for (int pull = 0; pull < MaxTriggerPulls && !shot.IsDone(); pull++)
    {
        SetAim(currentAngles);
        inputController.RequestFire();
        co_await WhenAny(shot, Delay(TriggerInterval, attempt.GetToken()));
    }
    if (shot.IsDone()) co_return co_await UnlessCancelled(shot);
    Log::Warning(fmt::format("An opponent gives up its turn: {}.", GetReasonForSilence()), this);
    co_return std::nullopt;
}

std::string_view BotVehicleBehavior::GetReasonForSilence() const
{
    if (!inputController.IsActive().Value()) return "its controls stay closed";
    if (fireSystem.CurrentShot()) return "its last shot doesn't end";
    return "its weapon doesn't fire";
}

void BotVehicleBehavior::SetAim(const VehicleAimAngles& angles)
{
    const VehicleAimSnapshot snapshot = aimSystem.CreateSnapshot(angles);
    currentAngles = snapshot.Angles;
    inputController.SetTrajectory(snapshot.Trajectory);
}

} // namespace KV
