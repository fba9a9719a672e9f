#pragma once

#include "engine/core/OrderedMap.h"

#include <boost/describe/class.hpp>
#include <cstdint>

namespace KV
{

struct InventorySaveData
{
    Engine::OrderedMap<std::uint8_t, int> Items; // how many of each type, by its number
};

BOOST_DESCRIBE_STRUCT(InventorySaveData, (), (Items))

} // namespace KV
