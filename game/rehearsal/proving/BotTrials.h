#pragma once

#include "game/levels/bots/BotDifficultyConfig.h"
#include "game/rehearsal/proving/ProvingGround.h"

namespace KV
{

/// An opponent on the lane Range, 30 m in front of the player's tank. Its controls are closed.
VehicleScope& AddOpponent(ProvingGround& ground, const std::shared_ptr<BotDifficultyConfig>& difficulty,
                          const std::string& projectile = "Shell");

/// How well an opponent shoots.
struct BotAim
{
    int FirstShots = 0, LaterShots = 0; // percent that hurt: later ones are the fourth to the ninth
    double Seconds = 0;                 // from the beginning of a turn to its shot
};

/// At a tank that stands still, 30 m away on level ground without wind.
BotAim MeasureBot(ProvingGround& ground, const std::shared_ptr<BotDifficultyConfig>& difficulty, int shots);

/// The same for all difficulties, a line for each:
///
///     Recruit   first shots 15 %, from the fourth on 35 %, after 4.2 s
std::string MeasureBots(ProvingGround& ground, int shots);

} // namespace KV
