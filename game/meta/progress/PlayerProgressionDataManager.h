#pragma once

#include "engine/core/Command.h"
#include "game/core/MetaChangeNotifications.h"
#include "game/core/save/SaveData.h"
#include "game/meta/MetaProgressionConfigProvider.h"

namespace KV
{

/// The player's level. What the levels that he gains pay waits as one pending level-up until he has seen it. It saves
/// nothing by itself: who changes it does.
class PlayerProgressionDataManager : public Living, public ISavable, public MetaChangeNotifications
{
public:
    explicit PlayerProgressionDataManager(MetaProgressionConfigProvider& settings) : settings(settings) {}

    int Level() const { return level; }

    /// Since that level; at the last one it goes on growing.
    std::int64_t Experience() const { return experience; }

    bool IsAtMaxLevel() const { return level >= settings.Player().MaxLevel; }

    /// The size of the present level; 0 at the last one.
    int ExperienceToNextLevel() const { return IsAtMaxLevel() ? 0 : settings.Player().ExperiencePerLevel; }

    const std::optional<PlayerLevelUpSnapshot>& PendingLevelUp() const { return pendingLevelUp; }

    void ClearPendingLevelUp();

    /// Overflow changes nothing.
    void AddExperience(std::int64_t amount);

    /// For developers.
    void SetLevel(int next);
    void SetExperience(std::int64_t next);

    /// Once the publisher's figures are known: what was gathered may be worth more levels now.
    void Reconcile();

    /// The player wants something that needs a higher level; the level draws his eye.
    void NotifyLevelRequirementFailed() { LevelRequirementFailed.Raise(); }

    ObservableEvent<> LevelRequirementFailed;

    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;

private:
    /// Where this experience leads from the present level; takes what the levels cost from it.
    int LevelAfter(std::int64_t& gathered) const;
    std::optional<PlayerLevelUpSnapshot> LevelUpTo(int next) const;
    void Reach(int next, std::int64_t rest);

    MetaProgressionConfigProvider& settings;
    int level = 1;
    std::int64_t experience = 0;
    std::optional<PlayerLevelUpSnapshot> pendingLevelUp;
};

} // namespace KV
