#pragma once

#include "engine/render/camera/NoiseProfile.h"
#include "game/combat/projectiles/ProjectileConfig.h"

namespace KV
{

// What bends, steers or turns a projectile on its way. Angles are degrees, lengths metres, times seconds.

/// It looks for the nearest enemy once, and then turns towards where he was.
class HomingFlightModifierConfig : public BaseProjectileFlightModifierConfig
{
public:
    bool ActivateOnLaunch = true; // off: with the tap that switches it on
    float MaxTurnRate = 40;       // a second
    float GuidanceSpeed = 15;
    float DetonationDelay = 8; // since it was switched on

    /// Shakes it without changing its way.
    std::shared_ptr<Engine::NoiseProfile> NoiseProfile;

    std::unique_ptr<IProjectileFlightModifier> CreateModifier() const override;
    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(HomingFlightModifierConfig, (BaseProjectileFlightModifierConfig),
                         (ActivateOnLaunch, MaxTurnRate, GuidanceSpeed, DetonationDelay, NoiseProfile), (), ())
};

/// The shooter's finger steers it.
class ManualSteeringFlightModifierConfig : public BaseProjectileFlightModifierConfig
{
public:
    float Sensitivity = 60;  // degrees for a stroke of one unit
    float MaxTurnRate = 180; // a second

    std::unique_ptr<IProjectileFlightModifier> CreateModifier() const override;
    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(ManualSteeringFlightModifierConfig, (BaseProjectileFlightModifierConfig),
                         (Sensitivity, MaxTurnRate), (), ())
};

/// It spins, which is only to be seen.
class SpinFlightModifierConfig : public BaseProjectileFlightModifierConfig
{
public:
    Vec3 LocalAxis = Axis::Forward;
    float AxisSpread = 0; // each one's axis differs by up to so much
    float AngularSpeed = 360;
    float AngularSpeedSpread = 0; // a share of the speed, by which each one's differs
    float AngularDeceleration = 0;

    std::unique_ptr<IProjectileFlightModifier> CreateModifier() const override;
    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(SpinFlightModifierConfig, (BaseProjectileFlightModifierConfig),
                         (LocalAxis, AxisSpread, AngularSpeed, AngularSpeedSpread, AngularDeceleration), (), ())
};

/// It circles around its arc. Times are those of the arc.
class SpiralFlightModifierConfig : public BaseProjectileFlightModifierConfig
{
public:
    float Radius = 0.5f;
    float RevolutionsPerSecond = 1;
    float RadiusRampTime = 0.5f; // until the circle has its full size

    std::unique_ptr<IProjectileFlightModifier> CreateModifier() const override;
    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(SpiralFlightModifierConfig, (BaseProjectileFlightModifierConfig),
                         (Radius, RevolutionsPerSecond, RadiusRampTime), (), ())
};

} // namespace KV
