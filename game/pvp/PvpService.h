#pragma once

#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"
#include "game/meta/profile/ITrophies.h"
#include "game/meta/rewards/BattleRewardsService.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/pvp/PvpAnalytics.h"
#include "game/pvp/PvpDataManager.h"
#include "game/pvp/leagues/PvpLeaguesConfig.h"
#include "game/pvp/server/PvpSnapshotSync.h"

namespace KV
{

/// The rules of duels outside the battle itself: who may fight, what a result is worth, and how long a defeat keeps a
/// vehicle in repair.
///
///     if (!duels.TryBeginMatch(match)) return;
///     const auto result = duels.CompleteMatch(match.Id, true);
///
/// A duel is settled once, and all of that is saved as one change. One that the game didn't live to see the end of is
/// given up at the next start.
class PvpService : public Living, public ITrophies, public IGameEntryPointLoadable
{
public:
    PvpService(const PvpConfig& config, const PvpRewardsConfig& rewardsConfig, const PvpLeaguesConfig& leagues,
               PvpDataManager& data, const PlayerVehicleDataManager& vehicles,
               const PlayerProgressionDataManager& progression, const MetaProgressionConfigProvider& settings,
               BattleRewardsService& rewards, const BattleRewardsConfigProvider& campaignRewards,
               const RestrictionsProcessor& restrictions, InventoryStorage& inventory, PersistenceManager& persistence,
               const TrustedClock& clock, PvpAnalytics& analytics, PvpSnapshotSync& snapshots);

    int Trophies() const override { return data.Data().Trophies; }

    int League() const override { return data.Data().Matches == 0 ? 0 : LeagueIndex() + 1; }

    int LeagueIndex() const { return leagues.IndexOf(Trophies()); }

    bool IsUnlocked() const { return restrictions.IsPassed(config.ActivityRestrictions); }

    /// The player's level from which on there are duels; 0 when that isn't a matter of levels.
    int GetUnlockLevel() const { return PlayerLevelRestriction::GetRequiredLevel(config.ActivityRestrictions); }

    // ---- The vehicle for duels

    /// As long as the player hasn't chosen one, the one that he uses elsewhere.
    const std::string& SelectedVehicleId() const;

    /// False during a duel, and for a vehicle that the player doesn't own.
    bool TrySelectVehicle(std::string_view vehicleId);

    // ---- Duels

    bool CanStartMatch(std::string_view vehicleId) const;
    bool TryBeginMatch(const PvpMatchSetup& match);

    using Result = std::shared_ptr<const PvpResultReceipt>;

    /// Null when that duel isn't going on.
    Result CompleteMatch(std::string_view matchId, bool won);

    /// The player has ended the duel before it was decided, or stayed away from it for too long.
    Result ForfeitMatch(std::string_view matchId, bool byAbsence);

    // ---- Repairs

    const PvpRepairRank& GetRepair(std::string_view vehicleId) const;

    /// Diamonds for which the vehicle can fight at once; 0 when it can anyway.
    int GetRepairPrice(std::string_view vehicleId) const;

    /// True also when there was nothing to repair.
    bool TryRepair(const std::string& vehicleId);

    // ---- Leagues

    /// What the league pays to a player who reaches it now.
    std::vector<ItemValue> GetLeagueRewards(const PvpLeagueConfig& league) const;

    // For developers: null at the last league, and at the first.

    Result DebugPromoteToNextLeague();
    Result DebugDemoteToPreviousLeague();

    /// After all others: a duel that the last run has left open changes what they have brought up to date.
    int Priority() const override { return 1000; }

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;

private:
    enum class Ending
    {
        Won,
        Lost,
        GivenUp,
        Absent,
        Recovered // the game had ended
    };

    bool IsActive(std::string_view matchId) const;
    Result Settle(Ending ending);
    std::vector<ItemValue> CloseRewards(const std::string& battleId, Ending ending);
    float NextDifficulty(bool won) const;
    std::vector<ItemValue> GrantLeagueRewards(int league);
    Result MoveTo(int league, int trophies);
    void LimitRepairs();

    const PvpConfig& config;
    const PvpRewardsConfig& rewardsConfig;
    const PvpLeaguesConfig& leagues;
    PvpDataManager& data;
    const PlayerVehicleDataManager& vehicles;
    const PlayerProgressionDataManager& progression;
    const MetaProgressionConfigProvider& settings;
    BattleRewardsService& rewards;
    const BattleRewardsConfigProvider& campaignRewards;
    const RestrictionsProcessor& restrictions;
    InventoryStorage& inventory;
    PersistenceManager& persistence;
    const TrustedClock& clock;
    PvpAnalytics& analytics;
    PvpSnapshotSync& snapshots;
    Subscription changes, seconds;
};

} // namespace KV
