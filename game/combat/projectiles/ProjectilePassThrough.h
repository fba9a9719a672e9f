#pragma once

#include "game/combat/projectiles/IProjectileRuntime.h"

namespace KV
{

/// What one projectile pierces on its way. Its end waits for that.
class ProjectilePassThrough
{
public:
    /// False: it can't go through there.
    bool TryPass(const ProjectileContact&) { return false; }

    /// All that was pierced has answered.
    Task<> DrainAsync() { return {}; }

    /// Adds those who were pierced.
    ProjectileResolution Merge(ProjectileResolution resolution) { return resolution; }
};

} // namespace KV
