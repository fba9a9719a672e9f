#pragma once

#include "engine/core/Event.h"
#include "engine/core/Observable.h"
#include "game/common/UsingEngine.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

namespace KV
{

/// Lets a store change at once and tell of it later. Scopes nest; when the outermost ends, everything that was held
/// back is told in its order. Services open one on each store that they touch, change, save, and let them close.
///
///     const NotificationDeferral deferral = inventory.DeferNotifications();
///
/// The store itself raises its events through this, whether somebody holds them back or not. What was held back is told
/// when nobody can be stopped by an error any more: that of a listener is logged, and the others hear of it.
class DeferredNotifications
{
public:
    bool IsDeferring() const { return depth > 0; }

    template <class... Args>
    void Raise(Event<Args...>& event, std::type_identity_t<Args>... args)
    {
        if (!IsDeferring()) return event.Raise(args...);
        pending.push_back(
            {nullptr, [&event, ... args = std::move(args)] { event.RaiseEach(ListenerFailed, args...); }});
    }

    /// For those who only want to know that something is different: a batch of changes tells them once.
    void RaiseOnce(Event<>& event)
    {
        if (!IsDeferring()) return event.Raise();
        if (!IsPending(&event)) pending.push_back({&event, [&event] { event.RaiseEach(ListenerFailed); }});
    }

    template <class T>
    void Notify(Observable<T> value)
    {
        if (!IsDeferring()) return value.Notify();
        pending.push_back({nullptr, [value]() mutable { value.NotifyEach(ListenerFailed); }});
    }

    template <class T>
    void NotifyOnce(Observable<T> value)
    {
        if (!IsDeferring()) return value.Notify();
        const void* variable = value.Any().get();
        if (!IsPending(variable))
            pending.push_back({variable, [value]() mutable { value.NotifyEach(ListenerFailed); }});
    }

private:
    friend class NotificationDeferral;

    static constexpr std::string_view ListenerFailed = "A listener to the player's progress failed: {0}";

    struct Pending
    {
        const void* Once; // whom it tells, where once is enough
        std::move_only_function<void()> Tell;
    };

    void Begin() { depth++; }

    void End() noexcept;

    bool IsPending(const void* once) const { return std::ranges::count(pending, once, &Pending::Once) > 0; }

    int depth = 0;
    std::vector<Pending> pending;
};

/// Holds notifications back until it goes, perhaps while an error passes through.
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
