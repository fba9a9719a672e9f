/*
 * Destroys the frames of running coroutines whose pins watch a given object, and throws the errors
 * for results that can't be had.
 */
#include "engine/async/Task.h"

#include "engine/core/Errors.h"

#include <algorithm>

namespace Engine
{

void RunningTask::EndAllOf(const Life& object)
{
    const auto keepsIt = [&](const Pin& pin) { return pin.Watches(object); };
    for (Link* link = All.Next(); link != &All;)
    {
        RunningTask& task = static_cast<RunningTask&>(*link);
        link = link->Next();
        if (std::ranges::none_of(task.Kept, keepsIt)) continue;
        task.Frame.destroy();
        link = All.Next(); // others may have gone with it
    }
}

void ThrowNoResult(bool wasTaken)
{
    // Task::Value passes true when the task ended well but its value is empty, as Take leaves it.
    if (wasTaken) throw InvalidOperationError("The result of this task has already been taken.");
    throw InvalidOperationError("A task that was never started has no result.");
}

} // namespace Engine
