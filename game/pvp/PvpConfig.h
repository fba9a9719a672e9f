#pragma once

#include "game/common/TimeValues.h"
#include "game/core/restrictions/IRestriction.h"
#include "game/levels/LevelsConfig.h"
#include "game/levels/bots/Limits.h"
#include "game/meta/rewards/BattleRewardsConfig.h"

namespace KV
{

/// Where duels are fought; heavier places come more often.
struct WeightedLevelConfig
{
    std::shared_ptr<LevelConfig> Level;
    float Weight = 1;

    bool IsValid() const { return Level && IsWeight(Weight); }
};
BOOST_DESCRIBE_STRUCT(WeightedLevelConfig, (), (Level, Weight))

/// How long a vehicle is under repair after a defeat.
struct PvpRepairRank
{
    TimeSpanData Duration{.Days = 1};
    int FullHardCurrencyCost = 20; // of an instant repair right after the defeat; the price falls with the time left
};
BOOST_DESCRIBE_STRUCT(PvpRepairRank, (), (Duration, FullHardCurrencyCost))

/// The rules of duels. Times are seconds where nothing else is said.
class PvpConfig : public Asset
{
public:
    using Asset::Asset;

    Restrictions ActivityRestrictions; // until all pass, there are no duels
    std::vector<WeightedLevelConfig> Maps;

    float TurnDurationSeconds = 30;
    float TurnWarningSeconds = 5;
    float SkippedTurnDurationSeconds = 10; // after a turn that the player let pass; 0 keeps the full one
    int MaxSkippedTurns = 3;               // in a row; then the player's vehicle is destroyed; 0 for any number
    float AbsenceDefeatSeconds = 30;       // away from the game; 0 forgives everything
    int MaxRounds = 50;

    std::vector<PvpRepairRank> RepairRanks{{}}; // from rank 1 on; the last one counts for all higher ranks

    float TargetWinRate = 0.65f;
    float EarlyTargetWinRate = 0.8f; // in the first duels
    int EarlyMatches = 3;
    float DifficultyStepDown = 0.1f; // after a defeat
    float StartDifficulty = 0;

    int Version = 0; // players of different ones don't meet

    // Where the players' vehicles are exchanged. Without a host, the settings of the program decide.
    std::string ServerScheme = "https", ServerHost;
    int ServerPort = 443;
    std::string ServerKey;
    int ServerTimeoutSeconds = 10; // of one request
    int LeagueTableRefreshMinutes = 30;

    bool HasValidMaps() const;

    const PvpRepairRank& GetRepair(int rank) const;

    /// What is wrong with it, or an empty text.
    std::string GetFault() const;

    static void Mark(Marks<PvpConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(PvpConfig, (Asset),
                         (ActivityRestrictions, Maps, TurnDurationSeconds, TurnWarningSeconds,
                          SkippedTurnDurationSeconds, MaxSkippedTurns, AbsenceDefeatSeconds, MaxRounds, RepairRanks,
                          TargetWinRate, EarlyTargetWinRate, EarlyMatches, DifficultyStepDown, StartDifficulty, Version,
                          ServerScheme, ServerHost, ServerPort, ServerKey, ServerTimeoutSeconds,
                          LeagueTableRefreshMinutes),
                         (), ())
};

/// What duels pay.
class PvpRewardsConfig : public Asset
{
public:
    using Asset::Asset;

    std::vector<BattleRewardLevel> RewardLevels{{.PlayerLevel = 1}};
    int WinTrophies = 5;
    int LossTrophies = -1; // nobody falls below 0
    int WinExperience = 70;
    int LossExperience = 20; // nothing for whoever gives up

    const BattleRewardLevel& GetRewardLevel(int playerLevel) const
    {
        return BattleRewardLevels::Find(RewardLevels, playerLevel);
    }

    std::string GetFault() const { return BattleRewardLevels::GetFault(RewardLevels); }

    static void Mark(Marks<PvpRewardsConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(PvpRewardsConfig, (Asset),
                         (RewardLevels, WinTrophies, LossTrophies, WinExperience, LossExperience), (), ())
};

} // namespace KV
