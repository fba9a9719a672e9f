#pragma once

#include "game/common/UsingEngine.h"

#include <string>

namespace KV
{

/// The id that players copy and send around, to support and to friends. It is made from the secret by which this
/// installation signs in, and doesn't lead back to it.
class PlayerIdProvider
{
public:
    PlayerIdProvider();

    /// 16 hexadecimal digits.
    const std::string& PlayerId() const { return playerId; }

private:
    std::string playerId;
};

} // namespace KV
