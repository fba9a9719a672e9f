#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace KV
{

/// Lets a store change at once and tell of it later. Scopes nest; when the outermost ends, everything that was held
/// back is told in its order. Services open one on each store that they touch, change, save, and let them close.
///
///     const NotificationDeferral deferral = inventory.DeferNotifications();
class DeferredNotifications
{
public:
    bool IsDeferring() const { return depth > 0; }

    /// Tells at once, or holds it back.
    void Tell(std::function<void()> notification);

private:
    friend class NotificationDeferral;

    void Begin() { depth++; }

    void End() noexcept;

    int depth = 0;
    std::vector<std::function<void()>> pending;
};

/// Holds notifications back until it goes. It may close while an error passes through, so what listeners throw then is
/// logged, and the others are still told.
class [[nodiscard]] NotificationDeferral
{
public:
    explicit NotificationDeferral(DeferredNotifications& notifications) : notifications(&notifications)
    {
        notifications.Begin();
    }

    NotificationDeferral(NotificationDeferral&& other) noexcept
        : notifications(std::exchange(other.notifications, nullptr))
    {}

    ~NotificationDeferral() { Dispose(); }

    /// Ends it early; later calls do nothing.
    void Dispose()
    {
        if (DeferredNotifications* held = std::exchange(notifications, nullptr)) held->End();
    }

private:
    DeferredNotifications* notifications;
};

} // namespace KV
