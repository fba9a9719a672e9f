#pragma once

#include "engine/async/CompletionSource.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lets others wait until none of several operations runs any more. A new one counts as busy: waits end with the first
/// operation, so nobody is let through before it has begun.
class AsyncOperationLocker
{
public:
    void Lock();

    /// Once for each Lock. The last one resumes those who wait, inside the call; they may lock again at once.
    void Unlock();

    /// Done when nothing runs; not cancelled by anybody.
    Task<> WaitUnlockAsync() const { return unlocked.GetTask(); }

private:
    CompletionSource<> unlocked;
    int pendingOperations = 0;
};

} // namespace KV
