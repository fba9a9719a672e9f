/*
 * Keeps the count of won levels and the random level drawn for one level number, and carries both
 * to and from the save data.
 */
#include "game/levels/LevelsDataManager.h"

#include "engine/core/Errors.h"

#include <limits>

namespace KV
{

void LevelsDataManager::CompleteCurrentLevel()
{
    // The current number is one more than the count, so the count must end at max - 1 for that sum
    // to fit an int.
    if (completedCount.Value() >= std::numeric_limits<int>::max() - 1)
        throw InvalidOperationError("Current level number cannot exceed Int32.MaxValue.");
    SetPendingRandomLevel(0, {});
    completedCount.Set(completedCount.Value() + 1);
}

void LevelsDataManager::SetPendingRandomLevel(int levelNumber, std::optional<std::string> stableId)
{
    pendingLevelNumber = levelNumber;
    pendingRandomLevelId = std::move(stableId);
}

std::optional<std::string> LevelsDataManager::GetPendingRandomLevelId(int levelNumber) const
{
    return levelNumber == pendingLevelNumber ? pendingRandomLevelId : std::nullopt;
}

void LevelsDataManager::Load(const SaveData& data)
{
    const LevelsSaveData& saved = data.Levels;
    SetPendingRandomLevel(saved.PendingLevelNumber, saved.PendingRandomLevelId);
    // A saved count of -5 becomes 0.
    completedCount.Set(std::clamp(saved.CompletedCount, 0, std::numeric_limits<int>::max() - 1));
}

void LevelsDataManager::Save(SaveData& data)
{
    data.Levels = {completedCount.Value(), pendingLevelNumber, pendingRandomLevelId};
}

} // namespace KV
