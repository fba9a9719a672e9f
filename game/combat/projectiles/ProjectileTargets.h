#pragma once

#include "game/combat/projectiles/ProjectileLaunchContext.h"

namespace KV
{

/// Where to aim at somebody whom this projectile may go for; none for its owner, for the dead, and for those whom
/// nobody aims at.
std::optional<Vec3> FindAimPoint(const ProjectileActivationContext& activation, const Ref<GameEntityScope>& target);

} // namespace KV
