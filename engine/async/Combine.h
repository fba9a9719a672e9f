#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"

#include <functional>
#include <vector>

namespace Engine
{

/// How a task ended, to be looked at now and thrown later.
template <class T = void>
class Outcome
{
public:
    Outcome() = default;

    explicit Outcome(Task<T> ended) : task(std::move(ended)) {}

    bool HasValue() const { return !IsCancelled() && !IsFailed(); }

    bool IsCancelled() const { return task.IsCancelled(); }

    bool IsFailed() const { return task.IsFailed(); }

    /// The error, or null.
    std::exception_ptr Failure() const { return task.Failure(); }

    T Value() const { return task.Result(); }

    /// Throws what the task threw, and nothing after a value.
    void Rethrow() const { Task<>(task).Result(); }

private:
    Task<T> task;
};

/// False after a cancellation. Failures still throw. Nothing is thrown for the cancellation itself, so this is the way
/// to write loops that are cancelled every few frames.
Task<bool> UnlessCancelled(Task<> task);

/// Empty after a cancellation.
template <class T>
    requires(!std::is_void_v<T>)
Task<std::optional<T>> UnlessCancelled(Task<T> task)
{
    co_await TaskEnd(task);
    if (task.IsCancelled()) co_return std::nullopt;
    co_return co_await std::move(task);
}

/// Never throws.
template <class T>
Task<Outcome<T>> Settle(Task<T> task)
{
    co_await TaskEnd(task);
    co_return Outcome<T>(std::move(task));
}

/// Waits for a task's end or a cancellation, whichever is first; the latter is thrown.
class TaskEndOrCancel : public TaskEnd<AnyTask>, private CancelListener
{
public:
    TaskEndOrCancel(const AnyTask& task, const Token& token) : TaskEnd(task), token(token) {}

    bool await_ready();
    void await_suspend(std::coroutine_handle<> frame);
    void await_resume();

private:
    void OnCancelled() override;

    const Token& token;
    bool isCancelled = false;
};

/// The token ends this wait, the work goes on.
template <class T>
Task<T> Abandonable(Task<T> task, Token token)
{
    co_await TaskEndOrCancel(task, token);
    co_return co_await std::move(task);
}

/// What Finally calls: any function without parameters. What it returns, if anything, is a task.
class Cleanup
{
public:
    template <std::invocable Call>
    Cleanup(Call call)
        : call([call = std::move(call)]() mutable -> Task<> {
              if constexpr (std::is_void_v<std::invoke_result_t<Call&>>)
              {
                  call();
                  return {};
              }
              else
                  return call();
          })
    {}

    Task<> operator()() { return call(); }

private:
    std::move_only_function<Task<>()> call;
};

Task<> CleanUpAfter(Task<> ended, Cleanup cleanup);

/// However the task ends, `cleanup` is called, and the task that it returns awaited; then the first task's outcome
/// counts. A failing clean-up throws only after a good task, otherwise it is logged.
///
///     co_await Finally(ShowResult(result), [this] { return frame.HideAll(); });
template <class T>
Task<T> Finally(Task<T> task, Cleanup cleanup)
{
    co_await TaskEnd(task);
    co_await CleanUpAfter(task, std::move(cleanup));
    co_return co_await std::move(task);
}

/// Waits until all have ended. Then the first failure in the order of the list counts, else a cancellation, else the
/// values.
Task<> WhenAll(std::vector<Task<>> tasks);

template <class T>
    requires(!std::is_void_v<T>)
Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks)
{
    co_await WhenAll(std::vector<Task<>>(tasks.begin(), tasks.end()));
    std::vector<T> values;
    values.reserve(tasks.size());
    for (Task<T>& task : tasks)
        values.push_back(co_await std::move(task));
    co_return values;
}

/// The same for tasks of different kinds; ask them for their results afterwards.
template <std::convertible_to<Task<>>... Tasks>
Task<> WhenAll(Tasks... tasks)
{
    return WhenAll(std::vector<Task<>>{std::move(tasks)...});
}

/// The index of the first task that ends, in whatever way. The others run on.
Task<int> WhenAny(std::vector<Task<>> tasks);

template <std::convertible_to<Task<>>... Tasks>
Task<int> WhenAny(Tasks... tasks)
{
    return WhenAny(std::vector<Task<>>{std::move(tasks)...});
}

/// For a task that nobody awaits: a cancellation is silent, an error is logged with the given object.
void Forget(Task<> task, const Living* context = nullptr);

} // namespace Engine
