/*
 * Describes the remote duel settings as plain structs and declares the loader that carries them
 * into the local configs. Most members of RemotePvpConfigData are optional, so a value that was
 * left out can be told from one that is zero or empty. The loader can write to six configs and
 * only reads the ammo, the levels and the registry. Lists, ranges and restrictions have Take
 * methods of their own, because they can be refused as a whole, and a refusal leaves the local
 * value as it was.
 */
#pragma once

#include "game/core/remote/RemoteConfigLoader.h"
#include "game/levels/bots/RemoteBotDifficultyTiers.h"
#include "game/meta/vehicles/VehicleBuildCalculator.h"
#include "game/pvp/PvpConfig.h"
#include "game/pvp/leagues/PvpLeaderboardConfig.h"
#include "game/pvp/leagues/PvpLeaguesConfig.h"
#include "game/pvp/matchmaking/PvpMatchmakingConfig.h"

namespace KV
{

// The publisher's document about duels and leagues. It names levels, projectiles and leagues by their ids.

struct RemotePvpMap
{
    std::string LevelId;
    // Not optional, so a map whose weight was left out looks the same as one with a weight of 0.
    float Weight = 0;
};
BOOST_DESCRIBE_STRUCT(RemotePvpMap, (), (LevelId, Weight))

struct RemotePvpBotProjectile
{
    std::string ProjectileId;
    float Weight = 0;
};
BOOST_DESCRIBE_STRUCT(RemotePvpBotProjectile, (), (ProjectileId, Weight))

struct RemotePvpRepairRank
{
    // An absent duration stays distinct from a duration of zero. The cost below has no such
    // distinction and is 0 in both cases.
    std::optional<TimeSpanData> Duration;
    int FullHardCurrencyCost = 0;
};
BOOST_DESCRIBE_STRUCT(RemotePvpRepairRank, (), (Duration, FullHardCurrencyCost))

struct RemotePvpVictoryReward
{
    // None stands until an item is set, so an entry without an item can be recognised.
    ItemType Item = ItemType::None;
    int Victories = 0;
};
BOOST_DESCRIBE_STRUCT(RemotePvpVictoryReward, (), (Item, Victories))

struct RemotePvpLeagueRewards
{
    // Each list is optional by itself: a league may bring one and leave the other out, and an
    // empty list is not the same as an absent one.
    std::optional<std::vector<RemotePvpVictoryReward>> Rewards;
    std::optional<std::vector<ItemValue>> FixedRewards;
};
BOOST_DESCRIBE_STRUCT(RemotePvpLeagueRewards, (), (Rewards, FixedRewards))

struct RemotePvpConfigData
{
    std::optional<Restrictions> ActivityRestrictions;
    std::optional<float> TurnDurationSeconds, TurnWarningSeconds, SkippedTurnDurationSeconds;
    std::optional<int> MaxSkippedTurns;
    std::optional<float> AbsenceDefeatSeconds;
    std::optional<int> MaxRounds;
    // Unlike the numbers around them, the texts are not optional: one that was left out and one
    // that is empty look alike here.
    std::string ServerScheme, ServerHost;
    std::optional<int> ServerPort;
    std::string ServerKey;
    std::optional<int> ServerTimeoutSeconds, LeagueTableRefreshMinutes;
    std::optional<int> LeaderboardOnlineMinutes, LeaderboardMovingParticipantsPercent;
    std::optional<OrderedMap<std::string, int>> LeagueThresholds;
    // A league can be in three states: no entry at all, an entry without a value, or an entry with
    // rewards. In the last case either of its two lists may still be absent.
    std::optional<OrderedMap<std::string, std::optional<RemotePvpLeagueRewards>>> LeagueRewards;
    std::optional<std::vector<BattleRewardLevel>> RewardLevels;
    std::optional<int> WinTrophies, LossTrophies, WinExperience, LossExperience;
    std::optional<float> TargetWinRate, EarlyTargetWinRate;
    std::optional<int> EarlyMatches;
    std::optional<float> DifficultyStepDown, StartDifficulty;
    std::optional<std::vector<RemoteBotDifficultyTier>> DifficultyTiers;
    std::optional<float> DamageToHealthFactor;
    // Both ends travel in one member, so a range is present or absent as a whole.
    std::optional<RangeValue> PlayableHits;
    std::optional<float> InitialPowerTolerance, MaximumPowerTolerance, HealthTolerance;
    std::optional<int> TrophySpread;
    std::optional<RangeValue> SearchDurationSeconds;
    std::optional<std::vector<RemotePvpBotProjectile>> BotProjectiles;
    std::optional<std::vector<RemotePvpMap>> Maps;
    std::optional<std::vector<RemotePvpRepairRank>> RepairRanks;

