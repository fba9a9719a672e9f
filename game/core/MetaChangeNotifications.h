#pragma once

#include "game/core/DeferredNotifications.h"

namespace KV
{

/// How a store of the player's progress tells that something in it is different: once for each change, or once for a
/// whole batch. Who asks instead of listening compares revisions, which count every change at once.
class MetaChangeNotifications
{
public:
    void Notify()
    {
        revision++;
        notifications.RaiseOnce(Changed);
    }

    int Revision() const { return revision; }

    NotificationDeferral Defer() { return NotificationDeferral(notifications); }

    Event<> Changed;

private:
    DeferredNotifications notifications;
    int revision = 0;
};

} // namespace KV
