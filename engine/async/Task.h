#pragma once

#include "engine/async/TaskState.h"

#include <concepts>
#include <utility>

namespace Engine
{

/// What can be asked of every task, whatever its result.
class AnyTask
{
public:
    /// It has ended: with a value, cancelled, or failed.
    bool IsDone() const { return !state || state->IsDone(); }

    bool IsCancelled() const { return state && state->Ended() == TaskState::Outcome::Cancelled; }

    bool IsFailed() const { return state && state->Ended() == TaskState::Outcome::Failed; }

    /// The error of a failed task, otherwise null.
    std::exception_ptr Failure() const { return IsFailed() ? state->Failure() : nullptr; }

    /// Resumes the waiter at the end, unless it leaves before. Not for a task that has ended.
    void Await(Waiter& waiter) const { state->Await(waiter); }

protected:
    AnyTask() = default;

    explicit AnyTask(boost::intrusive_ptr<TaskState> state) : state(std::move(state)) {}

    boost::intrusive_ptr<TaskState> state;
};

/// Work that ends later. A function that returns a Task and contains co_await is a coroutine: it starts at once, runs
/// to its first real wait, and goes on from there on the main thread.
///
///     Task<ShotResult> Turn::Shoot(Token token)          // the frame keeps the turn's memory by itself
///     {
///         co_await Delay(aimTime, token);
///         co_return co_await cannon.Fire(token);
///     }
///
/// It ends in one of three ways: with a value, cancelled (`co_await` throws Cancelled), or failed (`co_await` throws
/// its error). Any number of parties may await a task, or ask it; copies are the same task. Awaiting gives a copy of
/// the result; a result that can't be copied has one taker.
///
/// Parameters of a coroutine are values, or references to Living objects, whose memory the frame keeps. A coroutine
/// lambda takes its captures along when it is written `[x](this auto) -> Task<> { … }`.
///
/// Ending a task resumes the waiters inside that call, in the order in which they came: change your own state first,
/// complete or cancel last, then look again at whether you still exist.
template <class T = void>
class [[nodiscard]] Task : public AnyTask
{
public:
    /// Never started: it counts as done, but has no result.
    Task() = default;

    /// Is done with this value.
    template <std::convertible_to<T> U = T>
    Task(U&& value) : Task(new ValueState<T>)
    {
        State().Value.emplace(std::forward<U>(value));
        state->NoteValue();
        (void)state->Publish();
    }

    explicit Task(boost::intrusive_ptr<ValueState<T>> state) : AnyTask(std::move(state)) {}

    /// The result of a task that has ended. Throws what awaiting would throw.
    T Result() const&;
    T Result() &&;

private:
    explicit Task(ValueState<T>* state) : AnyTask(state) {}

    ValueState<T>& State() const { return static_cast<ValueState<T>&>(*state); }

    T& Value() const;
    T Take() const;
};

/// A task without a result, which every other task can stand for. An empty one is done.
template <>
class [[nodiscard]] Task<void> : public AnyTask
{
public:
    Task() = default;

    template <class T>
    Task(Task<T> other) : AnyTask(std::move(other))
    {}

    explicit Task(boost::intrusive_ptr<TaskState> state) : AnyTask(std::move(state)) {}

    /// Throws what awaiting would throw.
    void Result() const
    {
        if (state) state->ThrowUnlessValue();
    }
};

[[noreturn]] void ThrowNoResult(bool wasTaken);

template <class T>
T Task<T>::Result() const&
{
    if constexpr (std::copy_constructible<T>)
        return Value();
    else
        return Take();
}

template <class T>
T Task<T>::Result() &&
{
    // Nobody sees the difference when the only holder moves the result out.
    if (state && !state->HasOneHolder()) return std::as_const(*this).Result();
    return Take();
}

template <class T>
T& Task<T>::Value() const
{
    if (!state) ThrowNoResult(false);
    state->ThrowUnlessValue();
    std::optional<T>& value = State().Value;
    if (!value) ThrowNoResult(true);
    return *value;
}

template <class T>
T Task<T>::Take() const
{
    T taken = std::move(Value());
    State().Value.reset();
    return taken;
}

} // namespace Engine

#include "engine/async/TaskPromise.h"
