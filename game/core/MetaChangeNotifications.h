#pragma once

#include "game/core/save/DeferredNotifications.h"

namespace KV
{

/// Base of the stores of the player's progress: they tell that something in them is different, once for each change, or
/// once for a whole batch. Who asks instead of listening compares revisions, which count every change at once.
class MetaChangeNotifications
{
public:
    int Revision() const { return revision; }

    NotificationDeferral DeferNotifications() { return NotificationDeferral(notifications); }

    Event<> Changed;

protected:
    void Notify()
    {
        revision++;
        notifications.RaiseOnce(Changed);
    }

private:
    DeferredNotifications notifications;
    int revision = 0;
};

} // namespace KV
