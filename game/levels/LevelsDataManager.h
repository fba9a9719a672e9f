#pragma once

#include "engine/core/Observable.h"
#include "game/common/UsingEngine.h"
#include "game/core/save/SaveData.h"

namespace KV
{

/// How far the player has come in the campaign. Whoever changes it saves.
class LevelsDataManager : public Living, public ISavable
{
public:
    /// Won levels.
    const ReadOnly<int>& CompletedCount() const { return completedCount; }

    /// The one to be played next, from 1.
    const ReadOnly<int>& CurrentLevelNumber() const { return currentLevelNumber; }

    /// InvalidOperationError when there are no more numbers.
    void CompleteCurrentLevel();

    /// For developers.
    void SetCompletedCount(int value) { completedCount.Set(value); }

    /// Remembers what was drawn for a level that has no setup of its own. Null: it has one.
    void SetPendingRandomLevel(int levelNumber, std::optional<std::string> stableId);

    /// Nothing for any other level.
    std::optional<std::string> GetPendingRandomLevelId(int levelNumber) const;

    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;

private:
    Observable<int> completedCount{0};
    ReadOnly<int> currentLevelNumber = Map(completedCount, [](int completed) { return completed + 1; });
    int pendingLevelNumber = 0;
    std::optional<std::string> pendingRandomLevelId;
};

} // namespace KV
