#pragma once

#include "game/rehearsal/proving/ProvingGround.h"

namespace KV
{

/// Measures how each of the player's vehicles drives, on many lanes side by side, and gives a line for each. Steps the
/// application for a quarter of a minute of game time a vehicle.
///
///     Scout
///     Flat              2.66 m/s after half a second, 0.78 m to a stop
///     Slope of 45°      moves 0.1 mm in 10 s, climbs at 2.86 m/s
std::string MeasureDriving();

} // namespace KV
