/*
 * Counts the holders in an integer that the lock shares with its subscriptions, and changes the
 * flag only when the first one comes or the last one goes.
 */
#include "engine/core/CountedLock.h"

namespace Engine
{

namespace
{

constexpr std::string_view ListenerFailed = "A listener of a lock failed: {0}";

} // namespace

Subscription CountedLock::Acquire()
{
    // A listener may end the lock.
    const std::shared_ptr<int> holders = this->holders;
    Observable<bool> held = this->held;
    if (++*holders == 1) held.SetEach(ListenerFailed, true);
    return Subscription([holders, held]() mutable {
        if (--*holders == 0) held.SetEach(ListenerFailed, false);
    });
}

} // namespace Engine
