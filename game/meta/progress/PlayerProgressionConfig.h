#pragma once

#include "engine/data/Asset.h"
#include "engine/data/Marks.h"
#include "game/core/inventory/ItemValue.h"

#include <vector>

namespace KV
{

/// What reaching a level pays.
struct PlayerLevelReward
{
    int Level = 0;
    std::vector<ItemValue> Resources;

    static void Mark(Marks<PlayerLevelReward>& marks) { marks.Row(); }
};
BOOST_DESCRIBE_STRUCT(PlayerLevelReward, (), (Level, Resources))

struct PlayerProgressionSettings
{
    int MaxLevel = 0;
    int ExperiencePerLevel = 0;                  // the same for each
    std::vector<PlayerLevelReward> LevelRewards; // ascending

    /// Why the game can't be played with them, or an empty text.
    std::string GetFault() const;
};
BOOST_DESCRIBE_STRUCT(PlayerProgressionSettings, (), (MaxLevel, ExperiencePerLevel, LevelRewards))

class PlayerProgressionConfig : public Asset
{
public:
    PlayerProgressionSettings Settings;

    std::string GetFault() const { return Settings.GetFault(); }

private:
    BOOST_DESCRIBE_CLASS(PlayerProgressionConfig, (Asset), (Settings), (), ())
};

} // namespace KV
