/*
 * Reads the position of a target's aim point afresh at each call, and gives nothing when the
 * entity has no EntityTarget or that has no aim point.
 */
#include "game/combat/projectiles/ProjectileTargets.h"

#include "game/combat/entities/EntityTarget.h"
#include "game/combat/entities/GameEntityScope.h"

namespace KV
{

std::optional<Vec3> FindAimPoint(const ProjectileActivationContext& activation, const Ref<GameEntityScope>& target)
{
    if (target == activation.Owner || !IsAlive(target)) return {};
    const EntityTarget* aimedAt = TryResolve<EntityTarget>(target);
    if (!aimedAt || !aimedAt->AimPoint()) return {};
    return aimedAt->AimPoint()->Position();
}

} // namespace KV
