/*
 * Notes how a task ended, resumes its waiters and throws the outcome to whoever asks for a missing
 * result. A thrown Cancelled counts as a cancellation, not a failure.
 */
#include "engine/async/TaskState.h"

#include "engine/core/Errors.h"

#include <cxxabi.h>
#include <typeinfo>

namespace Engine
{

void TaskState::NoteFailure(std::exception_ptr error)
{
    const std::type_info* type = error ? error.__cxa_exception_type() : nullptr;
    if (type && *type == typeid(Cancelled)) return NoteCancelled();
    failure = std::move(error);
    outcome = Outcome::Failed;
}

void TaskState::NoteExceptionInFlight()
{
    // Asking for the type spares the price of another throw.
    if (*abi::__cxa_current_exception_type() == typeid(Cancelled)) return NoteCancelled();
    failure = std::current_exception();
    outcome = Outcome::Failed;
}

std::coroutine_handle<> TaskState::ResumeWaiters()
{
    // A resumed waiter may drop the last outside reference, and the loop still reads the list
    // after that.
    const boost::intrusive_ptr<TaskState> self(this);
    while (!waiters.IsAlone())
    {
        Waiter& waiter = static_cast<Waiter&>(*waiters.Next());
        // It leaves before it resumes, because resuming may destroy the frame that holds it.
        waiter.Leave();
        if (waiters.IsAlone()) return waiter.Frame;
        waiter.Frame.resume();
    }
    return std::noop_coroutine();
}

void TaskState::ThrowOutcome() const
{
    switch (Ended())
    {
    case Outcome::Cancelled:
        throw Cancelled();
    case Outcome::Failed:
        std::rethrow_exception(failure);
    default:
        throw InvalidOperationError("The result of a task was asked for before it had ended.");
    }
}

} // namespace Engine
