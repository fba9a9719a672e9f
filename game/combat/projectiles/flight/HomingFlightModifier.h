#pragma once

#include "game/combat/projectiles/flight/FlightModifierConfigs.h"
#include "game/combat/projectiles/flight/IProjectileFlightModifier.h"

namespace KV
{

/// Guides one projectile to where the nearest enemy was when it was switched on, and lets it go off after a while.
class HomingFlightModifier : public IProjectileFlightModifier
{
public:
    explicit HomingFlightModifier(const HomingFlightModifierConfig& config) : config(config) {}

    /// Looks for a target. Only the first time counts.
    void Activate();

    bool IsActivated() const { return isActivated; }

    void Initialize(const ProjectileBehaviorContext& context) override;
    void Observe(Vec3 velocity, const ProjectileMotionStep& step) override;

    bool IsSteering() const override { return targetPoint && !hasDetonated; }

    int Priority() const override { return 10; }

    float MaxTurnRate() const override { return config.MaxTurnRate; }

    Vec3 UpdateVelocity(Vec3 velocity, const ProjectileMotionStep& step, float availableTurn) override;
    Vec3 GetPathOffset(Vec3 velocity, const ProjectileMotionStep& step) override;

private:
    const HomingFlightModifierConfig& config;
    IProjectileRuntime* runtime = nullptr;
    std::optional<Vec3> targetPoint;
    Quaternion noiseRotation; // level, along the flight
    Vec3 noiseOffsets;
    float activeTime = 0;
    bool isActivated = false, hasDetonated = false;
};

} // namespace KV
