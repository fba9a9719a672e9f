#pragma once

namespace KV
{

class ProjectileConfig;

/// Whether the projectile, or anything that it brings forth, may harm long after its shot: mines, charges, fires.
bool HasDeferredDamage(const ProjectileConfig& projectile);

} // namespace KV
