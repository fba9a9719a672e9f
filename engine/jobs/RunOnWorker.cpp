/*
 * Schedules the work as a job, looks at it once a frame until it has ended, then completes it.
 */
#include "engine/jobs/RunOnWorker.h"

#include "engine/async/Waits.h"
#include "engine/jobs/Jobs.h"

namespace Engine
{

namespace
{

struct AnyWork
{
    std::function<void()> Work;

    void Execute() const { Work(); }
};

} // namespace

Task<> RunOnWorker(std::function<void()> work)
{
    const JobHandle job = Jobs::Schedule(AnyWork{std::move(work)});
    co_await WaitUntil([job] { return job.IsCompleted(); }, {}, Phase::Initialization);
    // The job has ended by now, so this holds up no frame.
    job.Complete();
}

} // namespace Engine
