/*
 * Picks the factory that is registered for the configuration's class and lets it make the
 * behaviour or handler for one flight.
 */
#include "game/combat/projectiles/behaviors/ProjectileBehaviorFactory.h"

#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/behaviors/ImmediateProjectileContactBehavior.h"

namespace KV
{

std::shared_ptr<IProjectileContactBehavior>
ProjectileBehaviorFactory::CreateContactBehavior(const BaseProjectileContactBehaviorConfig* config,
                                                 const ProjectileBehaviorContext& context) const
{
    // The default needs no registered factory, just the runtime.
    if (!config) return std::make_shared<ImmediateProjectileContactBehavior>(context.Runtime);
    return contactBehaviors.Get(*config).Create(*config, context);
}

std::shared_ptr<IProjectilePrimaryActionHandler>
ProjectileBehaviorFactory::CreatePrimaryActionHandler(const BaseProjectilePrimaryActionConfig* config,
                                                      const ProjectileBehaviorContext& context) const
{
    // A null handler means that a tap has nothing to do, so callers have to test for it.
    return config ? primaryActions.Get(*config).Create(*config, context) : nullptr;
}

} // namespace KV
