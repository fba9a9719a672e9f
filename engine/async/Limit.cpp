/*
 * Puts a time limit on a wait by linking a timed source to the caller's token.
 */
#include "engine/async/Limit.h"

#include "engine/async/Combine.h"

namespace Engine
{

namespace
{

Task<> WaitForEnd(Task<> task, Token token)
{
    co_await TaskEndOrCancel(task, token);
}

} // namespace

Task<bool> EndsWithin(double seconds, Task<> task, Token token)
{
    CancellationSource limit = CancellationSource::Linked({token});
    limit.CancelAfter(seconds, Time::Real);
    const bool hasEnded = co_await UnlessCancelled(WaitForEnd(std::move(task), limit.GetToken()));
    // Either the caller's token or the limit has cancelled the wait; only the former throws.
    if (!hasEnded) token.ThrowIfCancelled();
    co_return hasEnded;
}

} // namespace Engine
