/*
 * Lays a remote document over the configs of duels, leagues, rewards, matchmaking and the
 * leaderboard, and writes those configs out in the same form. LoadRemoteData changes only what the
 * document gives. Numbers go through Limited one by one, while lists and ranges have their own
 * Take methods, which check the whole value before they assign it. A failed check throws, and
 * LogFault turns that into a log entry, so the old value stays and loading goes on.
 * GetDefaultConfig goes the other way and exports the configs as they are at the time of the call.
 */
#include "game/pvp/RemotePvpConfigLoader.h"

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "game/core/remote/Namesakes.h"

#include <fmt/format.h>
#include <set>

namespace KV
{

namespace
{

constexpr std::string_view Owner = "PvP remote config";

// Ends the Take method that calls it, so it has to stand before the first assignment. The text of
// the fault is put together at each call, also when all is right, so its arguments must be valid
// in both cases.
void Demand(bool isRight, std::string_view fault)
{
    if (!isRight) throw InvalidOperationError(fmt::format("{}: {}", Owner, fault));
}

/// A fault of one member keeps none of the others from counting.
template <class Call>
void LogFault(Call call)
{
    // Catches only the error that Demand throws; an exception of another type passes through and
    // ends the loading.
    try
    {
        call();
    }
    catch (const InvalidOperationError& fault)
    {
        Log::Error(fault.Sentence());
    }
}

using Document = RemotePvpConfigData;

// Restricts the lambdas below to pairs of an optional number and a field of exactly the same type;
// bool counts as a number too. Lists, ranges and strings are handled by name instead.
template <class T>
concept Number = std::is_arithmetic_v<T>;

template <class Config>
void TakeNumbers(const Document& data, Config& config)
{
    // A number that the document leaves out keeps its present value. One that is given passes
    // through Limited, which is told the field it is meant for.
    EachNamesake<Document, Config>([&]<Number T>(std::optional<T> Document::* member, T Config::* field) {
        if (data.*member) config.*field = Limited(field, *(data.*member));
    });
}

template <class Config>
void GiveNumbers(const Config& config, Document& data)
{
    // Copies the values as they are, without Limited. Each optional is filled, so the exported
    // document names every number that the two types share.
    EachNamesake<Document, Config>(
        [&]<Number T>(std::optional<T> Document::* member, T Config::* field) { data.*member = config.*field; });
}

/// The first asset of that id; null for a blank one.
template <class T>
std::shared_ptr<T> FindById(const ConfigsAsset<T>& catalog, const std::string& id)
{
    // Empty places in the catalog are skipped. Trimming serves only the test for a blank id: the
    // comparison takes the id as written, so one with a space around it finds nothing unless the
    // asset has it too.
    if (Trim(id).empty()) return nullptr;
    const auto found =
        std::ranges::find_if(catalog.Configs, [&](const auto& each) { return each && each->Id() == id; });
    return found == catalog.Configs.end() ? nullptr : *found;
}

/// Only kinds that there are, and each of them once.
template <class T>
bool HasUniqueItems(const std::vector<T>& entries)
{
    // insert says false for an item that is in the set already, which ends the search. An empty
    // list passes.
    std::set<ItemType> items;
    return std::ranges::all_of(
        entries, [&](const T& entry) { return IsCurrency(entry.Item) && items.insert(entry.Item).second; });
}

// Changes nothing, so it can run for all leagues before the first is touched. A list that isn't
// given passes, and so does an empty one, with which a league can be left without rewards for
// victories.
void CheckLeagueRewards(const std::string& league, const RemotePvpLeagueRewards& changed)
{
    const auto hasVictories = [](const RemotePvpVictoryReward& reward) { return reward.Victories >= 1; };
    const auto hasValue = [](const ItemValue& reward) { return reward.Value >= 0; };
    Demand(!changed.Rewards ||
               (HasUniqueItems(*changed.Rewards) && std::ranges::all_of(*changed.Rewards, hasVictories)),
           fmt::format("LeagueRewards[{}].Rewards require unique items and at least one victory each.", league));
    Demand(!changed.FixedRewards ||
               (HasUniqueItems(*changed.FixedRewards) && std::ranges::all_of(*changed.FixedRewards, hasValue)),
           fmt::format("LeagueRewards[{}].FixedRewards require unique items with nonnegative values.", league));
}

bool IsDuration(const std::optional<TimeSpanData>& duration)
{
    // One negative part is enough to refuse, even if the sum would be positive: 1 day and -1 hour
    // isn't accepted.
    if (!duration || std::min({duration->Days, duration->Hours, duration->Minutes, duration->Seconds}) < 0)
        return false;
    using namespace std::chrono;
    // Parts may exceed their usual range: 90 minutes are fine. 1 day and 2 hours make 26 hours, or
    // 93600 seconds. The factor 24LL keeps the product from overflowing an int.
    const seconds total =
        hours(24LL * duration->Days + duration->Hours) + minutes(duration->Minutes) + seconds(duration->Seconds);
    // Compared in whole seconds, so that a duration too long for a TimeSpan is refused here and
    // not converted later.
    return total <= duration_cast<seconds>(TimeSpan::max());
}

} // namespace

void RemotePvpConfigLoader::LoadRemoteData(const RemotePvpConfigData& data)
{
    // Calls a Take method only for a member that is given, each within its own LogFault: bad Maps
    // are logged and leave the old maps, while RepairRanks after them still count.
    const auto take = [this]<class T>(const std::optional<T>& value, void (RemotePvpConfigLoader::*apply)(const T&)) {
        if (value) LogFault([&] { (this->*apply)(*value); });
    };
    using Loader = RemotePvpConfigLoader;
    take(data.ActivityRestrictions, &Loader::TakeRestrictions);
    TakeNumbers(data, duels);
    // These strings aren't optional: an empty one means that the document doesn't give it, so a
    // host can be replaced but not cleared from here.
    if (!data.ServerScheme.empty()) duels.ServerScheme = data.ServerScheme;
    if (!data.ServerHost.empty()) duels.ServerHost = data.ServerHost;
    if (!data.ServerKey.empty()) duels.ServerKey = data.ServerKey;

    using Board = PvpLeaderboardConfig;
    if (const auto& minutes = data.LeaderboardOnlineMinutes)
        leaderboard.OnlineMinutes = Limited(&Board::OnlineMinutes, *minutes);
    if (const auto& percent = data.LeaderboardMovingParticipantsPercent)
        leaderboard.MovingParticipantsPercent = Limited(&Board::MovingParticipantsPercent, *percent);
    if (data.LeagueThresholds) leagues.TryApplyThresholds(*data.LeagueThresholds);
    take(data.LeagueRewards, &Loader::TakeLeagueRewards);

    take(data.RewardLevels, &Loader::TakeRewardLevels);
    TakeNumbers(data, rewards);
    if (data.DifficultyTiers)
        LogFault([&] {
            // When Create throws, the assignment isn't reached and the present tiers stay.
            matchmaking.DifficultyTiers =
                RemoteBotDifficultyTiers::Create(*data.DifficultyTiers, registry, Owner, "DifficultyTiers");
        });
    // Raised instead of refused, and without a log entry: 0.4 becomes 1, 2.5 stays. The order of
    // the arguments matters, as std::max returns the first when the second is not a number.
    if (data.DamageToHealthFactor) power.DamageToHealthFactor = std::max(1.0f, *data.DamageToHealthFactor);
    take(data.PlayableHits, &Loader::TakePlayableHits);
    TakeNumbers(data, matchmaking);
    take(data.SearchDurationSeconds, &Loader::TakeSearchDuration);
    take(data.BotProjectiles, &Loader::TakeBotProjectiles);
    take(data.Maps, &Loader::TakeMaps);
    take(data.RepairRanks, &Loader::TakeRepairRanks);
}

void RemotePvpConfigLoader::TakeRestrictions(const Restrictions& restrictions)
{
    // One null entry refuses the whole list. An empty list is accepted and leaves duels without
    // restrictions of their own.
    Demand(std::ranges::count(restrictions, nullptr) == 0, "ActivityRestrictions must not contain null entries.");
    duels.ActivityRestrictions = restrictions;
}

void RemotePvpConfigLoader::TakeLeagueRewards(
    const OrderedMap<std::string, std::optional<RemotePvpLeagueRewards>>& changed)
{
    // Two passes, because the leagues are changed in place: a fault in the last entry must not
    // leave the first ones changed already. Leagues that the document doesn't name keep their
    // rewards.
    for (const auto& [id, given] : changed)
    {
        Demand(given && FindById(leagues, id), fmt::format("LeagueRewards[{}] requires a known league id.", id));
        CheckLeagueRewards(id, *given);
    }
    for (const auto& [id, given] : changed)
    {
        // Can't be null, as the first pass has demanded a known league for each id.
        PvpLeagueConfig& league = *FindById(leagues, id);
        Override(league.FixedRewards, given->FixedRewards);
        if (!given->Rewards) continue;
        // A given list replaces the old one and isn't merged with it. If a league pays two kinds
        // and the document names only one, the other is gone; without a list, both stay.
        league.Rewards.clear();
        for (const auto& [item, victories] : *given->Rewards)
            league.Rewards.push_back({item, victories});
    }
}

void RemotePvpConfigLoader::TakeRewardLevels(const std::vector<BattleRewardLevel>& changed)
{
    // GetFault describes what is wrong with the levels, and an empty text means nothing is. The
    // levels are replaced together, never one by one.
    const std::string fault = BattleRewardLevels::GetFault(changed);
    Demand(fault.empty(), "RewardLevels: " + fault);
    rewards.RewardLevels = changed;
}

void RemotePvpConfigLoader::TakePlayableHits(const RangeValue& hits)
{
    Demand(PvpMatchmakingConfig::IsValidPlayableHits(hits), "PlayableHits must be finite and at least one.");
    matchmaking.PlayableHits = hits;
}

void RemotePvpConfigLoader::TakeSearchDuration(const RangeValue& seconds)
{
    Demand(PvpMatchmakingConfig::IsValidSearchDuration(seconds),
           "SearchDurationSeconds must contain finite nonnegative values.");
    matchmaking.SearchDurationSeconds = seconds;
}

void RemotePvpConfigLoader::TakeBotProjectiles(const std::vector<RemotePvpBotProjectile>& changed)
{
    Demand(!changed.empty(), "BotProjectiles must not be empty.");
    // Built aside and moved in at the end, so that a fault in any entry keeps the present list
    // whole. Its size is also the index of the entry being checked: if the third is wrong, two are
    // in it and the fault names BotProjectiles[2].
    std::vector<PvpBotProjectileConfig> projectiles;
    for (const auto& [id, weight] : changed)
    {
        const PvpBotProjectileConfig next{FindById(ammo, id), weight};
        // Looked up first, so that an unknown id is reported as such and not as a bad weight. Two
        // entries are the same when they lead to the same asset.
        Demand(next.Projectile &&
                   std::ranges::count(projectiles, next.Projectile, &PvpBotProjectileConfig::Projectile) == 0,
               fmt::format("BotProjectiles[{}] requires a known, unique ProjectileId.", projectiles.size()));
        Demand(next.IsValid(),
               fmt::format("BotProjectiles[{}] requires a finite positive Weight.", projectiles.size()));
        projectiles.push_back(next);
    }
    matchmaking.BotProjectiles = std::move(projectiles);
}

void RemotePvpConfigLoader::TakeMaps(const std::vector<RemotePvpMap>& changed)
{
    Demand(!changed.empty(), "Maps must not be empty.");
    // Collected aside like the projectiles, but without a test for repetition: a level that is
    // listed twice stays in the list twice, each time with its own weight.
    std::vector<WeightedLevelConfig> maps;
    for (const auto& [id, weight] : changed)
    {
        const WeightedLevelConfig next{FindById(levels, id), weight};
        Demand(next.Level != nullptr, fmt::format("Maps[{}] requires a known LevelId.", maps.size()));
        Demand(next.IsValid(), fmt::format("Maps[{}] requires a finite positive Weight.", maps.size()));
        maps.push_back(next);
    }
    duels.Maps = std::move(maps);
}

void RemotePvpConfigLoader::TakeRepairRanks(const std::vector<RemotePvpRepairRank>& changed)
{
    Demand(!changed.empty(), "RepairRanks must not be empty.");
    // An entry carries no rank of its own, only a duration and a cost, so the order of the
    // document is kept as it is.
    std::vector<PvpRepairRank> ranks;
    for (const auto& [duration, cost] : changed)
    {
        // IsDuration also refuses a missing duration, which is why it can be dereferenced below.
        // Zero is allowed.
        Demand(IsDuration(duration), fmt::format("RepairRanks[{}] requires a nonnegative Duration.", ranks.size()));
        Demand(cost >= 1, fmt::format("RepairRanks[{}] requires a FullHardCurrencyCost of at least 1.", ranks.size()));
        ranks.push_back({*duration, cost});
    }
    duels.RepairRanks = std::move(ranks);
}

RemotePvpConfigData RemotePvpConfigLoader::GetDefaultConfig() const
{
    // Members that can be copied as they stand are set here; numbers with the same name follow
    // through GiveNumbers, and lists that refer to assets are turned into ids below.
    RemotePvpConfigData data{.ActivityRestrictions = duels.ActivityRestrictions,
                             .ServerScheme = duels.ServerScheme,
                             .ServerHost = duels.ServerHost,
                             .ServerKey = duels.ServerKey,
                             .LeaderboardOnlineMinutes = leaderboard.OnlineMinutes,
                             .LeaderboardMovingParticipantsPercent = leaderboard.MovingParticipantsPercent,
                             .RewardLevels = rewards.RewardLevels,
                             .DifficultyTiers =
                                 RemoteBotDifficultyTiers::Export(matchmaking.DifficultyTiers, registry, Owner),
                             .DamageToHealthFactor = power.DamageToHealthFactor,
                             .PlayableHits = matchmaking.PlayableHits,
                             .SearchDurationSeconds = matchmaking.SearchDurationSeconds};
    GiveNumbers(duels, data);
    GiveNumbers(rewards, data);
    GiveNumbers(matchmaking, data);

    for (const auto& league : leagues.Configs)
    {
        // The outer braces give Rewards an empty list to push into. A league without such rewards
        // is therefore exported with an empty list, which clears them when loaded, and not with a
        // missing one, which would keep them.
        RemotePvpLeagueRewards given{.Rewards = {{}}, .FixedRewards = league->FixedRewards};
        for (const PvpLeagueReward& reward : league->Rewards)
            given.Rewards->push_back({reward.RewardType, reward.VictoryRewardCount});
        // Made with the first league, so without leagues both members stay absent.
        if (!data.LeagueThresholds) data.LeagueThresholds.emplace(), data.LeagueRewards.emplace();
        data.LeagueThresholds->Add(league->Id(), league->TrophyThreshold);
        data.LeagueRewards->Add(league->Id(), std::move(given));
    }
    data.BotProjectiles.emplace();
    // Entries that aren't valid are left out, since one of them would make TakeBotProjectiles
    // refuse the whole list. If none remains, the exported list is empty; that is refused too, and
    // the loading config keeps its own.
    for (const PvpBotProjectileConfig& each : matchmaking.BotProjectiles)
        if (each.IsValid()) data.BotProjectiles->push_back({each.Projectile->Id(), each.Weight});
    data.Maps.emplace();
    // The same holds for maps and TakeMaps.
    for (const WeightedLevelConfig& map : duels.Maps)
        if (map.IsValid()) data.Maps->push_back({map.Level->Id(), map.Weight});
    data.RepairRanks.emplace();
    // Exported in order and without a check, so a cost below 1 in the config would be refused when
    // this document is loaded.
    for (const PvpRepairRank& rank : duels.RepairRanks)
        data.RepairRanks->push_back({rank.Duration, rank.FullHardCurrencyCost});
    return data;
}

} // namespace KV
