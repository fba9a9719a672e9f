#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"

namespace Engine
{

/// Whether the task ends, in whatever way, within so many seconds of real time. It runs on in any case: the token ends
/// this wait alone, which is thrown.
///
///     if (!co_await EndsWithin(45, answer, token)) co_return Refusal::TooLate;
Task<bool> EndsWithin(double seconds, Task<> task, Token token = {});

} // namespace Engine
