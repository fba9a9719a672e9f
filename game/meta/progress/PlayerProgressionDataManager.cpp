/*
 * Keeps the player's level, the experience gathered within it and the one level-up that waits to
 * be paid. LevelAfter turns experience into levels, and Reach then adds their rewards to the
 * pending level-up, stores the new state and notifies. Load converts nothing; Reconcile does that
 * for the settings of the moment.
 */
#include "game/meta/progress/PlayerProgressionDataManager.h"

#include "engine/core/Errors.h"
#include "engine/core/Math.h"

#include <algorithm>
#include <limits>

namespace KV
{

/// Whatever a file says, the next battles can add to it.
constexpr std::int64_t MostLoaded = std::numeric_limits<std::int64_t>::max() / 2;

void PlayerProgressionDataManager::ClearPendingLevelUp()
{
    pendingLevelUp.reset();
    Notify();
}

void PlayerProgressionDataManager::AddExperience(std::int64_t amount)
{
    if (amount < 0) throw ArgumentOutOfRangeError("amount", std::to_string(amount));
    if (amount == 0) return;
    // Summed up in a local, so an overflow throws before a field has changed.
    std::int64_t gathered = CheckedAdd(experience, amount);
    const int next = LevelAfter(gathered);
    Reach(next, gathered);
}

void PlayerProgressionDataManager::SetLevel(int next)
{
    next = std::clamp(next, 1, settings.Player().MaxLevel);
    // The new level starts without experience. Going down leaves a pending level-up as it is.
    if (next != level) Reach(next, 0);
}

void PlayerProgressionDataManager::SetExperience(std::int64_t next)
{
    next = std::max<std::int64_t>(next, 0);
    // An increase may gain levels; a decrease below only lowers the figure and takes no level
    // away.
    if (next > experience) return AddExperience(next - experience);
    if (next == experience) return;
    experience = next;
    Notify();
}

void PlayerProgressionDataManager::Reconcile()
{
    std::int64_t gathered = experience;
    const int next = LevelAfter(gathered);
    if (next != level) Reach(next, gathered);
}

void PlayerProgressionDataManager::Load(const SaveData& data)
{
    const PlayerProgressionSaveData& saved = data.PlayerProgression;
    // There is no upper bound: a saved level above MaxLevel stays and counts as the last one.
    level = std::max(saved.Level, 1);
    experience = std::clamp<std::int64_t>(saved.Experience, 0, MostLoaded);
    pendingLevelUp = saved.PendingLevelUp;
    if (pendingLevelUp) std::erase_if(pendingLevelUp->Resources, std::not_fn(&ItemValue::IsPositive));
    Notify();
}

void PlayerProgressionDataManager::Save(SaveData& data)
{
    data.PlayerProgression = {level, experience, pendingLevelUp};
}

int PlayerProgressionDataManager::LevelAfter(std::int64_t& gathered) const
{
    if (IsAtMaxLevel()) return level;
    const std::int64_t size = settings.Player().ExperiencePerLevel;
    // With 100 per level, level 3 of 10 and 250 gathered, 2 levels are gained and 50 remain. From
    // level 9 only 1 is left to gain, and 150 remain. The division needs a positive level size,
    // which GetFault of the settings demands.
    const std::int64_t gained = std::min<std::int64_t>(gathered / size, settings.Player().MaxLevel - level);
    gathered -= gained * size;
    return level + static_cast<int>(gained);
}

std::optional<PlayerLevelUpSnapshot> PlayerProgressionDataManager::LevelUpTo(int next) const
{
    if (next <= level) return pendingLevelUp;
    // A waiting level-up is extended, not replaced: going from 3 to 4 and then to 6 without
    // confirming leaves one from 3 to 6.
    PlayerLevelUpSnapshot gained = pendingLevelUp.value_or(PlayerLevelUpSnapshot{.PreviousLevel = level});
    gained.Level = next;
    for (const PlayerLevelReward& reward : settings.Player().LevelRewards)
    {
        if (reward.Level <= level || reward.Level > next) continue;
        for (const ItemValue& resource : reward.Resources)
        {
            // Each item keeps a single entry: 50 from one level and 30 from the next become 80.
            const auto same = std::ranges::find(gained.Resources, resource.Item, &ItemValue::Item);
            if (same == gained.Resources.end())
                gained.Resources.push_back(resource);
            else
                same->Value = SaturatingAdd(same->Value, resource.Value);
        }
    }
    std::ranges::sort(gained.Resources, {}, &ItemValue::Item);
    return gained;
}

void PlayerProgressionDataManager::Reach(int next, std::int64_t rest)
{
    // Has to come before the level is set, because LevelUpTo compares next with the old level and
    // would find nothing gained afterwards.
    pendingLevelUp = LevelUpTo(next);
    level = next;
    experience = rest;
    Notify();
}

} // namespace KV
