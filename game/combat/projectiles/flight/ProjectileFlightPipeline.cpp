/*
 * Builds the modifiers of one projectile and joins their answers into one. Offsets are added up,
 * rotations are laid one upon the other, and steering is handed from one modifier to the next with
 * a shared limit. The first list owns the modifiers in the order they were made, and byPriority
 * points at the same objects in steering order, so neither list may change without the other.
 */
#include "game/combat/projectiles/flight/ProjectileFlightPipeline.h"

#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"

namespace KV
{

namespace
{

class WindProjectileFlightModifier : public IProjectileFlightModifier
{
public:
    explicit WindProjectileFlightModifier(const WindShotSnapshot& wind) : wind(wind) {}

    Vec3 NextOffset(const BallisticTrajectory& spine, float time, float) override
    {
        // This is the whole offset at that moment of the arc, not what one step adds, so the
        // step's length isn't needed.
        return WindTrajectoryEvaluator::GetOffset(spine, time, wind);
    }

private:
    const WindShotSnapshot wind;
};

std::vector<std::unique_ptr<IProjectileFlightModifier>> MakeModifiers(const ProjectileConfig& config,
                                                                      const WindShotSnapshot& wind)
{
    std::vector<std::unique_ptr<IProjectileFlightModifier>> modifiers;
    // In still air there is no wind modifier at all. Empty entries in the config are skipped
    // below, so the other methods needn't check for null.
    if (wind.IsActive()) modifiers.push_back(std::make_unique<WindProjectileFlightModifier>(wind));
    for (const auto& modifier : config.FlightModifiers)
        if (modifier) modifiers.push_back(modifier->CreateModifier());
    return modifiers;
}

} // namespace

ProjectileFlightPipeline::ProjectileFlightPipeline(const ProjectileConfig& config, const WindShotSnapshot& wind)
    : ProjectileFlightPipeline(MakeModifiers(config, wind))
{}

ProjectileFlightPipeline::ProjectileFlightPipeline(std::vector<std::unique_ptr<IProjectileFlightModifier>> given)
    : modifiers(std::move(given))
{
    for (const auto& modifier : modifiers)
        byPriority.push_back(modifier.get());
    // Equal priorities keep the order in which they were made: 0, 5, 0 becomes 0, 0, 5. Priorities
    // are read only here, so a later change has no effect.
    std::ranges::stable_sort(byPriority, {}, &IProjectileFlightModifier::Priority);
}

void ProjectileFlightPipeline::Initialize(const ProjectileBehaviorContext& context)
{
    for (const auto& modifier : modifiers)
        modifier->Initialize(context);
}

void ProjectileFlightPipeline::Observe(Vec3 velocity, const ProjectileMotionStep& step)
{
    for (const auto& modifier : modifiers)
        modifier->Observe(velocity, step);
}

Vec3 ProjectileFlightPipeline::NextOffset(const BallisticTrajectory& spine, float time, float deltaTime)
{
    Vec3 sum;
    for (const auto& modifier : modifiers)
        sum += modifier->NextOffset(spine, time, deltaTime);
    return sum;
}

bool ProjectileFlightPipeline::IsSteering() const
{
    return std::ranges::any_of(modifiers, [](const auto& modifier) { return modifier->IsSteering(); });
}

Vec3 ProjectileFlightPipeline::UpdateVelocity(Vec3 velocity, const ProjectileMotionStep& step)
{
    // The slowest who steers sets the limit for all. At 180 and 90 degrees per second and a step
    // of 0.02 seconds that is 1.8 degrees. If the first turns by 1.5, the next has 0.3 left.
    float availableTurn = std::numeric_limits<float>::infinity();
    for (const IProjectileFlightModifier* modifier : byPriority)
        if (modifier->IsSteering()) availableTurn = std::min(availableTurn, modifier->MaxTurnRate() * step.DeltaTime);

    for (IProjectileFlightModifier* modifier : byPriority)
    {
        if (!modifier->IsSteering()) continue;
        const Vec3 steered = modifier->UpdateVelocity(velocity, step, availableTurn);
        // Never below zero, even when a modifier turned further than it was allowed to.
        availableTurn = std::max(0.f, availableTurn - Angle(velocity, steered));
        velocity = steered;
    }
    return velocity;
}

Vec3 ProjectileFlightPipeline::GetPathOffset(Vec3 velocity, const ProjectileMotionStep& step)
{
    Vec3 sum;
    for (const auto& modifier : modifiers)
        sum += modifier->GetPathOffset(velocity, step);
    return sum;
}

ProjectileFlightPipeline::RotationState ProjectileFlightPipeline::GetRotation(Quaternion flightRotation,
                                                                              float flightTime) const
{
    RotationState state{.Rotation = flightRotation};
    for (const auto& modifier : modifiers)
    {
        const ProjectileRotationModification turn = modifier->GetRotation(flightTime);
        // The local spin is brought into the world by the rotation gathered so far, so this has to
        // come before the next line changes it.
        state.AngularVelocity += state.Rotation * turn.LocalAngularVelocity;
        state.Rotation = state.Rotation * turn.LocalRotation;
    }
    return state;
}

void ProjectileFlightPipeline::ApplyAimDelta(Vec2 delta)
{
    for (const auto& modifier : modifiers)
        modifier->ApplyAimDelta(delta);
}

} // namespace KV
