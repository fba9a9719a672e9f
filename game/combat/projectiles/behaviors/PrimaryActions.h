#pragma once

#include "engine/inject/Builder.h"
#include "game/combat/projectiles/ProjectileConfig.h"

namespace KV
{

/// A tap lets it go off where it is.
class DetonateProjectilePrimaryActionConfig : public BaseProjectilePrimaryActionConfig
{
public:
    DetonateProjectilePrimaryActionConfig() { BotTrigger = BotPrimaryActionTrigger::AboveTarget; }

    BOOST_DESCRIBE_CLASS(DetonateProjectilePrimaryActionConfig, (BaseProjectilePrimaryActionConfig), (), (), ())
};

/// A tap lets it look for somebody to home in on.
class ActivateHomingProjectilePrimaryActionConfig : public BaseProjectilePrimaryActionConfig
{
public:
    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(ActivateHomingProjectilePrimaryActionConfig, (BaseProjectilePrimaryActionConfig), (), (), ())
};

/// A tap makes it faster, once.
class TurboProjectilePrimaryActionConfig : public BaseProjectilePrimaryActionConfig
{
public:
    TurboProjectilePrimaryActionConfig() { BotTrigger = BotPrimaryActionTrigger::Never; }

    float SpeedMultiplier = 2;

    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(TurboProjectilePrimaryActionConfig, (BaseProjectilePrimaryActionConfig), (SpeedMultiplier), (),
                         ())
};

/// Those above.
void InstallPrimaryActions(Builder& level);

} // namespace KV
