#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <functional>
#include <limits>
#include <mutex>
#include <utility>
#include <vector>

namespace Engine
{

/// A job on its way, counted by its handles, by its neighbours in the chain, and by the workers that run it.
class JobNode
{
public:
    using Work = std::move_only_function<void(int first, int last) const>;

    JobNode(Work work, int count, int batch) : work(std::move(work)), count(count), batch(batch) {}

    void Hold() { holders.fetch_add(1, std::memory_order_relaxed); }

    void Release();

    bool IsDone() const { return isDone.load(std::memory_order_acquire); }

    /// Once it is done: its own error, or the one that kept it from running.
    const std::exception_ptr& Error() const { return error; }

    /// To be called before the launch. Of several errors, that of the lowest `order` counts.
    void RunAfter(JobNode& other, int order);

    /// Starts it as soon as all jobs before it are done.
    void Launch();

    /// For the main thread: helps with this job and those before it until this one is done.
    void Wait();

    // The main thread's own notes:
    std::vector<JobNode*> Before; // held; dropped once somebody knows that they are done
    std::int64_t Frame = 0;       // in which it was scheduled
    bool IsKnownDone = false;

private:
    struct Follower
    {
        JobNode* Node; // held
        int Order;
    };

    static constexpr int NoError = std::numeric_limits<int>::max();
    static constexpr int BeforeAnyBatch = std::numeric_limits<int>::min();

    int Batches() const { return count == 0 ? 1 : count / batch + (count % batch != 0); }

    /// Runs this job, and then what becomes ready by it. Takes over one hold.
    void Run(bool onMainThread);
    bool RunBatches(); // true for the one caller that ended the last of them
    JobNode* Finish(bool onMainThread);
    void Offer(int taken);
    bool Want();
    bool IsWanted();
    void TakeError(const std::exception_ptr& other, int order);

    std::atomic<int> holders = 1;
    Work work;
    const int count, batch;
    std::atomic<int> waitingFor = 1; // jobs before it, and the launch
    std::atomic<int> nextBatch = 0;
    std::atomic<int> endedBatches = 0;
    std::atomic<bool> isDone = false;
    std::atomic<int> errorOrder = NoError; // a batch, or below 0 a job before this one

    std::mutex mutex; // guards what follows, until the job is done
    std::vector<Follower> followers;
    std::exception_ptr error;
    bool isWanted = false; // the main thread waits for it
};

} // namespace Engine
