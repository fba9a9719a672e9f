#pragma once

#include "game/common/UsingEngine.h"

#include <boost/describe/enum.hpp>

namespace KV
{

/// What became of the player's wish to improve something.
enum class MetaOperationResult
{
    Succeeded,
    NotOwned,
    Maxed,
    InsufficientResources,
    InvalidSelection,
    Busy,
    LevelLocked,
    MissingCards
};
BOOST_DESCRIBE_ENUM(MetaOperationResult, Succeeded, NotOwned, Maxed, InsufficientResources, InvalidSelection, Busy,
                    LevelLocked, MissingCards)

} // namespace KV
