/*
 * Checks the progression settings in order and reports the first rule that they break.
 */
#include "game/meta/progress/PlayerProgressionConfig.h"

#include <algorithm>

namespace KV
{

std::string PlayerProgressionSettings::GetFault() const
{
    if (MaxLevel <= 0 || ExperiencePerLevel <= 0) return "Invalid player progression settings.";
    // Players start at level 1 and never gain it, so the first reward has to be for level 2 or
    // higher.
    int previous = 1;
    for (const PlayerLevelReward& reward : LevelRewards)
    {
        if (reward.Level <= previous || reward.Level > MaxLevel)
            return "Level rewards require unique ascending levels within the progression.";
        previous = reward.Level;
        // The count includes the resource itself, so more than 1 means that the item is listed
        // twice.
        for (const ItemValue& resource : reward.Resources)
            if (!resource.IsPositive() || std::ranges::count(reward.Resources, resource.Item, &ItemValue::Item) > 1)
                return "Level rewards require unique valid resources with positive amounts.";
    }
    return "";
}

} // namespace KV
