#pragma once

#include "game/levels/bots/BotDifficultyConfig.h"

namespace KV
{

/// Lets a player who plays like `bot` rise through all levels of the game, with a duel on each step, and prints how
/// often he wins against the opponents that the game finds for him. `tank` is the one that he drives: "newest", "plain"
/// for the first one by somebody who never buys anything, or else the strongest.
int PlayDuels(const std::shared_ptr<BotDifficultyConfig>& bot, int count, const std::string& tank);

} // namespace KV
