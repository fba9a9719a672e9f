#include "engine/jobs/JobNode.h"

#include "engine/jobs/Workers.h"

#include <algorithm>
#include <condition_variable>

namespace Engine
{

namespace
{

/// The main thread while it waits for a job: others tell it here what it may help with, and when to stop.
struct Helper
{
    std::mutex mutex;
    std::condition_variable changed;
    JobNode* awaited = nullptr;
    std::vector<JobNode*> offered; // held

    void Offer(JobNode& node)
    {
        std::scoped_lock lock(mutex);
        if (!awaited) return;
        node.Hold();
        offered.push_back(&node);
        changed.notify_one();
    }

    void HearOfEnd(const JobNode& node)
    {
        std::scoped_lock lock(mutex);
        if (awaited == &node) changed.notify_one();
    }

    /// Null once the awaited job is done.
    JobNode* Next()
    {
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return awaited->IsDone() || !offered.empty(); });
        if (awaited->IsDone()) return nullptr;
        JobNode* next = offered.back();
        offered.pop_back();
        return next;
    }

    void SetAwaited(JobNode* node)
    {
        std::vector<JobNode*> left;
        {
            std::scoped_lock lock(mutex);
            awaited = node;
            left.swap(offered);
        }
        for (JobNode* job : left)
            job->Release();
    }
};

Helper helper;

} // namespace

/// Long chains go one by one, not by recursion.
void JobNode::Release()
{
    if (holders.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
    std::vector<JobNode*> doomed{this};
    while (!doomed.empty())
    {
        JobNode* node = doomed.back();
        doomed.pop_back();
        for (JobNode* before : node->Before)
            if (before->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) doomed.push_back(before);
        delete node;
    }
}

void JobNode::RunAfter(JobNode& other, int order)
{
    {
        std::scoped_lock lock(other.mutex);
        if (!other.IsDone())
        {
            Hold();
            waitingFor++;
            other.followers.push_back({this, order});
            return;
        }
    }
    if (other.error) TakeError(other.error, BeforeAnyBatch + order);
}

void JobNode::Launch()
{
    if (--waitingFor == 0) Offer(0);
}

void JobNode::Wait()
{
    if (IsDone()) return;
    helper.SetAwaited(this);
    std::vector<JobNode*> chain{this};
    while (!chain.empty())
    {
        JobNode* node = chain.back();
        chain.pop_back();
        if (node->Want()) chain.insert(chain.end(), node->Before.begin(), node->Before.end());
    }
    while (JobNode* next = helper.Next())
        next->Run(true);
    helper.SetAwaited(nullptr);
}

/// False when there is nothing to do, for the jobs before it neither.
bool JobNode::Want()
{
    {
        std::scoped_lock lock(mutex);
        if (isDone || isWanted) return false;
        isWanted = true;
    }
    if (waitingFor == 0) helper.Offer(*this);
    return true;
}

bool JobNode::IsWanted()
{
    std::scoped_lock lock(mutex);
    return isWanted;
}

void JobNode::Run(bool onMainThread)
{
    for (JobNode* node = this; node;)
    {
        JobNode* next = node->RunBatches() ? node->Finish(onMainThread) : nullptr;
        node->Release();
        node = next;
    }
}

bool JobNode::RunBatches()
{
    const int batches = Batches();
    int ended = 0;
    for (int index = nextBatch++; index < batches; index = nextBatch++, ended++)
    {
        if (index >= errorOrder) continue;
        try
        {
            const int first = index * batch;
            work(first, count - first < batch ? count : first + batch);
        }
        catch (...)
        {
            TakeError(std::current_exception(), index);
        }
    }
    return ended > 0 && endedBatches.fetch_add(ended) + ended == batches;
}

/// Returns one job that is ready now, with a hold on it; the others are left to the workers.
JobNode* JobNode::Finish(bool onMainThread)
{
    work = nullptr; // the record's buffers go before anybody hears of the end
    std::vector<Follower> told;
    bool wanted = false;
    {
        std::scoped_lock lock(mutex);
        isDone = true;
        told.swap(followers);
        wanted = isWanted;
    }
    if (wanted) helper.HearOfEnd(*this);
    JobNode* next = nullptr;
    for (const auto& [follower, order] : told)
    {
        if (error) follower->TakeError(error, BeforeAnyBatch + order);
        const bool ready = --follower->waitingFor == 0;
        const bool taken = ready && !next && (!onMainThread || follower->IsWanted());
        if (ready) follower->Offer(taken ? 1 : 0);
        if (taken)
            next = follower;
        else
            follower->Release();
    }
    return next;
}

/// Calls as many workers as the job can use beside the `taken` one, and the main thread if it waits for this job.
void JobNode::Offer(int taken)
{
    const int useful = std::min(Batches(), Workers::Count()) - taken;
    for (int i = 0; i < useful; i++)
    {
        Hold();
        Workers::Call([](void* node) { static_cast<JobNode*>(node)->Run(false); }, this);
    }
    if (Batches() > taken && IsWanted()) helper.Offer(*this);
}

void JobNode::TakeError(const std::exception_ptr& other, int order)
{
    std::scoped_lock lock(mutex);
    if (order >= errorOrder) return;
    errorOrder = order;
    error = other;
}

} // namespace Engine
