#pragma once

#include "game/combat/shots/QuasiBallisticAimingProfileConfig.h"

#include <limits>
#include <optional>

namespace KV
{

/// All arcs of one launch speed towards one target, seen from the side: the target's distance and height are measured
/// from the muzzle. Pitches are degrees.
class ArcSearch
{
public:
    static constexpr float MinMagnitude = 0.0001f;

    ArcSearch(const QuasiBallisticAimingProfileConfig& config, float launchSpeed, float gravity, float distance,
              float height)
        : config(config), launchSpeed(launchSpeed), gravity(gravity), distance(distance), height(height)
    {}

    /// The gravity with which the range follows the pitch evenly: sin(2 pitch) by the share of the longest range.
    static float GetEffectiveGravity(float maximumRangePitch, float pitch, float gravity);

    // Of one arc. What it doesn't have is minus infinity.
    float GetApexHeight(float pitch) const;
    float GetHeightAtDistance(float pitch) const;
    float GetTargetPlaneRange(float pitch) const;

    struct Crossing
    {
        float Range, Time;
    };

    /// Where it comes down through the target's height.
    std::optional<Crossing> GetDescendingIntersection(float pitch) const;

    struct Peak
    {
        float Pitch = 0, Value = -std::numeric_limits<float>::infinity();
    };

    /// The pitch with the highest value: a scan of all, then refined around the best.
    Peak FindMaximum(float (ArcSearch::*metric)(float) const,
                     float preferredPitch = std::numeric_limits<float>::quiet_NaN()) const;

    /// The pitches below and above that of the highest flight at which the arc meets the target.
    std::optional<float> FindLowRoot(float topPitch) const { return FindRoot(-90, topPitch, true); }

    std::optional<float> FindHighRoot(float topPitch) const { return FindRoot(topPitch, 90, false); }

private:
    std::optional<float> FindRoot(float least, float most, bool isRising) const;

    float EffectiveGravity(float pitch) const { return GetEffectiveGravity(config.MaximumRangePitch, pitch, gravity); }

    const QuasiBallisticAimingProfileConfig& config;
    float launchSpeed, gravity, distance, height;
};

} // namespace KV
