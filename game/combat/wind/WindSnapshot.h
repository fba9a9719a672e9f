#pragma once

#include "engine/core/Math.h"
#include "game/common/UsingEngine.h"

#include <cmath>

namespace KV
{

/// The wind of a level, as everybody sees it. Strengths are the degrees by which one must aim against it to hit at the
/// reference distance. None by default.
class WindSnapshot
{
public:
    WindSnapshot() = default;

    WindSnapshot(bool isFeatureActive, bool isWindyLevel, float signedYawDeflectionDegrees,
                 float maximumYawDeflectionDegrees, float referenceDeflectionDistance, Vec3 worldDirection)
        : IsFeatureActive(isFeatureActive), IsWindyLevel(isWindyLevel),
          SignedYawDeflectionDegrees(signedYawDeflectionDegrees),
          MagnitudeDegrees(std::abs(signedYawDeflectionDegrees)),
          MaximumYawDeflectionDegrees(maximumYawDeflectionDegrees),
          ReferenceDeflectionDistance(referenceDeflectionDistance), WorldDirection(worldDirection)
    {}

    bool IsFeatureActive = false;
    bool IsWindyLevel = false;
    float SignedYawDeflectionDegrees = 0; // positive to the player's right
    float MagnitudeDegrees = 0;
    float MaximumYawDeflectionDegrees = 0;
    float ReferenceDeflectionDistance = 0;
    Vec3 WorldDirection; // in which it blows; zero when it is calm

    /// Of the strongest that the level can have, from 0 to 1.
    float NormalizedMagnitude() const
    {
        return MaximumYawDeflectionDegrees > 0 ? Clamp01(MagnitudeDegrees / MaximumYawDeflectionDegrees) : 0;
    }

    /// There is wind right now.
    bool IsBlowing() const { return IsFeatureActive && IsWindyLevel && MagnitudeDegrees > 0; }

    bool operator==(const WindSnapshot&) const = default;
};

} // namespace KV
