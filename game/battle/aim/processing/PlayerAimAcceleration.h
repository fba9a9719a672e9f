#pragma once

#include "engine/core/Math.h"
#include "game/combat/shots/ShootingConfig.h"

namespace KV
{

/// Slow fingers aim finely, fast ones far.
class PlayerAimAcceleration : public Living
{
public:
    explicit PlayerAimAcceleration(const ShootingConfig& shootingConfig) : shootingConfig(shootingConfig) {}

    /// By how much this step counts more.
    float EvaluateMultiplier(Vec2 rawDelta, float deltaTime);

    void Reset() { lastSample.reset(); }

private:
    struct Sample
    {
        float SmoothedSpeed = 0;
        Vec2 Delta;
        float ElapsedTime = 0; // since then
    };

    const ShootingConfig& shootingConfig;
    std::optional<Sample> lastSample;
};

} // namespace KV
