#pragma once

#include "game/common/UsingEngine.h"

#include <cstdint>
#include <string>

namespace KV
{

/// How the game writes amounts, in the player's language: 9999, 12.3K, 1M, 2.5B.
class CompactNumberFormatter
{
public:
    /// At most so many decimals, up to 9. Further ones are cut off, never rounded: nobody sees more than he has.
    static std::string Format(std::int64_t value, int decimals);
};

} // namespace KV
