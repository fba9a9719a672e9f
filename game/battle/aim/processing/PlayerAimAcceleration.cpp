/*
 * Measures how fast the finger drags, smooths that speed over time and maps it through an S-curve
 * onto the configured multiplier range. Time without movement is stored in the sample and counted
 * into the next step's duration.
 */
#include "game/battle/aim/processing/PlayerAimAcceleration.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr float DeltaTimeEpsilon = 0.0001f;
constexpr float SampleGapResetDuration = 0.05f;

} // namespace

float PlayerAimAcceleration::EvaluateMultiplier(Vec2 rawDelta, float deltaTime)
{
    float duration = std::max(deltaTime, DeltaTimeEpsilon);
    if (rawDelta == Vec2())
    {
        // Frames without movement add up; from 0.05 s on the sample is dropped, so the next step
        // starts from speed 0.
        if (lastSample && (lastSample->ElapsedTime += duration) >= SampleGapResetDuration) Reset();
        return 1;
    }
    float speed = 0; // who turns back starts from rest
    if (lastSample)
    {
        duration += lastSample->ElapsedTime;
        if (Dot(rawDelta, lastSample->Delta) >= 0) speed = lastSample->SmoothedSpeed;
    }
    const float smoothing = shootingConfig.AimSpeedSmoothingDuration;
    speed = Lerp(speed, Length(rawDelta) / duration, smoothing > 0 ? 1 - std::exp(-duration / smoothing) : 1);
    lastSample = {speed, rawDelta, 0};

    const float share = shootingConfig.AimAccelerationSpeedRange.InverseLerp(speed);
    const RangeValue& multipliers = shootingConfig.AimSensitivityMultiplierRange;
    return Lerp(multipliers.Min(), multipliers.Max(), share * share * (3 - 2 * share));
}

} // namespace KV
