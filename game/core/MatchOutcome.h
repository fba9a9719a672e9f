/*
 * Names how a battle stands and why it ended, with the names readable at run time.
 */
#pragma once

#include "game/common/UsingEngine.h"

#include <boost/describe/enum.hpp>
#include <cstdint>

namespace KV
{

enum class MatchOutcome : std::uint8_t
{
    InProgress,
    PlayerWon,
    PlayerLost
};
// A new value must be listed here too, or reflection misses it.
BOOST_DESCRIBE_ENUM(MatchOutcome, InProgress, PlayerWon, PlayerLost)

enum class MatchEndReason : std::uint8_t
{
    None,
    Elimination,
    RoundLimit,
    Absence // the player stayed away
};
BOOST_DESCRIBE_ENUM(MatchEndReason, None, Elimination, RoundLimit, Absence)

} // namespace KV
