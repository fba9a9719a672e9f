#pragma once

#include "game/core/MetaChangeNotifications.h"
#include "game/core/clock/DailyReset.h"
#include "game/core/save/SaveData.h"

namespace KV
{

/// A chest that waits to be opened and taken.
class DailyChest : public Living, public DailyChestPendingEntry
{
public:
    explicit DailyChest(DailyChestPendingEntry entry) : DailyChestPendingEntry(std::move(entry)) {}

    bool IsChecked = false; // the player has seen it ticked off; forgotten when the game ends
};

/// Which chests the player has earned today, and which of all wait for him. It saves nothing by itself: who changes
/// them does.
class DailyChestsDataManager : public Living, public ISavable, public MetaChangeNotifications
{
public:
    /// The oldest one first.
    const std::vector<std::shared_ptr<DailyChest>>& Pending() const { return pending; }

    int OpenedToday() const { return data.OpenedToday; } // earned in the present round, taken or not

    int AdRoundsToday() const { return data.AdRoundsToday; }

    bool IsAdOfferMuted() const { return data.IsAdOfferMuted; }

    /// When the day ends; the first moment of the calendar while that isn't known.
    UtcTime NextReset() const { return UtcTime(TimeSpan(data.NextResetUtcTicks)); }

    bool IsOfToday(const DailyChest& chest) const { return chest.PeriodUtcTicks == data.NextResetUtcTicks; }

    /// Ends a day that is over, and mends an end that can't be right. True when anything has changed.
    bool RefreshDay(UtcTime now, const DailyTimeData& resetTime);

    void AddPending(int chestIndex);
    void OpenAdRound();
    void SetAdOfferMuted(bool value);

    /// It has paid this.
    static void SetOpened(DailyChest& chest, std::vector<ProjectileCardsGrant> grants, const ItemValue& converted);
    void RemovePending(const DailyChest& chest);

    // For developers.

    /// As if all chests of the day had been opened, and no round by advert.
    void ResetAdRounds(int dayChests);

    /// As if all chests of the round had been taken.
    void CompleteRound(int roundChests);

    /// With the next refresh.
    void StartNewDay();
    void ResetProgress();

    void Load(const SaveData& save) override;
    void Save(SaveData& save) override;

private:
    void MoveNextReset(UtcTime next);

    DailyChestsSaveData data; // but for the pending ones
    std::vector<std::shared_ptr<DailyChest>> pending;
};

} // namespace KV
