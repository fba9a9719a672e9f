/*
 * Finds where on one step's straight way the fuse goes off. For each target it takes the point of
 * the way closest to the aim point and, among those within the radius, keeps the one reached
 * first.
 */
#include "game/combat/projectiles/flight/ProjectileProximitySensor.h"

#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/ProjectileTargets.h"

namespace KV
{

std::optional<Vec3> ProjectileProximitySensor::Find(const ProjectileActivationContext& activation, float elapsedTime,
                                                    Vec3 from, Vec3 to)
{
    const std::optional<ProjectileProximityFuseConfig>& fuse = activation.ProjectileConfig->ProximityFuse;
    if (!fuse || !fuse->Enabled || elapsedTime < fuse->ArmingDelay) return {};

    const Vec3 way = to - from;
    const float squaredLength = SquaredLength(way);
    float earliest = std::numeric_limits<float>::infinity();
    std::optional<Vec3> place;
    for (const Ref<GameEntityScope>& target : *activation.Targets)
    {
        const std::optional<Vec3> aimPoint = FindAimPoint(activation, target);
        if (!aimPoint) continue;
        // The share of the way at that point, kept between its ends: on a way from 0 to 10, a
        // target beside 4 gives 0.4. A way of almost no length counts as its start.
        const float share = squaredLength > 1e-6f ? Clamp01(Dot(way, *aimPoint - from) / squaredLength) : 0;
        const Vec3 nearest = from + way * share;
        // At equal shares the earlier target in the list stays.
        if (share >= earliest || SquaredLength(*aimPoint - nearest) > fuse->Radius * fuse->Radius) continue;
        earliest = share;
        place = nearest;
    }
    return place;
}

} // namespace KV
