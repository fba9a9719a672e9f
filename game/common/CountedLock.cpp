#include "game/common/CountedLock.h"

#include "engine/core/Log.h"

namespace KV
{

Subscription CountedLock::Acquire()
{
    if (++*holders == 1) held.Set(true);
    return Subscription([holders = holders, held = held]() mutable {
        if (--*holders == 0) LogErrors([&] { held.Set(false); });
    });
}

} // namespace KV
