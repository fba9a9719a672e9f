#pragma once

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Seconds of the battle's time, none at all for 0. False when it was cancelled.
inline Task<bool> PauseAsync(float seconds, Token token)
{
    if (seconds > 0) return UnlessCancelled(Delay(seconds, std::move(token)));
    return !token.IsCancelled();
}

} // namespace KV
