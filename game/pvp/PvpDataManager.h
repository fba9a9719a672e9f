#pragma once

#include "game/core/MetaChangeNotifications.h"
#include "game/core/save/SaveData.h"
#include "game/pvp/PvpConfig.h"
#include "game/pvp/PvpResultReceipt.h"

namespace KV
{

class TrustedClock;

/// All that duels have left behind: trophies, repairs, the duel that is being fought. What changes when, the PvpService
/// decides. It saves nothing by itself: who changes it does.
class PvpDataManager : public Living, public ISavable, public MetaChangeNotifications
{
public:
    PvpDataManager(const PvpConfig& config, const TrustedClock& clock);

    /// The record as it is saved; only this class changes it.
    const PvpSaveData& Data() const { return data; }

    float Difficulty() const { return data.Difficulty.value_or(config.StartDifficulty); }

    // ---- Duels

    void SelectVehicle(std::string_view vehicleId);
    void BeginMatch(const PvpActiveMatch& match);
    void SettleMatch(const PvpResultReceipt& receipt);

    // ---- Repairs

    /// Zero for a vehicle that can fight.
    TimeSpan GetRepairRemaining(std::string_view vehicleId) const;

    bool IsReady(std::string_view vehicleId) const { return GetRepairRemaining(vehicleId) == TimeSpan::zero(); }

    /// One has ended since the player last looked.
    bool HasUnseenRepair() const;

    void MarkRepairsSeen();
    void CompleteRepair(std::string_view vehicleId);

    /// From now on it takes no longer than that, and nobody has seen its end yet.
    void LimitRepair(std::string_view vehicleId, TimeSpan longest);

    void FinishRepairsNow();

    // ---- Leagues

    void SetTrophies(int value);
    bool IsLeagueRewarded(std::string_view leagueId) const;

    /// What the league has paid; null when it hasn't.
    const std::vector<ItemValue>* TryGetLeagueRewards(std::string_view leagueId) const;

    /// False when it has paid before.
    bool TryMarkLeagueRewarded(std::string_view leagueId, std::vector<ItemValue> rewards);

    /// Tables made on the device move on.
    void AdvanceLeagueRoster();

    void ResetLeagueProgress();

    // ---- The upload

    void RequestSnapshot(std::string_view vehicleId);

    void CompleteSnapshot() { data.SnapshotPending = false; }

    void MarkNamePromptShown() { data.NamePromptShown = true; }

    void Load(const SaveData& saved) override;

    void Save(SaveData& saved) override { saved.Pvp = data; }

private:
    static int CreateLeagueSeed();
    std::int64_t Now() const;

    const PvpConfig& config;
    const TrustedClock& clock;
    PvpSaveData data;
};

} // namespace KV
