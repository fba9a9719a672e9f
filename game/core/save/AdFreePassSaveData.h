#pragma once

#include "engine/data/TypeOf.h"

#include <cstdint>

namespace KV
{

struct AdFreePassSaveData
{
    std::int64_t ExpiresAtUtcTicks = 0; // 0: there was none yet
};
BOOST_DESCRIBE_STRUCT(AdFreePassSaveData, (), (ExpiresAtUtcTicks))

} // namespace KV
