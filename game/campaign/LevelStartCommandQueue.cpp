/*
 * Runs a list of commands one by one, waiting before the first and after each until the start
 * screen is ready. A flag shared by all runs makes a later one wait for the current one.
 */
#include "game/campaign/LevelStartCommandQueue.h"

#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/hud/LoadScreens.h"

namespace KV
{

namespace
{

// A screen that the frame cannot find counts as closed.
template <class Screen>
bool IsClosed(const UIFrame& frame)
{
    const Screen* screen = frame.Find<Screen>();
    return !screen || screen->State() == ViewState::None || screen->State() == ViewState::Closed;
}

/// It may fail before it has a task.
Task<> Run(std::shared_ptr<IAsyncCommand> command)
{
    // Inside this coroutine, an exception thrown by the call itself also becomes a failed task,
    // which Settle can turn into an outcome.
    co_await command->ExecuteAsync();
}

} // namespace

bool LevelStartCommandQueue::IsReady() const
{
    const auto* start = uiFrame.Find<StartGameplayScreen>();
    return start && start->State() == ViewState::Idle && uiFrame.Current() == start &&
           IsClosed<GameLoadScreen>(uiFrame) && IsClosed<LevelLoadScreen>(uiFrame);
}

Task<> LevelStartCommandQueue::RunAsync(Commands commands, Token token)
{
    if (isRunning) co_await WaitUntil([this] { return !isRunning; }, token);
    isRunning = true;
    // The flag is also cleared after a failure or cancellation, or later runs would wait on.
    co_await Finally(RunAllAsync(std::move(commands), token), [this] { isRunning = false; });
}

Task<> LevelStartCommandQueue::RunAllAsync(Commands commands, Token token)
{
    const auto ready = [this] { return IsReady(); };
    co_await WaitUntil(ready, token);
    for (const auto& command : commands)
    {
        const Outcome<> end = co_await Settle(Run(command));
        if (end.IsFailed()) Log::Exception(end.Failure(), this);
        // Comes before the check for cancellation, so a cancelled command ends the run only once
        // the start screen is ready again.
        co_await WaitUntil(ready, token);
        if (end.IsCancelled()) co_return;
    }
}

} // namespace KV
