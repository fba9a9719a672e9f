#pragma once

#include "engine/core/Living.h"
#include "engine/core/Observable.h"
#include "game/common/UsingEngine.h"

#include <algorithm>

namespace KV
{

/// What a vehicle brings into the battle.
struct VehicleRuntimeStats
{
    float Fuel = 0; // seconds of throttle
};

/// Seconds that the throttle can still be pressed.
class VehicleFuel : public Living
{
public:
    explicit VehicleFuel(const VehicleRuntimeStats& stats)
        : currentFuel(std::max(0.f, stats.Fuel)), maxFuel(std::max(0.f, stats.Fuel))
    {}

    const ReadOnly<float>& CurrentFuel() const { return currentFuel; }

    const ReadOnly<float>& MaxFuel() const { return maxFuel; }

    /// Gives what was there to burn.
    float Consume(float duration);

    /// The player has changed the vehicle before the battle: the tank is full again.
    void ApplyPreBattleMaxFuel(float value);

private:
    Observable<float> currentFuel, maxFuel;
};

} // namespace KV
