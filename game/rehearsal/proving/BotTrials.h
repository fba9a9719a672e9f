#pragma once

#include "game/rehearsal/proving/ProvingGround.h"

namespace KV
{

/// How often opponents hurt a tank that stands still, 30 m away on level ground without wind, and how long they take
/// from the beginning of their turn. A line for each difficulty:
///
///     Recruit   first shots 15 %, from the fourth on 35 %, after 4.2 s
std::string MeasureBots(ProvingGround& ground, int shots);

} // namespace KV
