#pragma once

#include "engine/async/Task.h"

#include <functional>

namespace Engine
{

/// One piece of work beside the frame, for those who wait for it as a task. It ends at the start of a later frame, with
/// the error of the work if there was one. What the work needs, it holds itself: the waiter may leave before.
///
///     assets.RunElsewhere = &RunOnWorker;    // costly files are decoded there
Task<> RunOnWorker(std::function<void()> work);

} // namespace Engine
