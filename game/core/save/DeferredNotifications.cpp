/*
 * Tells held notifications when the last scope closes, from a detached list, so listeners may
 * defer anew.
 */
#include "game/core/save/DeferredNotifications.h"

namespace KV
{

void DeferredNotifications::End() noexcept
{
    if (--depth > 0) return;
    for (Pending& notification : std::exchange(pending, {}))
        notification.Tell();
}

} // namespace KV
