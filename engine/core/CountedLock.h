#pragma once

#include "engine/core/Observable.h"
#include "engine/core/Subscription.h"

#include <memory>

namespace Engine
{

/// A state that several parties may want at the same time. It lasts until the last of them lets go:
///
///     lock = hand.MovementLock.Acquire();
class CountedLock
{
public:
    /// Held as long as the subscription lives. It may outlive the lock.
    [[nodiscard]] Subscription Acquire();

    const ReadOnly<bool>& IsHeld() const { return held; }

private:
    std::shared_ptr<int> holders = std::make_shared<int>(0);
    Observable<bool> held{false};
};

} // namespace Engine
