#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <string>

namespace KV
{

struct MissionDifficultySaveData
{
    OrderedMap<std::string, float> PoolDifficulties; // from 0 to 1, by the names of opponent pools
};
BOOST_DESCRIBE_STRUCT(MissionDifficultySaveData, (), (PoolDifficulties))

} // namespace KV
