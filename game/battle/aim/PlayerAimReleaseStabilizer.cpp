/*
 * Keeps recent aim samples in a ring and, at release, offers the aim from before the window if the
 * finger travelled only a little within it.
 */
#include "game/battle/aim/PlayerAimReleaseStabilizer.h"

namespace KV
{

void PlayerAimReleaseStabilizer::DropOldest()
{
    start = (start + 1) % Capacity;
    count--;
}

void PlayerAimReleaseStabilizer::Record(double time, const VehicleAimSnapshot& snapshot, float rawTravel)
{
    const double window = std::max(shootingConfig.AimReleaseStabilization.Window, 0.f);
    // Leaves one sample at or before the window's start to return to: with a window of 0.1 and
    // samples at 0, 0.05 and 0.12, recording at 0.16 drops only the first.
    while (count >= 2 && time - At(1).Time >= window)
        DropOldest();
    if (count == Capacity) DropOldest();
    samples[(start + count++) % Capacity] = {time, snapshot, rawTravel};
}

std::optional<VehicleAimSnapshot> PlayerAimReleaseStabilizer::GetReleaseSnapshot(double time) const
{
    const PlayerAimReleaseStabilizationConfig& settings = shootingConfig.AimReleaseStabilization;
    if (!settings.Enabled || count == 0) return {};
    const double begin = time - std::max(settings.Window, 0.f);
    int held = count - 1;
    float travel = 0;
    // The sample where this stops gives the aim; its own travel led up to it and isn't counted.
    for (; held > 0 && At(held).Time > begin; held--)
        travel += At(held).RawTravel;
    const bool isJitter = travel > 0 && travel <= settings.MaxTravel;
    return isJitter ? std::optional(At(held).Snapshot) : std::nullopt;
}

} // namespace KV
