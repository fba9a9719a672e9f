/*
 * Steers a projectile to a point fixed at activation and sets it off when its time is up.
 * Initialize must come first, as Activate and Observe use the runtime. Observe activates it if so
 * configured and runs the clock that both the detonation and the noise follow.
 */
#include "game/combat/projectiles/flight/HomingFlightModifier.h"

#include "game/combat/projectiles/ProjectileTargets.h"
#include "game/combat/projectiles/flight/ProjectileNoise.h"

namespace KV
{

std::unique_ptr<IProjectileFlightModifier> HomingFlightModifierConfig::CreateModifier() const
{
    return std::make_unique<HomingFlightModifier>(*this);
}

void HomingFlightModifier::Initialize(const ProjectileBehaviorContext& context)
{
    runtime = &context.Runtime;
    noiseOffsets = ProjectileNoise::CreateTimeOffsets();
}

void HomingFlightModifier::Activate()
{
    if (std::exchange(isActivated, true)) return;
    const Vec3 level = ProjectOnPlane(runtime->Velocity(), Axis::Up);
    // A vertical flight has no level heading, so the noise then keeps its default orientation.
    if (SquaredLength(level) > 1e-4f) noiseRotation = LookRotation(level);

    float nearest = std::numeric_limits<float>::infinity();
    for (const Ref<GameEntityScope>& target : *runtime->Activation().Targets)
    {
        const std::optional<Vec3> aimPoint = FindAimPoint(runtime->Activation(), target);
        // Targets without an aim point are passed over, and of two equally near the first stays.
        if (!aimPoint || Distance(*aimPoint, runtime->Position()) >= nearest) continue;
        nearest = Distance(*aimPoint, runtime->Position());
        targetPoint = aimPoint;
    }
    runtime->NotifyHomingStarted();
}

void HomingFlightModifier::Observe(Vec3, const ProjectileMotionStep& step)
{
    if (config.ActivateOnLaunch) Activate();
    if (!isActivated || hasDetonated) return;
    activeTime += step.DeltaTime;
    if (activeTime < config.DetonationDelay) return;
    // Set before the trigger, so it is tried once and steering and noise end with it.
    hasDetonated = true;
    runtime->TryTriggerCurrentPoseTerminal();
}

Vec3 HomingFlightModifier::UpdateVelocity(Vec3 velocity, const ProjectileMotionStep& step, float availableTurn)
{
    // Needs a target point, which IsSteering reports.
    const Vec3 way = *targetPoint - step.Position;
    if (SquaredLength(way) < 1e-4f || SquaredLength(velocity) < 1e-4f) return velocity;
    // The incoming speed is dropped; GuidanceSpeed replaces it.
    return RotateTowards(NormalizeOrZero(velocity), way, availableTurn) * config.GuidanceSpeed;
}

Vec3 HomingFlightModifier::GetPathOffset(Vec3, const ProjectileMotionStep&)
{
    if (!isActivated || hasDetonated || !config.NoiseProfile) return {};
    return noiseRotation * ProjectileNoise::Sample(config.NoiseProfile->PositionNoise, activeTime, noiseOffsets);
}

} // namespace KV
