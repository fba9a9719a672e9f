/*
 * Repeats a call after each second of unscaled time in a forgotten coroutine, until the
 * subscription cancels its token.
 */
#include "engine/async/EverySecond.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"

namespace Engine
{

static Task<> CallAsync(std::move_only_function<void()> call, Token token)
{
    // An error thrown by the call ends the loop for good, and Forget logs it.
    while (co_await UnlessCancelled(Delay(1, token, Time::Unscaled)))
        call();
}

Subscription EverySecond(std::move_only_function<void()> call)
{
    CancellationSource source;
    Forget(CallAsync(std::move(call), source.GetToken()));
    return Subscription([source = std::move(source)]() mutable { source.Cancel(); });
}

} // namespace Engine
