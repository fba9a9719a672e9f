#pragma once

#include "engine/data/TypeOf.h"

#include <optional>
#include <string>

namespace KV
{

struct LevelsSaveData
{
    int CompletedCount = 0;

    // The random setup that was drawn last, and for which level.
    int PendingLevelNumber = 0;
    std::optional<std::string> PendingRandomLevelId;
};
BOOST_DESCRIBE_STRUCT(LevelsSaveData, (), (CompletedCount, PendingLevelNumber, PendingRandomLevelId))

} // namespace KV
