/*
 * Counts nested scopes down; the last takes the held list and runs it in order.
 */
#include "game/core/DeferredNotifications.h"

namespace KV
{

void DeferredNotifications::End() noexcept
{
    if (--depth > 0) return;
    for (auto& notification : std::exchange(pending, {}))
        notification();
}

} // namespace KV
