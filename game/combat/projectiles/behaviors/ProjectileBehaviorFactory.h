#pragma once

#include "game/combat/projectiles/ServicesByConfigType.h"
#include "game/combat/projectiles/behaviors/IProjectileContactBehavior.h"
#include "game/combat/projectiles/behaviors/IProjectilePrimaryActionHandler.h"

namespace KV
{

/// Makes what a projectile does on contact and at a tap, as its configuration says.
class ProjectileBehaviorFactory : public Living
{
public:
    ProjectileBehaviorFactory(const All<IProjectileContactBehaviorFactory>& contactBehaviors,
                              const All<IProjectilePrimaryActionHandlerFactory>& primaryActions)
        : contactBehaviors(contactBehaviors), primaryActions(primaryActions)
    {}

    /// Without a configuration the projectile goes off at the first contact.
    std::shared_ptr<IProjectileContactBehavior> CreateContactBehavior(const BaseProjectileContactBehaviorConfig* config,
                                                                      const ProjectileBehaviorContext& context) const;

    /// None without a configuration.
    std::shared_ptr<IProjectilePrimaryActionHandler>
    CreatePrimaryActionHandler(const BaseProjectilePrimaryActionConfig* config,
                               const ProjectileBehaviorContext& context) const;

private:
    ServicesByConfigType<IProjectileContactBehaviorFactory> contactBehaviors;
    ServicesByConfigType<IProjectilePrimaryActionHandlerFactory> primaryActions;
};

} // namespace KV
