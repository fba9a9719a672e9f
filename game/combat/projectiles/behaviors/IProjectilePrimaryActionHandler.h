#pragma once

#include "game/combat/projectiles/IProjectileRuntime.h"

#include <typeindex>

namespace KV
{

class BaseProjectilePrimaryActionConfig;

/// What a tap does to one projectile on its computed way.
class IProjectilePrimaryActionHandler
{
public:
    virtual ~IProjectilePrimaryActionHandler() = default;
    virtual void Execute() = 0;
};

/// Makes the handlers of one class of configuration. Registered in the level.
class IProjectilePrimaryActionHandlerFactory
{
public:
    virtual ~IProjectilePrimaryActionHandlerFactory() = default;
    virtual std::type_index ConfigType() const = 0;
    virtual std::shared_ptr<IProjectilePrimaryActionHandler> Create(const BaseProjectilePrimaryActionConfig& config,
                                                                    const ProjectileBehaviorContext& context) const = 0;
};

} // namespace KV
