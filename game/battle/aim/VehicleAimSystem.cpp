/*
 * Turns wishes for a direction into a weapon pose and into the flight a shot would take, and works
 * backwards from a target to angles. Angles and directions are converted against a frame made of
 * gravity and the spawn direction. LateTick follows the controller, while ApplyPassiveAim sets the
 * aim from angles; both store the last direction, which LateTick aligns the weapon to again while
 * the vehicle lives. SolveTarget changes nothing: it asks the aiming profile for arcs and the
 * weapon for where its muzzle would be, until the two agree.
 */
#include "game/battle/aim/VehicleAimSystem.h"

#include "engine/physics/Physics.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"

#include <cmath>

namespace KV
{

namespace
{

// Limits for SolveTarget. If the place the muzzle heads for stood still, halving a gap of 1 ten
// times would leave 1/1024, just within the tolerance, so sixteen rounds leave some room for a
// place that moves.
constexpr int TargetSolveIterations = 16;
constexpr float TargetSolveOriginTolerance = 0.001f;
constexpr float TargetSolveOriginDamping = 0.5f;

} // namespace

VehicleAimSystem::VehicleAimSystem(IVehicleInputController& inputController, const EntityIdentityData& identityData,
                                   const EntityHealth& entityHealth, WeaponController& weaponController,
                                   const VehicleSpawnPose& spawnPose, const ShootingConfig& shootingConfig,
                                   const Armament& armament, const IAimingProfile& aimingProfile,
                                   const IWindState& windState, const RestrictionsProcessor& restrictionsProcessor)
    : inputController(inputController), identityData(identityData), entityHealth(entityHealth),
      weaponController(weaponController), spawnPose(spawnPose), shootingConfig(shootingConfig), armament(armament),
      aimingProfile(aimingProfile), windState(windState), restrictionsProcessor(restrictionsProcessor)
{}

void VehicleAimSystem::Initialize()
{
    // Gives LateTick a direction to hold before anybody has aimed.
    ApplyPassiveAim({shootingConfig.InitialAimPitch, shootingConfig.InitialAimYaw});
}

void VehicleAimSystem::LateTick()
{
    // Cleared before the early return, so a dead vehicle or an idle controller leaves no solution
    // from an earlier frame.
    currentSolution.reset();
    if (!entityHealth.IsAlive().Value()) return;
    // An active controller may still have no wish; that counts as nobody aiming.
    const std::optional<TrajectoryIntent> desired =
        inputController.IsActive().Value() ? inputController.DesiredTrajectory() : std::nullopt;
    if (desired)
    {
        lastDesiredTrajectory = *desired;
        // Taken as the controller gives it; the limits aren't applied here, unlike in
        // ApplyPassiveAim.
        currentAngles = CreateAngles(desired->Direction());
    }
    // Runs without a wish too: the hull may have turned since the last frame, and the pivots must
    // make up for it.
    weaponController.Align(lastDesiredTrajectory.Direction());
    // Must follow Align, which moves the trajectory root that the flight starts from.
    if (desired) currentSolution = CreateSolution(lastDesiredTrajectory, weaponController.TrajectoryRoot().Position());
}

void VehicleAimSystem::ApplyPassiveAim(const VehicleAimAngles& angles)
{
    const VehicleAimSnapshot snapshot = CreateSnapshot(angles);
    // Stored from the clamped snapshot, not from the argument. The direction is stored too, or the
    // next LateTick would turn the weapon back to the older one.
    currentAngles = snapshot.Angles;
    lastDesiredTrajectory = snapshot.Trajectory;
    weaponController.Align(snapshot.Trajectory.Direction());
}

VehicleAimSystem::Frame VehicleAimSystem::GetFrame() const
{
    const Vec3 up = NormalizeOrZero(-Physics::Current().Gravity());
    // The spawn pose is this object's own constant copy, so the frame doesn't turn with the hull.
    // Flattening the forward direction makes a pitch of 0 level even if the vehicle began on a
    // slope.
    return {up, NormalizeOrZero(ProjectOnPlane(spawnPose.AimForward, up))};
}

bool VehicleAimSystem::IsYawAimingAvailable() const
{
    // Restrictions bind the player alone; other vehicles may turn sideways regardless.
    return !identityData.IsPlayer() || restrictionsProcessor.IsPassed(shootingConfig.YawRestrictions);
}

VehicleAimAngles VehicleAimSystem::ClampAngles(const VehicleAimAngles& angles) const
{
    // With yaw aiming locked, a yaw of 20 becomes 0, which is the spawn direction.
    return {shootingConfig.PitchLimit.Clamp(angles.Pitch),
            IsYawAimingAvailable() ? shootingConfig.YawLimit.Clamp(angles.Yaw) : 0};
}

bool VehicleAimSystem::IsWithinLimits(const VehicleAimAngles& angles) const
{
    if (!shootingConfig.PitchLimit.ContainsInclusive(angles.Pitch)) return false;
    // Yaw that was calculated from a direction seldom comes out as exactly 0, hence the
    // approximate comparison.
    return IsYawAimingAvailable() ? shootingConfig.YawLimit.ContainsInclusive(angles.Yaw)
                                  : Approximately(angles.Yaw, 0);
}

Vec3 VehicleAimSystem::CreateDirection(const VehicleAimAngles& angles) const
{
    const Frame frame = GetFrame();
    const Vec3 level = AngleAxis(angles.Yaw, frame.Up) * frame.Forward;
    // The axis points to the right, and a positive turn about it dips the direction, so the pitch
    // is negated. With up along y and level along z, the axis is x, and a pitch of 90 ends at y.
    return AngleAxis(-angles.Pitch, NormalizeOrZero(Cross(frame.Up, level))) * level;
}

VehicleAimAngles VehicleAimSystem::CreateAngles(Vec3 worldDirection) const
{
    const Frame frame = GetFrame();
    const Vec3 direction = NormalizeOrZero(worldDirection);
    const Vec3 level = NormalizeOrZero(ProjectOnPlane(direction, frame.Up));
    // The reverse of CreateDirection: the upward share of a unit vector is the sine of its pitch,
    // so 0.5 gives 30 degrees. The clamp keeps asin from NaN when rounding exceeds 1.
    return {ToDegrees(std::asin(std::clamp(Dot(direction, frame.Up), -1.f, 1.f))),
            SignedAngle(frame.Forward, level, frame.Up)};
}

VehicleAimSnapshot VehicleAimSystem::CreateSnapshot(const VehicleAimAngles& angles) const
{
    const VehicleAimAngles possible = ClampAngles(angles);
    return {possible, TrajectoryIntent(CreateDirection(possible))};
}

std::optional<VehicleAimSolution> VehicleAimSystem::CreateSolution(const VehicleAimAngles& angles) const
{
    const TrajectoryIntent trajectory = CreateSnapshot(angles).Trajectory;
    // Starts where the muzzle would be for these angles, without turning the weapon there.
    return CreateSolution(trajectory, weaponController.GetTrajectoryRootPosition(trajectory.Direction()));
}

std::optional<VehicleAimSolution> VehicleAimSystem::CreateSolution(const TrajectoryIntent& trajectory,
                                                                   Vec3 origin) const
{
    const ArmamentEntryPointer& projectile = armament.Selected().Value();
    // With nothing selected there is no launch speed to build a flight from.
    if (!projectile) return {};
    const Vec3 gravity = Physics::Current().Gravity();
    return VehicleAimSolution{
        projectile,
        aimingProfile.CreateTrajectory(origin, trajectory.Direction(), projectile->Config->LaunchSpeed, gravity),
        windState.CreateShotSnapshot(spawnPose.AimForward, gravity)};
}

BallisticTrajectory VehicleAimSystem::CreateTrajectoryAtCurrentOrigin(const BallisticTrajectory& trajectory) const
{
    const Vec3 direction = NormalizeOrZero(trajectory.InitialVelocity);
    // Velocity and gravity are carried over unchanged, so the arc keeps its shape and just its
    // start moves.
    return {weaponController.GetTrajectoryRootPosition(direction), trajectory.InitialVelocity, trajectory.Gravity};
}

VehicleAimAngles VehicleAimSystem::CreateWindCorrectedAngles(Vec3 targetVelocity, Vec3 way,
                                                             const WindShotSnapshot& wind, float windCorrection) const
{
    const VehicleAimAngles angles = CreateAngles(targetVelocity);
    const float distance = Length(ProjectOnPlane(way, GetFrame().Up));
    // Wind is answered with yaw alone: a yaw of 10, a deflection of 4 degrees and a correction of
    // 0.5 give 8. The deflection is looked up by level distance, so the height of the target
    // doesn't count.
    return {angles.Pitch, angles.Yaw - WindTrajectoryEvaluator::GetDeflectionDegrees(wind, distance) * windCorrection};
}

VehicleAimTargetSolution VehicleAimSystem::SolveTarget(Vec3 target, float windCorrection, AimArc arc) const
{
    const Vec3 gravity = Physics::Current().Gravity();
    // Projectile and wind are filled in first, so a result without a solution still carries them.
    VehicleAimTargetSolution solution{.Projectile = armament.Selected().Value(),
                                      .Wind = windState.CreateShotSnapshot(spawnPose.AimForward, gravity)};
    if (!solution.Projectile) return solution;
    const float speed = solution.Projectile->Config->LaunchSpeed;
    const float correction = Clamp01(windCorrection);
    Vec3 origin = weaponController.TrajectoryRoot().Position();

    // The muzzle moves with the barrel, so the arc is sought again from where it would then begin.
    for (int i = 0; i < TargetSolveIterations; i++)
    {
        const BallisticSolveResult result = aimingProfile.Solve(origin, target, speed, gravity);
        // A target out of range may still come with a nearest arc; that goes on, and IsInRange
        // tells the difference at the end.
        if (!result.HasSolution()) return solution;
        const BallisticSolution& flight = arc == AimArc::Low ? result.LowArc() : result.HighArc();
        const VehicleAimAngles angles =
            CreateWindCorrectedAngles(flight.Trajectory.InitialVelocity, target - origin, solution.Wind, correction);
        const Vec3 direction = CreateDirection(angles);
        // The gap between the assumed start and where the muzzle would be if the weapon were aimed
        // at these angles.
        const Vec3 way = weaponController.GetTrajectoryRootPosition(direction) - origin;
        if (SquaredLength(way) <= TargetSolveOriginTolerance * TargetSolveOriginTolerance)
        {
            solution.Angles = angles;
            // Built anew, because the flight from the profile lacks the yaw against the wind. The
            // time is still that of the flight without it.
            solution.BallisticSolution = {aimingProfile.CreateTrajectory(origin, direction, speed, gravity),
                                          flight.TimeToTarget};
            solution.HasSolution = true;
            solution.IsInRange = result.IsInRange();
            solution.IsWithinAimLimits = IsWithinLimits(angles);
            return solution;
        }
        // Goes half the gap, as a new start changes the angles, and these move the muzzle again;
        // whole steps could swing around the solution.
        origin += way * TargetSolveOriginDamping;
    }
    // The start didn't settle in time, so HasSolution stays false even though arcs were found.
    return solution;
}

} // namespace KV
