#pragma once

#include "engine/core/OrderedSet.h"
#include "engine/data/TypeOf.h"

#include <string>

namespace KV
{

struct TutorialSaveData
{
    OrderedSet<std::string> Completed; // lessons, by id
};
BOOST_DESCRIBE_STRUCT(TutorialSaveData, (), (Completed))

} // namespace KV
