/*
 * Looks up the row of battle pay for a player's level and checks whole tables. The lookup relies
 * on what the check demands: at least one row, the first at level 1, and levels that rise.
 */
#include "game/meta/rewards/BattleRewardsConfig.h"

#include <algorithm>

namespace KV
{

namespace
{

// Each resource must be a currency, not negative, and listed once. An empty list passes.
bool AreValid(std::span<const ItemValue> resources)
{
    return std::ranges::all_of(resources, [&](const ItemValue& resource) {
        return IsCurrency(resource.Item) && resource.Value >= 0 &&
               std::ranges::count(resources, resource.Item, &ItemValue::Item) == 1;
    });
}

} // namespace

const BattleRewardLevel& BattleRewardLevels::Find(std::span<const BattleRewardLevel> levels, int playerLevel)
{
    // Finds the first row above the level and steps back one. With rows 1, 5 and 10, level 7 finds
    // row 10 and gets row 5, and level 12 gets row 10.
    const auto above = std::ranges::upper_bound(levels, playerLevel, {}, &BattleRewardLevel::PlayerLevel);
    return above == levels.begin() ? levels.front() : *(above - 1);
}

std::string BattleRewardLevels::GetFault(std::span<const BattleRewardLevel> levels)
{
    if (levels.empty() || levels.front().PlayerLevel != 1) return "Battle reward rows must start at player level one.";
    int previous = 0;
    for (const BattleRewardLevel& level : levels)
    {
        if (level.PlayerLevel <= previous) return "Battle reward rows must have ascending player levels.";
        if (!AreValid(level.Resources) || !AreValid(level.LossResources))
            return "Invalid or repeated battle reward resource.";
        previous = level.PlayerLevel;
    }
    return {};
}

std::string BattleRewardsSettings::GetFault() const
{
    if (ExperienceForWin < 0 || ExperienceForLoss < 0) return "Battle rewards require nonnegative experience.";
    return BattleRewardLevels::GetFault(Levels);
}

} // namespace KV
