/*
 * Runs a duel from its start to its settlement, with the repairs and league rewards that follow
 * from it. TryBeginMatch notes the duel in the PvpDataManager and opens a battle with the
 * BattleRewardsService; CompleteMatch, ForfeitMatch and the loading of the game all end in Settle.
 * Settle works out the whole result as a receipt, from the record as it stands before the duel
 * counts, and only then hands it over to be applied. Trophies and league are read from the record
 * at each call, so a step that needs the old ones must come before the record is changed.
 */
#include "game/pvp/PvpService.h"

#include "engine/async/EverySecond.h"
#include "game/core/save/SavedChange.h"
#include "game/levels/opponents/AdaptiveDifficulty.h"

#include <cmath>
#include <limits>

namespace KV
{

namespace
{

using Totals = OrderedMap<ItemType, int>;

std::vector<ItemValue> ToValues(const Totals& totals)
{
    std::vector<ItemValue> values;
    for (const auto& [item, amount] : totals)
        values.push_back({item, amount});
    return values;
}

void Add(Totals& totals, ItemType item, std::int64_t amount)
{
    // Checked before the lookup, because totals[item] would create an entry: what pays nothing
    // must not turn up as a zero.
    if (amount <= 0) return;
    int& total = totals[item];
    // The sum is made in 64 bits and cut to what an int can hold: 2147483600 and 100 more give
    // 2147483647 instead of overflowing.
    total = static_cast<int>(std::min<std::int64_t>(total + amount, std::numeric_limits<int>::max()));
}

/// Of one victory. The first entry of a kind counts.
int QuantityOf(const BattleRewardLevel& victory, ItemType item)
{
    const auto found = std::ranges::find(victory.Resources, item, &ItemValue::Item);
    return found == victory.Resources.end() ? 0 : found->Value;
}

double ToSeconds(TimeSpan time)
{
    // Fractions are kept: half a second of repair is 0.5 and not 0, so GetRepairPrice still asks
    // for something.
    return std::chrono::duration<double>(time).count();
}

} // namespace

// Each change of the duel record is passed on as a change of trophies, also when their number is
// the same as before, so listeners have to compare for themselves. The services are held by
// reference and must outlive this object.
PvpService::PvpService(const PvpConfig& config, const PvpRewardsConfig& rewardsConfig, const PvpLeaguesConfig& leagues,
                       PvpDataManager& data, const PlayerVehicleDataManager& vehicles,
                       const PlayerProgressionDataManager& progression, const MetaProgressionConfigProvider& settings,
                       BattleRewardsService& rewards, const BattleRewardsConfigProvider& campaignRewards,
                       const RestrictionsProcessor& restrictions, InventoryStorage& inventory,
                       PersistenceManager& persistence, const TrustedClock& clock, PvpAnalytics& analytics,
                       PvpSnapshotSync& snapshots)
    : config(config), rewardsConfig(rewardsConfig), leagues(leagues), data(data), vehicles(vehicles),
      progression(progression), settings(settings), rewards(rewards), campaignRewards(campaignRewards),
      restrictions(restrictions), inventory(inventory), persistence(persistence), clock(clock), analytics(analytics),
      snapshots(snapshots), changes(data.Changed.Subscribe([this] { ITrophies::Changed.Raise(); }))
{}

// ---- The vehicle for duels

const std::string& PvpService::SelectedVehicleId() const
{
    // A saved choice that isn't owned falls back to the current vehicle too. The record itself
    // isn't corrected, so the choice counts again once the vehicle is owned.
    const std::string& selected = data.Data().SelectedVehicleId;
    return vehicles.IsOwned(selected) ? selected : vehicles.Current().Value().Id;
}

bool PvpService::TrySelectVehicle(std::string_view vehicleId)
{
    if (data.Data().ActiveMatch || !vehicles.IsOwned(vehicleId)) return false;
    // Compared with the saved choice, not with the fallback of SelectedVehicleId: a player who
    // picks the vehicle that he merely uses elsewhere still gets it saved as his choice.
    if (data.Data().SelectedVehicleId == vehicleId) return true;
    const SavedChange change(persistence, "A vehicle was chosen for duels, but saving failed: {0}", data);
    data.SelectVehicle(vehicleId);
    return true;
}

// ---- Duels

bool PvpService::CanStartMatch(std::string_view vehicleId) const
{
    return IsUnlocked() && !data.Data().ActiveMatch && vehicles.IsOwned(vehicleId) && data.IsReady(vehicleId);
}

bool PvpService::TryBeginMatch(const PvpMatchSetup& match)
{
    if (!CanStartMatch(match.Player->VehicleId)) return false;
    const SavedChange change(persistence, "A duel has begun, but saving failed: {0}", data);
    // The pay is looked up at the level the player has now. Settling needs only the RewardBattleId
    // kept in the record, so it looks up no pay by level again, even after a restart.
    const BattleRewardLevel& pay = rewardsConfig.GetRewardLevel(progression.Level());
    data.BeginMatch({.MatchId = match.Id,
                     .VehicleId = match.Player->VehicleId,
                     .OpponentName = match.Opponent->Name,
                     .RewardBattleId = rewards.BeginBattle(pay.Resources, pay.LossResources,
                                                           rewardsConfig.WinExperience, rewardsConfig.LossExperience)});
    return true;
}

// Settle reads the active duel without checking that there is one, so CompleteMatch and
// ForfeitMatch ask here first. An id of another duel, or of none, gives them null and changes
// nothing.
bool PvpService::IsActive(std::string_view matchId) const
{
    const std::optional<PvpActiveMatch>& active = data.Data().ActiveMatch;
    return active && active->MatchId == matchId;
}

PvpService::Result PvpService::CompleteMatch(std::string_view matchId, bool won)
{
    return IsActive(matchId) ? Settle(won ? Ending::Won : Ending::Lost) : nullptr;
}

PvpService::Result PvpService::ForfeitMatch(std::string_view matchId, bool byAbsence)
{
    return IsActive(matchId) ? Settle(byAbsence ? Ending::Absent : Ending::GivenUp) : nullptr;
}

Task<> PvpService::OnEntryPointLoading()
{
    if (data.Data().ActiveMatch) Settle(Ending::Recovered);
    // After the settlement, so that a repair which it has just begun is limited as well, and
    // without waiting for the first tick.
    LimitRepairs();
    seconds = EverySecond([this] { LimitRepairs(); });
    return {};
}

/// The server and the reports hear of it once it is saved.
PvpService::Result PvpService::Settle(Ending ending)
{
    // A copy, since the vehicle's id is still needed after SettleMatch has changed the record that
    // it comes from.
    const PvpActiveMatch match = *data.Data().ActiveMatch;
    const auto receipt = std::make_shared<PvpResultReceipt>();
    {
        const SavedChange change(persistence, "A duel was settled, but saving failed: {0}", data, inventory);
        const bool won = ending == Ending::Won;
        const int trophyReward = won ? rewardsConfig.WinTrophies : rewardsConfig.LossTrophies;
        // The receipt keeps both the worth and the outcome: with 10 trophies and a LossTrophies of
        // -30, Trophies is 0 and TrophyReward stays -30, while TrophyDelta gives -10.
        const int trophies = std::max(0, SaturatingAdd(Trophies(), trophyReward));
        const UtcTime repaired = clock.UtcNow() + GetRepair(match.VehicleId).Duration.ToTimeSpan();
        *receipt = {.MatchId = match.MatchId,
                    .VehicleId = match.VehicleId,
                    .RewardBattleId = match.RewardBattleId,
                    .OpponentName = match.OpponentName,
                    .Won = won,
                    .Forfeit = !won && ending != Ending::Lost,
                    .Absence = ending == Ending::Absent,
                    .Resources = CloseRewards(match.RewardBattleId, ending),
                    .PreviousTrophies = Trophies(),
                    .Trophies = trophies,
                    .TrophyReward = trophyReward,
                    .PreviousLeagueIndex = LeagueIndex(),
                    .LeagueIndex = leagues.IndexOf(trophies),
                    .LeagueRewards = GrantLeagueRewards(leagues.IndexOf(trophies)),
                    .Difficulty = NextDifficulty(won),
                    .RepairEndsAtUtcTicks = won ? 0 : repaired.time_since_epoch().count()};
        // Only now, with the receipt complete: Trophies(), LeagueIndex(), GrantLeagueRewards and
        // NextDifficulty all read the record as it was before this duel. Applied earlier, the
        // previous and the new values would be the same.
        data.SettleMatch(*receipt);
        data.RequestSnapshot(match.VehicleId);
    }
    snapshots.SendPending();
    analytics.TrackResultSettled(*receipt, ending == Ending::Recovered);
    return receipt;
}

/// What was paid. A receipt that is gone pays nothing.
std::vector<ItemValue> PvpService::CloseRewards(const std::string& battleId, Ending ending)
{
    if (!rewards.HasReceipt(battleId)) return {};
    if (ending == Ending::Won) return rewards.CompleteBattle(battleId, MatchOutcome::PlayerWon).Resources;
    if (ending == Ending::Lost) return rewards.CompleteBattle(battleId, MatchOutcome::PlayerLost).Resources;
    // Given up, absent and recovered all end here, and the receipt marks all three as forfeits.
    return rewards.AbandonBattle(battleId).Resources;
}

float PvpService::NextDifficulty(bool won) const
{
    // Matches doesn't include the duel being settled yet. With EarlyMatches at 5, the first five
    // duels, settled at counts 0 to 4, aim at the early win rate.
    const bool isEarly = data.Data().Matches < config.EarlyMatches;
    return AdaptiveDifficulty::Advance(
        data.Difficulty(), won, isEarly ? config.EarlyTargetWinRate : config.TargetWinRate, config.DifficultyStepDown);
}

// ---- Repairs

const PvpRepairRank& PvpService::GetRepair(std::string_view vehicleId) const
{
    // A vehicle that the settings don't know is repaired as one of rank 1.
    return config.GetRepair(settings.HasVehicle(vehicleId) ? settings.GetVehicle(vehicleId)->Rank : 1);
}

/// The clock may have been wrong at the defeat, and be put right at any time: no vehicle stays until that date.
void PvpService::LimitRepairs()
{
    for (const auto& vehicle : settings.Vehicles())
        data.LimitRepair(vehicle->Id(), GetRepair(vehicle->Id()).Duration.ToTimeSpan());
}

int PvpService::GetRepairPrice(std::string_view vehicleId) const
{
    // The price falls with the time that is left, rounded up. With 30 minutes left of 2 hours and
    // a full cost of 50, the share is 0.25 and 12.5 becomes 13. The share is at most 1, so a
    // repair that lasts longer than its rank allows costs no more than the full price; the divisor
    // is at least one second, so a duration of zero divides nothing by zero.
    const double remaining = ToSeconds(data.GetRepairRemaining(vehicleId));
    if (remaining <= 0) return 0;
    const PvpRepairRank& repair = GetRepair(vehicleId);
    const double share = std::min(1.0, remaining / std::max(1.0, ToSeconds(repair.Duration)));
    return std::max(1, ToInt32(std::ceil(share * repair.FullHardCurrencyCost)));
}

bool PvpService::TryRepair(const std::string& vehicleId)
{
    if (data.Data().ActiveMatch || !vehicles.IsOwned(vehicleId)) return false;
    const int price = GetRepairPrice(vehicleId);
    if (price == 0) return true;
    // Read before the repair is completed, as analytics reports the time that was bought off. The
    // price is likewise taken once, so that what is spent and what is reported agree while the
    // clock runs on.
    const double remaining = ToSeconds(data.GetRepairRemaining(vehicleId));
    {
        SavedChange change(persistence, "A vehicle was repaired, but saving failed: {0}", data, inventory);
        if (!inventory.TrySpend(ItemType::HardCurrency, price, "pvp_repair"))
        {
            // Nothing has been changed when the player can't pay, so there is nothing to save.
            change.LeaveUnsaved();
            return false;
        }
        data.CompleteRepair(vehicleId);
    }
    analytics.TrackRepair(vehicleId, price, remaining);
    return true;
}

// ---- Leagues

std::vector<ItemValue> PvpService::GetLeagueRewards(const PvpLeagueConfig& league) const
{
    // Rewards grow with the player's level: a reward of 3 victories pays 600 where one campaign
    // victory brings 200, and a fixed reward of 50 of the same kind makes it 650. The product is
    // made in 64 bits, and Add limits the total.
    const BattleRewardLevel& victory = campaignRewards.GetRewardForLevel(progression.Level());
    Totals totals;
    for (const PvpLeagueReward& reward : league.Rewards)
        Add(totals, reward.RewardType,
            static_cast<std::int64_t>(reward.VictoryRewardCount) * QuantityOf(victory, reward.RewardType));
    for (const ItemValue& reward : league.FixedRewards)
        Add(totals, reward.Item, reward.Value);
    return ToValues(totals);
}

/// Of each league up to this one that hasn't paid yet: the player may also have been lifted into some of them, when the
/// publisher has lowered their thresholds. Who falls out of a league is paid nothing.
std::vector<ItemValue> PvpService::GrantLeagueRewards(int league)
{
    Totals totals;
    // Must run while the record still has the old trophies. From league 1 to 2 it goes through 0,
    // 1 and 2; from 3 to 2 the condition fails at once. With the new trophies already set, a fall
    // would look like staying and could pay.
    for (int i = 0; league >= LeagueIndex() && i <= league; i++)
    {
        const std::vector<ItemValue> granted = GetLeagueRewards(leagues[i]);
        // Marking and paying go together: a league that is marked already is skipped, so no league
        // pays twice. The record keeps what each league granted, while the receipt gets what
        // AddWhatFits returns for all of them together.
        if (!data.TryMarkLeagueRewarded(leagues[i].Id(), granted)) continue;
        for (const ItemValue& reward : granted)
            Add(totals, reward.Item, reward.Value);
    }
    return inventory.AddWhatFits(ToValues(totals), "pvp_league_reward");
}

PvpService::Result PvpService::DebugPromoteToNextLeague()
{
    const int next = LeagueIndex() + 1;
    return next < leagues.Count() ? MoveTo(next, std::max(Trophies(), leagues[next].TrophyThreshold)) : nullptr;
}

PvpService::Result PvpService::DebugDemoteToPreviousLeague()
{
    const int present = LeagueIndex();
    if (present < 1) return nullptr;
    // The most trophies that still belong to the league below: with thresholds of 100 and 200, the
    // player lands on 199. The lower league's own threshold is the least he gets.
    const int below = leagues[present].TrophyThreshold - 1;
    return MoveTo(present - 1, std::max(leagues[present - 1].TrophyThreshold, below));
}

PvpService::Result PvpService::MoveTo(int league, int trophies)
{
    // As in Settle, the receipt is filled before the trophies change. There is no duel behind it,
    // so the ids stay empty, and neither a snapshot nor a report is sent.
    const SavedChange change(persistence, "The league was changed, but saving failed: {0}", data, inventory);
    const auto receipt =
        std::make_shared<PvpResultReceipt>(PvpResultReceipt{.Won = league > LeagueIndex(),
                                                            .PreviousTrophies = Trophies(),
                                                            .Trophies = trophies,
                                                            .PreviousLeagueIndex = LeagueIndex(),
                                                            .LeagueIndex = league,
                                                            .LeagueRewards = GrantLeagueRewards(league)});
    data.SetTrophies(trophies);
    return receipt;
}

} // namespace KV
