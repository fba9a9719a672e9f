#pragma once

#include "engine/data/TypeOf.h"
#include "game/core/inventory/ItemValue.h"

#include <optional>
#include <vector>

namespace KV
{

/// Levels that the player has gained and not yet been congratulated on.
struct PlayerLevelUpSnapshot
{
    int PreviousLevel = 0, Level = 0;
    std::vector<ItemValue> Resources; // what all of them pay together, one of each kind

    bool operator==(const PlayerLevelUpSnapshot&) const = default;
};
BOOST_DESCRIBE_STRUCT(PlayerLevelUpSnapshot, (), (PreviousLevel, Level, Resources))

struct PlayerProgressionSaveData
{
    int Level = 0;
    std::int64_t Experience = 0; // since that level
    std::optional<PlayerLevelUpSnapshot> PendingLevelUp;
};
BOOST_DESCRIBE_STRUCT(PlayerProgressionSaveData, (), (Level, Experience, PendingLevelUp))

} // namespace KV
