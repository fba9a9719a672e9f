#pragma once

#include "game/common/UsingEngine.h"

#include <algorithm>

namespace KV
{

/// The wind that one shot meets, in the shooter's frame. None by default.
class WindShotSnapshot
{
public:
    static constexpr float MinimumReferenceDeflectionDistance = 0.0001f;

    constexpr WindShotSnapshot() = default;

    constexpr WindShotSnapshot(bool isActive, float localYawDeflectionDegrees, float referenceDeflectionDistance)
        : isActive(isActive), localYawDeflectionDegrees(localYawDeflectionDegrees),
          referenceDeflectionDistance(std::max(referenceDeflectionDistance, MinimumReferenceDeflectionDistance))
    {}

    constexpr bool IsActive() const { return isActive; }

    /// At the reference distance; positive to the shooter's right.
    constexpr float LocalYawDeflectionDegrees() const { return localYawDeflectionDegrees; }

    constexpr float ReferenceDeflectionDistance() const { return referenceDeflectionDistance; }

    bool operator==(const WindShotSnapshot&) const = default;

private:
    bool isActive = false;
    float localYawDeflectionDegrees = 0;
    float referenceDeflectionDistance = MinimumReferenceDeflectionDistance;
};

} // namespace KV
