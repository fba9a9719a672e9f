#pragma once

#include "game/rehearsal/BotBattle.h"

namespace KV
{

/// Lets all "vehicles" or "projectiles" fight each other in the hands of one kind of bot, and prints how often each
/// wins. Both sides are equally far in their progress, and what isn't compared is the same on both. Vehicles have the
/// same combat power, too. `count` battles of each.
int PlayTournament(const std::string& kind, const std::shared_ptr<BotDifficultyConfig>& bot, int count,
                   std::uint64_t seed);

} // namespace KV
