#include "game/core/DeferredNotifications.h"

#include "engine/core/Log.h"

namespace KV
{

void DeferredNotifications::Tell(std::function<void()> notification)
{
    if (IsDeferring())
        pending.push_back(std::move(notification));
    else
        notification();
}

void DeferredNotifications::End() noexcept
{
    if (--depth > 0) return;
    for (const auto& notification : std::exchange(pending, {}))
        Engine::LogErrors([&] { notification(); });
}

} // namespace KV
