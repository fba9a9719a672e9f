#pragma once

#include "game/battle/aim/VehicleAim.h"
#include "game/combat/shots/ShootingConfig.h"

#include <array>
#include <optional>

namespace KV
{

/// Remembers the last moments of a stroke, to take back what the finger did while it lifted.
class PlayerAimReleaseStabilizer : public Living
{
public:
    explicit PlayerAimReleaseStabilizer(const ShootingConfig& shootingConfig) : shootingConfig(shootingConfig) {}

    /// `rawTravel` is the way of the finger since the last sample. Times are unscaled.
    void Record(double time, const VehicleAimSnapshot& snapshot, float rawTravel);

    /// The aim before the finger began to lift; none when it rested, or meant what it did.
    std::optional<VehicleAimSnapshot> GetReleaseSnapshot(double time) const;

    void Reset() { count = 0; }

private:
    static constexpr int Capacity = 64;

    struct Sample
    {
        double Time = 0;
        VehicleAimSnapshot Snapshot;
        float RawTravel = 0;
    };

    const Sample& At(int index) const { return samples[(start + index) % Capacity]; }

    void DropOldest();

    const ShootingConfig& shootingConfig;
    std::array<Sample, Capacity> samples;
    int start = 0, count = 0;
};

} // namespace KV
