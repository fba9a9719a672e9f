#pragma once

#include "engine/data/TypeOf.h"
#include "game/combat/projectiles/ProjectileConfig.h"

namespace KV
{

// What a projectile does when it touches something, but for going off at once. Times are seconds.

/// It bounces and rolls, and goes off some time later.
class TimedPhysicsContactBehaviorConfig : public BaseProjectileContactBehaviorConfig
{
public:
    float FuseDuration = 3;       // of free motion
    float DetonationDuration = 0; // from then on nothing can stop it

    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(TimedPhysicsContactBehaviorConfig, (BaseProjectileContactBehaviorConfig),
                         (FuseDuration, DetonationDuration), (), ())
};

/// The same, but its first touch shortens the time.
class DualFusePhysicsContactBehaviorConfig : public BaseProjectileContactBehaviorConfig
{
public:
    float SelfDestructDelay = 2; // of free motion
    float ContactDetonationDelay = 0.2f;

    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(DualFusePhysicsContactBehaviorConfig, (BaseProjectileContactBehaviorConfig),
                         (SelfDestructDelay, ContactDetonationDelay), (), ())
};

/// Once it has found somebody to home in on, it slides along what stands in its way.
class HomingObstacleContactBehaviorConfig : public BaseProjectileContactBehaviorConfig
{
public:
    float ObstacleDetonationDelay = 2; // since the first obstacle

    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(HomingObstacleContactBehaviorConfig, (BaseProjectileContactBehaviorConfig),
                         (ObstacleDetonationDelay), (), ())
};

/// It bounces once.
class RicochetProjectileContactConfig : public BaseProjectileContactBehaviorConfig
{
public:
    bool ExplodeOnVehicleHit = false;
    float SpeedRetention = 0.8f; // the share that is left

    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(RicochetProjectileContactConfig, (BaseProjectileContactBehaviorConfig),
                         (ExplodeOnVehicleHit, SpeedRetention), (), ())
};

} // namespace KV
