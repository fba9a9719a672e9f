#pragma once

#include "game/rehearsal/proving/ProvingGround.h"

namespace KV
{

/// Measures how the first tank drives, on many lanes side by side, and gives a line for each. Steps the application for
/// a quarter of a minute of game time.
///
///     Flat              2.66 m/s after half a second, 0.78 m to a stop
///     Slope of 45°      moves 0.1 mm in 10 s, climbs at 2.86 m/s
std::string MeasureDriving(ProvingGround& ground);

} // namespace KV
