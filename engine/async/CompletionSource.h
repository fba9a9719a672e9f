#pragma once

#include "engine/async/Task.h"

namespace Engine
{

/// The other end of a task that no coroutine carries out: whoever holds the source says how it ends. The first answer
/// wins, resumes the waiters inside the call, and returns true; so look again afterwards at whether you still exist. A
/// source that goes without an answer cancels its task at the start of the next frame.
///
///     CompletionSource<ShotResult> shot;
///     ShotResult result = co_await shot.GetTask();            // here
///     shot.TrySetResult(result);                              // there
template <class T = void>
class CompletionSource
{
public:
    CompletionSource() = default;
    CompletionSource(CompletionSource&&) = default;

    CompletionSource& operator=(CompletionSource&& other) noexcept
    {
        CompletionSource(std::move(other)).state.swap(state);
        return *this;
    }

    ~CompletionSource()
    {
        if (state && !state->HasOutcome() && !state->HasOneHolder()) CancelAbandoned(std::move(state));
    }

    Task<T> GetTask() const { return Task<T>(state); }

    bool IsAnswered() const { return !state || state->HasOutcome(); }

    template <std::convertible_to<T> U = T>
        requires(!std::is_void_v<T>)
    bool TrySetResult(U&& value)
    {
        if (IsAnswered()) return false;
        state->Value.emplace(std::forward<U>(value));
        state->NoteValue();
        state->Publish().resume();
        return true;
    }

    bool TrySetResult()
        requires std::is_void_v<T>
    {
        if (IsAnswered()) return false;
        state->NoteValue();
        state->Publish().resume();
        return true;
    }

    /// An error that holds a Cancelled counts as a cancellation.
    bool TrySetFailed(std::exception_ptr error)
    {
        if (IsAnswered()) return false;
        state->NoteFailure(std::move(error));
        state->Publish().resume();
        return true;
    }

    bool TrySetCancelled()
    {
        if (IsAnswered()) return false;
        state->NoteCancelled();
        state->Publish().resume();
        return true;
    }

private:
    using State = std::conditional_t<std::is_void_v<T>, TaskState, ValueState<T>>;

    boost::intrusive_ptr<State> state{new State};
};

} // namespace Engine
