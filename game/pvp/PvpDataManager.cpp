/*
 * Keeps the player's progress in duels in one record, `data`, which Load replaces as a whole with
 * the saved one. A duel passes through BeginMatch, which stores it as the active match, and
 * SettleMatch, which clears it and takes over the results from a receipt. Repairs are stored as
 * the UTC ticks at which they end and are compared with the clock when asked for, so nothing has
 * to count down. Some changes are followed by Notify; marking repairs as seen, marking leagues as
 * rewarded, advancing the roster and requesting a snapshot are not.
 */
#include "game/pvp/PvpDataManager.h"

#include "engine/core/Random.h"
#include "game/common/CountOne.h"
#include "game/core/clock/TrustedClock.h"

#include <functional>
#include <limits>

namespace KV
{

PvpDataManager::PvpDataManager(const PvpConfig& config, const TrustedClock& clock) : config(config), clock(clock)
{
    data.LeagueSeed = CreateLeagueSeed();
}

int PvpDataManager::CreateLeagueSeed()
{
    // Starts at 1, because Load takes anything lower for a missing seed and draws a new one.
    return Random::Current().Range(1, std::numeric_limits<int>::max());
}

std::int64_t PvpDataManager::Now() const
{
    return clock.UtcNow().time_since_epoch().count();
}

void PvpDataManager::SelectVehicle(std::string_view vehicleId)
{
    data.SelectedVehicleId = vehicleId;
    Notify();
}

void PvpDataManager::BeginMatch(const PvpActiveMatch& match)
{
    data.SelectedVehicleId = match.VehicleId;
    // Removing the vehicle first keeps the list free of duplicates, with the latest in front:
    // after A, B, C a duel with C gives C, A, B.
    std::erase(data.RecentVehicleIds, match.VehicleId);
    data.RecentVehicleIds.insert(data.RecentVehicleIds.begin(), match.VehicleId);
    data.ActiveMatch = match;
    Notify();
}

void PvpDataManager::SettleMatch(const PvpResultReceipt& receipt)
{
    // The receipt holds the new total, not the change.
    data.Trophies = receipt.Trophies;
    data.BestTrophies = std::max(data.BestTrophies, data.Trophies);
    data.Difficulty = receipt.Difficulty;
    // A receipt without a repair leaves an earlier end for this vehicle untouched.
    if (receipt.RepairEndsAtUtcTicks > 0) data.RepairEndsAtUtcTicks[receipt.VehicleId] = receipt.RepairEndsAtUtcTicks;
    data.ActiveMatch.reset();
    CountOne(data.Matches);
    CountOne(receipt.Won ? data.Wins : data.Losses);
    // A forfeit is counted on top of the win or loss, not in place of it.
    if (receipt.Forfeit) CountOne(data.Forfeits);
    Notify();
}

TimeSpan PvpDataManager::GetRepairRemaining(std::string_view vehicleId) const
{
    const std::int64_t* end = data.RepairEndsAtUtcTicks.Find(vehicleId);
    return TimeSpan(end && *end > Now() ? *end - Now() : 0);
}

bool PvpDataManager::HasUnseenRepair() const
{
    // Counts repairs that ended after the last look and not later than now: seen at 100 and asked
    // at 200, an end at 150 counts, while 100 and 250 don't. The time is read once, so all are
    // measured against the same moment.
    return std::ranges::any_of(data.RepairEndsAtUtcTicks, [this, now = Now()](const auto& repair) {
        return data.RepairsSeenUtcTicks < repair.second && repair.second <= now;
    });
}

void PvpDataManager::MarkRepairsSeen()
{
    data.RepairsSeenUtcTicks = Now();
}

void PvpDataManager::CompleteRepair(std::string_view vehicleId)
{
    data.RepairEndsAtUtcTicks.Remove(vehicleId);
    Notify();
}

void PvpDataManager::LimitRepair(std::string_view vehicleId, TimeSpan longest)
{
    std::int64_t* const end = data.RepairEndsAtUtcTicks.Find(vehicleId);
    const std::int64_t latest = Now() + longest.count();
    data.RepairsSeenUtcTicks = std::min(data.RepairsSeenUtcTicks, Now()); // he can't have seen what is still to come
    // Only ever shortens: with a limit of one hour, three hours become one and twenty minutes
    // stay.
    if (!end || *end <= latest) return;
    *end = latest;
    Notify();
}

void PvpDataManager::FinishRepairsNow()
{
    // Ends in the past keep their time. The entries stay, unlike in CompleteRepair, so
    // HasUnseenRepair can still find them.
    for (auto& [vehicleId, end] : data.RepairEndsAtUtcTicks)
        end = std::min(end, Now());
    Notify();
}

void PvpDataManager::SetTrophies(int value)
{
    data.Trophies = std::max(0, value);
    data.BestTrophies = std::max(data.BestTrophies, data.Trophies);
    Notify();
}

bool PvpDataManager::IsLeagueRewarded(std::string_view leagueId) const
{
    return std::ranges::find(data.RewardedLeagueIds, leagueId) != data.RewardedLeagueIds.end();
}

const std::vector<ItemValue>* PvpDataManager::TryGetLeagueRewards(std::string_view leagueId) const
{
    // Points into the record, so it must not be kept beyond a reset or a load.
    return data.LeagueRewardsGranted.Find(leagueId);
}

bool PvpDataManager::TryMarkLeagueRewarded(std::string_view leagueId, std::vector<ItemValue> rewards)
{
    // True is returned once for each league until the progress is reset or loaded anew, so a
    // caller can tell by it whether the league is new.
    if (IsLeagueRewarded(leagueId)) return false;
    data.RewardedLeagueIds.emplace_back(leagueId);
    data.LeagueRewardsGranted[std::string(leagueId)] = std::move(rewards);
    return true;
}

void PvpDataManager::AdvanceLeagueRoster()
{
    const int revision = data.LeagueRosterRevision;
    // Goes back to 0 at the largest int, as adding 1 to it would overflow.
    data.LeagueRosterRevision = revision == std::numeric_limits<int>::max() ? 0 : revision + 1;
}

void PvpDataManager::ResetLeagueProgress()
{
    data.Trophies = data.BestTrophies = 0;
    data.RewardedLeagueIds.clear();
    data.LeagueRewardsGranted = {};
    data.LeagueRosterRevision = 0;
    Notify();
}

void PvpDataManager::RequestSnapshot(std::string_view vehicleId)
{
    data.SnapshotVehicleId = vehicleId;
    data.SnapshotPending = true;
}

void PvpDataManager::Load(const SaveData& saved)
{
    data = saved.Pvp;
    // Trophies have to be corrected before the best is raised to them: a save with 40 and a best
    // of 30 ends with 40 for both.
    data.Trophies = std::max(0, data.Trophies);
    data.BestTrophies = std::max(data.BestTrophies, data.Trophies);
    // A difficulty that was never set stays empty.
    if (data.Difficulty) data.Difficulty = std::clamp(*data.Difficulty, 0.0f, 1.0f);
    if (data.LeagueSeed < 1) data.LeagueSeed = CreateLeagueSeed();
    for (int* count : {&data.LeagueRosterRevision, &data.Matches, &data.Wins, &data.Losses, &data.Forfeits})
        *count = std::max(0, *count);
    data.RepairsSeenUtcTicks = std::max<std::int64_t>(0, data.RepairsSeenUtcTicks);
    // Rewards that aren't positive are dropped, but the league keeps its entry even if its list
    // ends up empty.
    for (auto& [league, rewards] : data.LeagueRewardsGranted)
        std::erase_if(rewards, std::not_fn(&ItemValue::IsPositive));
    Notify();
}

} // namespace KV
