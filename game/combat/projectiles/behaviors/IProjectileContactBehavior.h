#pragma once

#include "game/combat/projectiles/IProjectileRuntime.h"

#include <typeindex>

namespace KV
{

class BaseProjectileContactBehaviorConfig;

/// Decides what becomes of a projectile that touches something. One for each flight, which it ends, redirects or lets
/// go on.
class IProjectileContactBehavior
{
public:
    virtual ~IProjectileContactBehavior() = default;

    /// On the computed way. The projectile stands at the contact.
    virtual void HandleAnalyticContact(const ProjectileContact& contact) = 0;

    /// In free motion.
    virtual void HandlePhysicalContact(const ProjectileContact& contact) = 0;

    /// Free motion has begun.
    virtual void OnPhysicalLaunch(const ProjectilePhysicalStart&) {}
};

/// Makes the behaviours of one class of configuration. Registered in the level.
class IProjectileContactBehaviorFactory
{
public:
    virtual ~IProjectileContactBehaviorFactory() = default;
    virtual std::type_index ConfigType() const = 0;
    virtual std::shared_ptr<IProjectileContactBehavior> Create(const BaseProjectileContactBehaviorConfig& config,
                                                               const ProjectileBehaviorContext& context) const = 0;
};

} // namespace KV
