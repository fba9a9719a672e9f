/*
 * Sets the ranges of the revive settings and works out when the cooldown ends.
 */
#include "game/battle/revive/ReviveDataManager.h"

namespace KV
{

void ReviveConfig::Mark(Marks<ReviveConfig>& marks)
{
    marks[&ReviveConfig::RestoredHealthPercent].Range(0, 100);
    marks[&ReviveConfig::OpponentHealthPercentThreshold].Range(0, 100);
    marks[&ReviveConfig::CountdownSeconds].AtLeast(0);
    marks[&ReviveConfig::CooldownGames].AtLeast(0);
    marks[&ReviveConfig::HardCurrencyCost].AtLeast(1);
}

bool ReviveDataManager::CanUse() const
{
    // Without an earlier revive it passes. With a cooldown of 2, counts 0 to 2 refuse and 3
    // allows.
    return !gamesSinceRevive || *gamesSinceRevive > std::max(0, config.CooldownGames);
}

void ReviveDataManager::MarkGameStarted()
{
    // Stops at the greatest int instead of overflowing.
    if (gamesSinceRevive && *gamesSinceRevive < std::numeric_limits<int>::max()) ++*gamesSinceRevive;
}

} // namespace KV
