#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/jobs/Jobs.h"

#include <functional>

namespace Cindrel
{

/// How tasks wait for jobs without holding up the frame. Each wait is looked at in six phases of every frame, so it
/// ends soon after the job.
///
///     co_await JobLatency::WaitAsync(counted, token);
///     counted.Complete();                   // at once now, unless the token was cancelled
class JobLatency
{
public:
    /// Until the job is done or the token cancelled. Either is a good end, and no error of the job is thrown: the
    /// caller completes the handle before it reads results, and asks its own token.
    static Engine::Task<> WaitAsync(Engine::JobHandle handle, Engine::Token token = {});

    /// Until the condition is false. It is asked at once, too. Its error is that of the task.
    static Engine::Task<> WaitWhileAsync(std::move_only_function<bool()> shouldWait);
};

} // namespace Cindrel
