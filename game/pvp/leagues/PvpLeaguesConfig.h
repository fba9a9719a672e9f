#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/data/LocalizedString.h"
#include "engine/ui/Sprite.h"
#include "game/common/ConfigAsset.h"
#include "game/core/inventory/ItemValue.h"

namespace KV
{

enum class PvpLeagueIcon
{
    Rookie,
    Fighter,
    Veteran,
    Elite,
    Master,
    Champion,
    Legend,
    Immortal
};
BOOST_DESCRIBE_ENUM(PvpLeagueIcon, Rookie, Fighter, Veteran, Elite, Master, Champion, Legend, Immortal)

/// As much of an item as so many victories in the campaign bring at the player's level.
struct PvpLeagueReward
{
    ItemType RewardType = ItemType::SoftCurrency;
    int VictoryRewardCount = 1;

    bool operator==(const PvpLeagueReward&) const = default;

    static void Mark(Marks<PvpLeagueReward>& marks) { marks.Row(); }
};
BOOST_DESCRIBE_STRUCT(PvpLeagueReward, (), (RewardType, VictoryRewardCount))

class PvpLeagueConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    LocalizedString DisplayName;
    int TrophyThreshold = 0;     // with so many trophies one is in it
    int DefaultTopPercent = 100; // of all players who get so far, as long as the server doesn't know better
    PvpLeagueIcon Icon = PvpLeagueIcon::Rookie;
    Color Ground{0.2f, 0.2f, 0.2f}; // of its piece of the road

    // Both are paid once, when the player first gets here.
    std::vector<PvpLeagueReward> Rewards;
    std::vector<ItemValue> FixedRewards;

    /// Its picture.
    std::shared_ptr<Sprite> Emblem() const;

private:
    BOOST_DESCRIBE_CLASS(PvpLeagueConfig, (ConfigAsset),
                         (DisplayName, TrophyThreshold, DefaultTopPercent, Icon, Ground, Rewards, FixedRewards), (), ())
};

/// The leagues, from the lowest to the highest. The first begins at 0 trophies.
class PvpLeaguesConfig : public ConfigsAsset<PvpLeagueConfig>
{
public:
    int Count() const { return static_cast<int>(Configs.size()); }

    PvpLeagueConfig& operator[](int index) const { return *Configs.at(static_cast<std::size_t>(index)); }

    /// The league of a player with so many trophies.
    int IndexOf(int trophies) const;

    bool IsLast(int index) const { return index >= Count() - 1; }

    /// How many trophies lead from this league to the next one; 1 in the last.
    int GetWidth(int index) const;

    struct Progress
    {
        float Share = 1;
        std::string Text; // "82 / 150"
    };

    /// How far somebody has come from this league to the next one. Nothing lies beyond the last.
    Progress GetProgress(int index, int trophies) const;

    /// New thresholds by the ids of leagues; the others keep theirs. False, with an error in the log, when they
    /// wouldn't start at 0 and grow: then nothing changes.
    bool TryApplyThresholds(const OrderedMap<std::string, int>& thresholds);

    /// What is wrong with it, or an empty text.
    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(PvpLeaguesConfig, (ConfigsAsset<PvpLeagueConfig>), (), (), ())
};

} // namespace KV