    // Only the server's key is marked as secret. A new member of that kind needs its own mark
    // here.
    static void Mark(Marks<RemotePvpConfigData>& marks) { marks[&RemotePvpConfigData::ServerKey].Secret(); }
};
// Boost.Describe knows only the members listed here, so one added to the struct has to be added to
// this list too, or code that walks the description passes over it.
BOOST_DESCRIBE_STRUCT(RemotePvpConfigData, (),
                      (ActivityRestrictions, TurnDurationSeconds, TurnWarningSeconds, SkippedTurnDurationSeconds,
                       MaxSkippedTurns, AbsenceDefeatSeconds, MaxRounds, ServerScheme, ServerHost, ServerPort,
                       ServerKey, ServerTimeoutSeconds, LeagueTableRefreshMinutes, LeaderboardOnlineMinutes,
                       LeaderboardMovingParticipantsPercent, LeagueThresholds, LeagueRewards, RewardLevels, WinTrophies,
                       LossTrophies, WinExperience, LossExperience, TargetWinRate, EarlyTargetWinRate, EarlyMatches,
                       DifficultyStepDown, StartDifficulty, DifficultyTiers, DamageToHealthFactor, PlayableHits,
                       InitialPowerTolerance, MaximumPowerTolerance, HealthTolerance, TrophySpread,
                       SearchDurationSeconds, BotProjectiles, Maps, RepairRanks))

/// Numbers beyond their limits are brought back to them. A member that can't be used is logged and keeps its local
/// value, and all others count.
class RemotePvpConfigLoader : public RemoteConfigLoader<RemotePvpConfigData>
{
public:
    // Keeps references and copies nothing, so all nine objects have to outlive the loader. The
    // order of the parameters matters to readers: first the six that can be changed, then the
    // three that are only consulted.
    RemotePvpConfigLoader(PvpConfig& duels, PvpRewardsConfig& rewards, PvpMatchmakingConfig& matchmaking,
                          PvpLeaguesConfig& leagues, PvpLeaderboardConfig& leaderboard, CombatPowerConfig& power,
                          const PlayerAmmoConfig& ammo, const LevelsConfig& levels, const RemoteConfig& registry)
        : duels(duels), rewards(rewards), matchmaking(matchmaking), leagues(leagues), leaderboard(leaderboard),
          power(power), ammo(ammo), levels(levels), registry(registry)
    {}

    std::string DataSource() const override { return Documents().Pvp; }

protected:
    RemotePvpConfigData GetDefaultConfig() const override;
    void LoadRemoteData(const RemotePvpConfigData& data) override;

private:
    // Each throws an InvalidOperationError that says what is wrong, and has changed nothing then.
    void TakeRestrictions(const Restrictions& restrictions);
    // Like its neighbours it takes the plain value and not the optional one, so absence has to be
    // dealt with before the call. The values of the map are still optional.
    void TakeLeagueRewards(const OrderedMap<std::string, std::optional<RemotePvpLeagueRewards>>& changed);
    void TakeRewardLevels(const std::vector<BattleRewardLevel>& changed);
    void TakePlayableHits(const RangeValue& hits);
    void TakeSearchDuration(const RangeValue& seconds);
    void TakeBotProjectiles(const std::vector<RemotePvpBotProjectile>& changed);
    void TakeMaps(const std::vector<RemotePvpMap>& changed);
    void TakeRepairRanks(const std::vector<RemotePvpRepairRank>& changed);

    PvpConfig& duels;
    PvpRewardsConfig& rewards;
    PvpMatchmakingConfig& matchmaking;
    PvpLeaguesConfig& leagues;
    PvpLeaderboardConfig& leaderboard;
    CombatPowerConfig& power;
    const PlayerAmmoConfig& ammo;
    const LevelsConfig& levels;
    const RemoteConfig& registry;
};

} // namespace KV
