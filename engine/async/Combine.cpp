/*
 * Waits for the end of tasks rather than for their results, so that outcomes can be compared
 * before anything is thrown. The end of a task or a cancellation resumes the waiting frame inside
 * its own call, so a wait for both must give up the one that didn't come.
 */
#include "engine/async/Combine.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/Ref.h"

#include <algorithm>

namespace Engine
{

namespace
{

/// Waits until one of several tasks has ended, and says which.
class FirstEnd
{
public:
    explicit FirstEnd(const std::vector<Task<>>& tasks) : tasks(tasks), waiters(tasks.size()) {}

    // A task without a state counts as done, so await_suspend is reached only when every task can
    // be awaited.
    bool await_ready() const { return tasks.empty() || std::ranges::any_of(tasks, &Task<>::IsDone); }

    void await_suspend(std::coroutine_handle<> frame)
    {
        for (std::size_t i = 0; i < tasks.size(); i++)
        {
            waiters[i].Frame = frame;
            tasks[i].Await(waiters[i]);
        }
    }

    // The lowest index wins when several have ended: with tasks 1 and 2 done it is 1. An empty
    // list gives 0.
    int await_resume() const { return static_cast<int>(std::ranges::find_if(tasks, &Task<>::IsDone) - tasks.begin()); }

private:
    const std::vector<Task<>>& tasks;
    std::vector<Waiter> waiters;
};

Task<> LogFailure(Task<> task, Ref<const Living> context)
{
    co_await TaskEnd(task);
    if (task.IsFailed()) Log::Exception(task.Failure(), context.Get());
}

} // namespace

Task<bool> UnlessCancelled(Task<> task)
{
    co_await TaskEnd(task);
    if (task.IsCancelled()) co_return false;
    task.Result();
    co_return true;
}

bool TaskEndOrCancel::await_ready()
{
    // Asked first, so that a cancellation wins over a task that has ended, and Listen doesn't get
    // a cancelled token, whose listeners have already been called.
    isCancelled = token.IsCancelled();
    return isCancelled || TaskEnd::await_ready();
}

void TaskEndOrCancel::await_suspend(std::coroutine_handle<> frame)
{
    TaskEnd::await_suspend(frame);
    token.Listen(*this);
}

void TaskEndOrCancel::OnCancelled()
{
    isCancelled = true;
    // Otherwise the task's end would resume the frame a second time. Resuming comes last, because
    // it may destroy this object.
    waiter.Leave();
    waiter.Frame.resume();
}

void TaskEndOrCancel::await_resume()
{
    CancelListener::Leave();
    if (isCancelled) throw Cancelled();
}

Task<> CleanUpAfter(Task<> ended, Cleanup cleanup)
{
    const bool isGood = !ended.IsCancelled() && !ended.IsFailed();
    try
    {
        co_await cleanup();
    }
    catch (const Cancelled&)
    {
        // After a bad task a cancelled clean-up is dropped without a log entry.
        if (isGood) throw;
    }
    catch (...)
    {
        if (isGood) throw;
        Log::Exception(std::current_exception());
    }
}

Task<> WhenAll(std::vector<Task<>> tasks)
{
    for (const Task<>& task : tasks)
        co_await TaskEnd(task);
    // A pass of its own lets a failure win over an earlier cancellation: when task 0 is cancelled
    // and task 1 failed, the error of task 1 is thrown.
    for (const Task<>& task : tasks)
        if (task.IsFailed()) task.Result();
    for (const Task<>& task : tasks)
        task.Result();
}

Task<int> WhenAny(std::vector<Task<>> tasks)
{
    co_return co_await FirstEnd(tasks);
}

void Forget(Task<> task, const Living* context)
{
    if (task.IsDone() && !task.IsFailed()) return;
    (void)LogFailure(std::move(task), context);
}

} // namespace Engine
