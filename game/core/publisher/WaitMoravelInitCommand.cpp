/*
 * Waits until the SDK is initialized or 15 seconds are over. The caller isn't told which came
 * first, so who needs the SDK must ask it.
 */
#include "game/core/publisher/WaitMoravelInitCommand.h"

#include "engine/async/Waits.h"
#include "game/common/CancellationScope.h"
#include "partners/MoravelSdk.h"

namespace KV
{

Task<> WaitMoravelInitCommand::ExecuteAsync()
{
    const CancellationScope waits; // ends the slower one
    co_await WhenAny(Delay(MaxWaitTime, waits.GetToken()),
                     WaitUntil([] { return Partners::MoravelSdk::Current().IsInitialized(); }, waits.GetToken()));
}

} // namespace KV
