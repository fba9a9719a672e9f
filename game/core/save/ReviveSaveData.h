#pragma once

#include "engine/data/TypeOf.h"

#include <optional>

namespace KV
{

struct ReviveSaveData
{
    std::optional<int> GamesSinceRevive; // none before the first revive
};
BOOST_DESCRIBE_STRUCT(ReviveSaveData, (), (GamesSinceRevive))

} // namespace KV
