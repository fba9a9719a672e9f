#include "game/common/AsyncOperationLocker.h"

namespace KV
{

void AsyncOperationLocker::Lock()
{
    // Who waits since before the first operation goes on waiting for its end.
    if (++pendingOperations == 1 && unlocked.IsAnswered()) unlocked = {};
}

void AsyncOperationLocker::Unlock()
{
    if (--pendingOperations == 0) unlocked.TrySetResult();
}

} // namespace KV
