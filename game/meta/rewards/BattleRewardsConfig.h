#pragma once

#include "engine/data/Asset.h"
#include "engine/data/Marks.h"
#include "game/common/UsingEngine.h"
#include "game/core/inventory/ItemValue.h"

#include <span>
#include <string>
#include <vector>

namespace KV
{

/// What battles pay from a level of the player on, up to that of the next row.
struct BattleRewardLevel
{
    int PlayerLevel = 0;
    std::vector<ItemValue> Resources;     // for a win
    std::vector<ItemValue> LossResources; // for a loss

    static void Mark(Marks<BattleRewardLevel>& marks) { marks.Row(); }
};
BOOST_DESCRIBE_STRUCT(BattleRewardLevel, (), (PlayerLevel, Resources, LossResources))

/// Tables of such rows, of which a sound one begins at level 1.
struct BattleRewardLevels
{
    /// The row for this level; below the first one, the first.
    static const BattleRewardLevel& Find(std::span<const BattleRewardLevel> levels, int playerLevel);

    /// What is wrong with a table, or an empty text.
    static std::string GetFault(std::span<const BattleRewardLevel> levels);
};

struct BattleRewardsSettings
{
    std::vector<BattleRewardLevel> Levels = {{1, {{ItemType::SoftCurrency, 100}}, {}}};
    int ExperienceForWin = 70;
    int ExperienceForLoss = 20;

    std::string GetFault() const;
};
BOOST_DESCRIBE_STRUCT(BattleRewardsSettings, (), (Levels, ExperienceForWin, ExperienceForLoss))

class BattleRewardsConfig : public Asset
{
public:
    BattleRewardsSettings Settings;

    std::string GetFault() const { return Settings.GetFault(); }

private:
    BOOST_DESCRIBE_CLASS(BattleRewardsConfig, (Asset), (Settings), (), ())
};

} // namespace KV
