#include "engine/async/Task.h"

#include "engine/core/Errors.h"

namespace Engine
{

void ThrowNoResult(bool wasTaken)
{
    if (wasTaken) throw InvalidOperationError("The result of this task has already been taken.");
    throw InvalidOperationError("A task that was never started has no result.");
}

} // namespace Engine
