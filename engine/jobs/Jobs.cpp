/*
 * Turns work into counted nodes and passes questions and waits on to them. Start and Combine make
 * a node, link it to the jobs before it and only then launch it, since links have to precede the
 * launch. Once IsCompleted or Wait finds a job done, Know marks its chain and gives back the holds
 * that the links took.
 */
#include "engine/jobs/Jobs.h"

#include "engine/core/Clock.h"
#include "engine/core/Errors.h"
#include "engine/jobs/JobNode.h"
#include "engine/jobs/Workers.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <string>
#include <vector>

namespace Engine
{

namespace
{

// Refreshed by each call of SteppedClock, so Timestamp needs no clock.
std::atomic<bool> timeIsStepped = false; // as workers know it

const Clock* SteppedClock()
{
    const Clock* clock = Clock::Find();
    if (clock && !clock->IsStepped()) clock = nullptr;
    timeIsStepped = clock != nullptr;
    return clock;
}

/// The main thread has seen that the job is done: nobody needs its chain any more.
void Know(JobNode& job)
{
    if (job.IsKnownDone) return;
    std::vector<JobNode*> chain{&job};
    // Each node in the list carries one hold for the loop to give back: Link took those in Before,
    // this one is for the job itself.
    job.Hold();
    while (!chain.empty())
    {
        JobNode* node = chain.back();
        chain.pop_back();
        node->IsKnownDone = true;
        chain.insert(chain.end(), node->Before.begin(), node->Before.end());
        node->Before.clear();
        node->Release();
    }
}

/// Links the job to one before it, if anybody can still ask about that one or has to wait for it.
void Link(JobNode& job, JobNode& before, int order, const Clock* stepped)
{
    job.RunAfter(before, order);
    // In stepped time a done job of the present frame stays linked. Completing the later job then
    // marks it as known too, whether or not a worker had already ended it by now.
    const bool forgotten = before.IsKnownDone || (before.IsDone() && (!stepped || before.Frame < stepped->Frame()));
    if (forgotten) return;
    before.Hold();
    job.Before.push_back(&before);
}

} // namespace

JobHandle::JobHandle(const JobHandle& other) : node(other.node)
{
    if (node) node->Hold();
}

JobHandle::~JobHandle()
{
    if (node) node->Release();
}

bool JobHandle::IsCompleted() const
{
    if (!node || node->IsKnownDone) return true;
    if (const Clock* clock = SteppedClock())
    {
        if (node->Frame == clock->Frame()) return false;
        node->Wait();
    }
    if (!node->IsDone()) return false;
    Know(*node);
    return true;
}

void JobHandle::Complete() const
{
    Wait();
    if (node && node->Error()) std::rethrow_exception(node->Error());
}

void JobHandle::Wait() const
{
    if (!node) return;
    node->Wait();
    Know(*node);
}

JobHandle Jobs::Start(Work work, int count, int batch, const JobHandle& after)
{
    if (count < 0) throw ArgumentOutOfRangeError("count", std::to_string(count));
    const Clock* stepped = SteppedClock();
    // The node divides by the batch, so it is at least 1: 100 indices in batches of 16 make 7
    // batches.
    JobHandle job(new JobNode(std::move(work), count, std::max(batch, 1)));
    if (stepped) job.node->Frame = stepped->Frame();
    if (after.node) Link(*job.node, *after.node, 0, stepped);
    job.node->Launch();
    return job;
}

JobHandle Jobs::Combine(std::span<const JobHandle> handles)
{
    const auto matters = [](const JobHandle& handle) {
        // A job known to be done still matters if it failed, since its error has to reach the
        // combination.
        return handle.node && !(handle.node->IsKnownDone && !handle.node->Error());
    };
    const auto first = std::ranges::find_if(handles, matters);
    if (first == handles.end()) return {};
    if (std::none_of(first + 1, handles.end(), matters)) return *first;

    const Clock* stepped = SteppedClock();
    JobHandle all(new JobNode([](int, int) {}, 1, 1));
    int order = 0;
    for (const JobHandle& handle : handles)
    {
        if (!matters(handle)) continue;
        Link(*all.node, *handle.node, order++, stepped);
        // Jobs of frames 5 and 7 give 7, so in stepped time the combination isn't complete in
        // frame 7 unless somebody completed it.
        all.node->Frame = std::max(all.node->Frame, handle.node->Frame);
    }
    all.node->Launch();
    return all;
}

int Jobs::WorkerCount()
{
    return Workers::Count();
}

void Jobs::SetWorkerCount(int count)
{
    Workers::SetCount(count);
}

int Jobs::MaxWorkerCount()
{
    return Workers::MaxCount();
}

std::int64_t Jobs::Timestamp()
{
    if (timeIsStepped) return 0;
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::duration<std::int64_t, std::ratio<1, Clock::TicksPerSecond>>>(now)
        .count();
}

} // namespace Engine
