#pragma once

#include "game/levels/bots/BotDifficultyConfig.h"

#include <span>

namespace KV
{

struct WeightedBotDifficultyConfig
{
    std::shared_ptr<BotDifficultyConfig> Config;
    float Weight = 1;
};
BOOST_DESCRIBE_STRUCT(WeightedBotDifficultyConfig, (), (Config, Weight))

/// Opponents that are equally good.
struct BotDifficultyTier
{
    std::vector<WeightedBotDifficultyConfig> Difficulties;
};
BOOST_DESCRIBE_STRUCT(BotDifficultyTier, (), (Difficulties))

/// A number from 0 to 1 that follows the player's wins and losses, until he wins about as often as is wished.
namespace AdaptiveDifficulty
{

/// After one battle.
float Advance(float current, bool won, float targetWinRate, float stepDown);

struct Choice
{
    std::shared_ptr<BotDifficultyConfig> Config; // may be empty
    int Tier = -1;
};

/// From the two tiers between which the difficulty lies; the easiest comes first.
Choice Pick(std::span<const BotDifficultyTier> tiers, float difficulty);

} // namespace AdaptiveDifficulty

/// Whether something can be chosen from it.
bool IsValid(const std::vector<WeightedBotDifficultyConfig>& difficulties);

} // namespace KV
