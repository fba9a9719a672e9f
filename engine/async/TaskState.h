#pragma once

#include "engine/async/Link.h"
#include "engine/async/Pool.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>
#include <coroutine>
#include <exception>
#include <optional>

namespace Engine
{

/// A suspended coroutine in the list of those that wait for a task.
struct Waiter : Link
{
    std::coroutine_handle<> Frame;
};

/// What a task's holders share. Whoever does the work notes the outcome first and publishes it last.
class TaskState : public Pooled
{
public:
    enum class Outcome : unsigned char
    {
        None,
        Value,
        Cancelled,
        Failed
    };

    virtual ~TaskState() = default;

    bool IsDone() const { return isDone; }

    Outcome Ended() const { return isDone ? outcome : Outcome::None; }

    const std::exception_ptr& Failure() const { return failure; }

    bool HasOneHolder() const { return references == 1; }

    bool HasWaiters() const { return !waiters.IsAlone(); }

    void Await(Waiter& waiter) { waiter.JoinBefore(waiters); }

    /// For the one who does the work. `Cancelled` in flight, or in a failure, is a cancellation.
    bool HasOutcome() const { return outcome != Outcome::None; }

    void NoteValue() { outcome = Outcome::Value; }

    void NoteCancelled() { outcome = Outcome::Cancelled; }

    void NoteFailure(std::exception_ptr error);
    void NoteExceptionInFlight();

    /// Resumes all waiters but the last, which the caller resumes as its own last act.
    [[nodiscard]] std::coroutine_handle<> Publish()
    {
        isDone = true;
        return waiters.IsAlone() ? std::noop_coroutine() : ResumeWaiters();
    }

    /// Throws unless the task ended with a value.
    void ThrowUnlessValue() const
    {
        if (Ended() != Outcome::Value) ThrowOutcome();
    }

private:
    friend void intrusive_ptr_add_ref(TaskState* state) { state->references++; }

    friend void intrusive_ptr_release(TaskState* state)
    {
        if (--state->references == 0) delete state;
    }

    std::coroutine_handle<> ResumeWaiters();
    [[noreturn]] void ThrowOutcome() const;

    int references = 0;
    Outcome outcome = Outcome::None;
    bool isDone = false;
    Link waiters;
    std::exception_ptr failure;
};

/// Cancels a task that nobody carries out any more, at the start of the next frame.
void CancelAbandoned(boost::intrusive_ptr<TaskState> state) noexcept;

template <class T>
class ValueState final : public TaskState
{
public:
    std::optional<T> Value;
};

} // namespace Engine
