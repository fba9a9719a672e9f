#pragma once

#include "game/combat/projectiles/flight/IProjectileFlightModifier.h"

namespace KV
{

class ProjectileConfig;

/// All that bends, steers and turns one projectile: the wind first, then what its kind brings.
class ProjectileFlightPipeline
{
public:
    struct RotationState
    {
        Quaternion Rotation;
        Vec3 AngularVelocity; // radians per second, in the world
    };

    ProjectileFlightPipeline(const ProjectileConfig& config, const WindShotSnapshot& wind);
    explicit ProjectileFlightPipeline(std::vector<std::unique_ptr<IProjectileFlightModifier>> modifiers);

    void Initialize(const ProjectileBehaviorContext& context);
    void Observe(Vec3 velocity, const ProjectileMotionStep& step);
    Vec3 NextOffset(const BallisticTrajectory& spine, float time, float deltaTime);
    bool IsSteering() const;
    Vec3 UpdateVelocity(Vec3 velocity, const ProjectileMotionStep& step);
    Vec3 GetPathOffset(Vec3 velocity, const ProjectileMotionStep& step);
    RotationState GetRotation(Quaternion flightRotation, float flightTime) const;
    void ApplyAimDelta(Vec2 delta);

    /// The first modifier of that class, or null.
    template <class T>
    T* Find() const
    {
        for (const auto& modifier : modifiers)
            if (T* found = dynamic_cast<T*>(modifier.get())) return found;
        return nullptr;
    }

private:
    std::vector<std::unique_ptr<IProjectileFlightModifier>> modifiers;
    std::vector<IProjectileFlightModifier*> byPriority;
};

} // namespace KV
