#pragma once

#include "game/levels/bots/BotDifficultyConfig.h"

namespace KV
{

enum class DuelTank
{
    Strongest,
    Newest,
    Plain // the first one, of somebody who never buys anything
};
BOOST_DESCRIBE_ENUM(DuelTank, Strongest, Newest, Plain)

/// Lets a player who plays like `bot` rise through all levels of the game, with a duel on each step, and prints how
/// often he wins against the opponents that the game finds for him.
int PlayDuels(const std::shared_ptr<BotDifficultyConfig>& bot, int count, DuelTank tank);

} // namespace KV
