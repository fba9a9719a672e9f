/*
 * Picks the collection of graphics states that fits the device and warms it up in a job beside the
 * start-up. BeginWarmUp starts the job and a coroutine that waits for it; CompleteWarmUp ends the
 * job and logs the result. Dispose may come first and then does the completing itself.
 */
#include "game/lighting/warmup/GraphicsStateWarmup.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr std::string_view LogTag = "[GraphicsStateWarmup]";
constexpr std::int64_t TicksPerMillisecond = 10'000;

} // namespace

Task<> GraphicsStateWarmup::OnEntryPointLoading()
{
    // Hands back a task of its own, not completion: the barrier waits for that one later.
    BeginWarmUp();
    return {};
}

void GraphicsStateWarmup::BeginWarmUp()
{
    if (isDisposed || isRunning) return;
    // Empty entries are passed over, and the first collection that fits wins, so the order in the
    // config counts.
    const auto found = std::ranges::find_if(config->Collections,
                                            [](const auto& candidate) { return candidate && candidate->FitsDevice(); });
    if (found == config->Collections.end())
        return Log::Info(fmt::format("{} No collection for {} {}", LogTag, GraphicsStateCollection::PlatformNow(),
                                     GraphicsStateCollection::InterfaceNow()));
    if (!GraphicsStateCollection::CanWarmUp())
        return Log::Info(fmt::format("{} Skipped: parallel pipeline state creation is not supported", LogTag));

    collection = *found;
    startTicks = Jobs::Timestamp();
    warming = collection->WarmUp();
    // Must be set before the wait begins, since CompleteWarmUp does nothing without it.
    isRunning = true;
    completion = WaitForJob(lifetime.GetToken());
}

Task<> GraphicsStateWarmup::WaitForJob(Token token)
{
    if (co_await UnlessCancelled(WaitUntil([this] { return warming.IsCompleted(); }, token))) CompleteWarmUp();
}

/// A driver that refuses is no reason to end the start: the shaders are compiled at their first draw then.
void GraphicsStateWarmup::CompleteWarmUp()
{
    // Both the coroutine and Dispose come here; the exchange lets the first complete and log, and
    // the other leave.
    if (!std::exchange(isRunning, false)) return;
    LogErrors([&] { warming.Complete(); });
    Log::Info(fmt::format("{} Warmed {} of {} states from {} in {} ms", LogTag, collection->WarmedCount(),
                          collection->States.size(), collection->Name(),
                          (Jobs::Timestamp() - startTicks) / TicksPerMillisecond));
}

void GraphicsStateWarmup::Dispose()
{
    if (std::exchange(isDisposed, true)) return;
    // Finishes the job before the token is cancelled, so a waiter that still wakes finds isRunning
    // false.
    CompleteWarmUp();
    lifetime.Cancel();
}

} // namespace KV
