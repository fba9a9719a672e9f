#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <optional>
#include <string>
#include <vector>

namespace KV
{

// A battle in figures, as analytics receive it. The members' names, in snake case, are the names there. What a side
// doesn't have is left out.

struct BattleWeaponAnalyticsData
{
    std::string Id; // of the projectile
    std::optional<int> UpgradeStep;
    std::optional<std::string> UpgradeBlock; // what keeps the player from the next step
    std::optional<int> Cards;
    double ActionDamage = 0; // that one shot can do
    int Shots = 0, ResolvedShots = 0, CancelledShots = 0, Hits = 0;
    std::int64_t Damage = 0;    // that took health from the other side
    std::int64_t RawDamage = 0; // before that health ended
};
BOOST_DESCRIBE_STRUCT(BattleWeaponAnalyticsData, (),
                      (Id, UpgradeStep, UpgradeBlock, Cards, ActionDamage, Shots, ResolvedShots, CancelledShots, Hits,
                       Damage, RawDamage))

struct BattleParticipantAnalyticsData
{
    int HpStart = 0, HpMax = 0, HpEnd = 0;
    std::vector<BattleWeaponAnalyticsData> Weapons;
    OrderedMap<std::string, std::int64_t> DamageTaken; // by where it came from
};
BOOST_DESCRIBE_STRUCT(BattleParticipantAnalyticsData, (), (HpStart, HpMax, HpEnd, Weapons, DamageTaken))

struct BattlePlayerAnalyticsData : BattleParticipantAnalyticsData
{
    std::string TankId;
    int Rank = 0, Stars = 0, Step = 0;
    int Revives = 0;
    std::int64_t RestoredHp = 0;
    OrderedMap<std::string, int> Deaths; // by where they came from
};
BOOST_DESCRIBE_STRUCT(BattlePlayerAnalyticsData, (BattleParticipantAnalyticsData),
                      (TankId, Rank, Stars, Step, Revives, RestoredHp, Deaths))

struct BattleOpponentAnalyticsData : BattleParticipantAnalyticsData
{
    std::string Id;
    bool CanAct = false;
};
BOOST_DESCRIBE_STRUCT(BattleOpponentAnalyticsData, (BattleParticipantAnalyticsData), (Id, CanAct))

/// The player before the battle.
struct BattleProfileAnalyticsData
{
    int PlayerLevel = 0;
    int Wins = 0, Losses = 0;
    int ShotsTotal = 0, HitsTotal = 0;
};
BOOST_DESCRIBE_STRUCT(BattleProfileAnalyticsData, (), (PlayerLevel, Wins, Losses, ShotsTotal, HitsTotal))

struct BattleAnalyticsData
{
    std::vector<std::string> BotConfigs; // how good the opponent is
    int PlayerShots = 0;
    BattleProfileAnalyticsData ProfileBefore;
    BattlePlayerAnalyticsData Player;
    int OpponentCount = 0;
    std::optional<BattleOpponentAnalyticsData> Opponent; // the first one
};
BOOST_DESCRIBE_STRUCT(BattleAnalyticsData, (),
                      (BotConfigs, PlayerShots, ProfileBefore, Player, OpponentCount, Opponent))

} // namespace KV
