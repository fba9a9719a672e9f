#pragma once

#include "game/combat/projectiles/ProjectileLaunchContext.h"

namespace KV
{

/// The fuse that lets a projectile go off near a target.
class ProjectileProximitySensor
{
public:
    /// Where on this way it goes off: at the first place from which some living target is nearer than from all around.
    /// None when all stay out of reach.
    static std::optional<Vec3> Find(const ProjectileActivationContext& activation, float elapsedTime, Vec3 from,
                                    Vec3 to);
};

} // namespace KV
