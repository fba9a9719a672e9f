#pragma once

#include "game/levels/bots/BotDifficultyConfig.h"

namespace KV
{

/// What money buys. Players who have paid look for duels in a league of others who never did, with the same level and
/// as many trophies, and `player` fights for both sides. Prints how often those win who have paid, and how much
/// stronger they are.
void PlayPaidDuels(const std::shared_ptr<BotDifficultyConfig>& player, int count);

} // namespace KV
