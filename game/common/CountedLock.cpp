/*
 * Counts holders and tells listeners only when the first comes and the last goes.
 */
#include "game/common/CountedLock.h"

namespace KV
{

namespace
{

constexpr std::string_view ListenerFailed = "A listener of a lock failed: {0}";

} // namespace

Subscription CountedLock::Acquire()
{
    if (++*holders == 1) held.SetEach(ListenerFailed, true);
    // The release works on captured copies, not through `this`.
    return Subscription([holders = holders, held = held]() mutable {
        if (--*holders == 0) held.SetEach(ListenerFailed, false);
    });
}

} // namespace KV
