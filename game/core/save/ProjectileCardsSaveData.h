#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <string>

namespace KV
{

struct ProjectileCardsLineSaveData
{
    int Stock = 0;               // cards that aren't spent yet
    bool CatchUpGranted = false; // has had its one-time help

    bool operator==(const ProjectileCardsLineSaveData&) const = default;
};
BOOST_DESCRIBE_STRUCT(ProjectileCardsLineSaveData, (), (Stock, CatchUpGranted))

struct ProjectileCardsSaveData
{
    bool Activated = false;
    int TopUpRevision = 0; // of the settings to which the help belongs
    OrderedMap<std::string, ProjectileCardsLineSaveData> Lines;
};
BOOST_DESCRIBE_STRUCT(ProjectileCardsSaveData, (), (Activated, TopUpRevision, Lines))

} // namespace KV
