#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/FrameLoop.h"
#include "engine/async/Phase.h"
#include "engine/async/Task.h"

namespace Engine
{

// Waits for the frame. They end as cancelled inside the call that cancels their token, at once when it is cancelled
// already. Those of one phase end in the order in which they began.

/// That phase of the next frame.
Task<> NextFrame(Token token = {}, Phase phase = Phase::Update);

/// The next time that the phase comes, perhaps in this frame.
Task<> Reach(Phase phase, Token token = {});

/// The condition is asked each time the phase comes, first at the next one, never inside the call. Its error is that of
/// the task.
Task<> WaitUntil(std::move_only_function<bool()> condition, Token token = {}, Phase phase = Phase::Update);

/// Ends with the first Update at or after that moment, never in the same frame.
Task<> Delay(double seconds, Token token = {}, Time time = Time::Scaled);

/// Asks the caller's own item each time the phase comes, until it says false or goes. Allocates nothing.
void Poll(Phase phase, Polled& item);

/// Runs on the main thread at the start of the next frame. Callable from any thread.
void Post(std::move_only_function<void()> function);

} // namespace Engine
