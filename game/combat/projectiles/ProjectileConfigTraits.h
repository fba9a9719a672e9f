#pragma once

namespace KV
{

class ProjectileConfig;

class ProjectileConfigTraits
{
public:
    /// Whether the projectile, or anything that it may bring forth, still harms after its shot is over: as a mine, a
    /// charge or a fire.
    static bool HasDeferredDamage(const ProjectileConfig& config);
};

} // namespace KV
