/*
 * Runs the loading of a level behind a load screen. BaseLoadLevelCommand fixes the order of steps
 * and leaves the setup and the hooks around them to its subclasses. LoadAgainOnFailure waits for a
 * task to end and, if it failed, starts a command for the next level that first asks the player.
 */
#include "game/levels/LoadLevelCommands.h"

#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hud/LoadScreens.h"

namespace KV
{

Task<> BaseLoadLevelCommand::ExecuteAsync()
{
    if (flow.IsBusy()) co_return;
    // The claim is held by the coroutine, so it is given back however the loading ends.
    const Subscription claim = flow.Claim();
    co_await UnlessCancelled(LoadAsync(uiFrame.Lifetime()));
}

Task<> BaseLoadLevelCommand::LoadAsync(Token token)
{
    token.ThrowIfCancelled();
    co_await PrepareUIAsync();
    const auto screen = std::make_shared<LoadScreenViewModel>();
    co_await uiFrame.ShowPanel<LevelLoadScreen>(screen);
    HandleLoadingScreenShown();
    if (isAfterFailure) co_await screen->AskForAnotherTryAsync(token);

    // The callback shares ownership of the screen's model.
    const Progress progress = [screen](float value) { screen->Progress.Set(value); };
    co_await NextFrame(token);
    co_await flow.LoadAsync([this] { return ResolveLevelSetup(); }, *screen, progress, token);
    co_await CompleteUIAsync();
    co_await Delay(uiConfig.LoadScreenCompletedHoldDuration, token, Time::Unscaled);
    co_await uiFrame.Hide<LevelLoadScreen>();
    co_await CompleteAfterLoadingAsync(token);
}

std::shared_ptr<BaseLoadLevelCommand> BaseLoadLevelCommand::AfterFailure()
{
    isAfterFailure = true;
    return Keep(*this);
}

void LoadNextLevelCommand::HandleLoadingScreenShown()
{
    if (UIView* const window = uiFrame.Current()) Forget(uiFrame.Hide(*window, Transition::None), this);
}

std::shared_ptr<LoadLevelCommand> LoadLevelCommand::WithLevel(std::shared_ptr<LevelConfig> value)
{
    level = std::move(value);
    return Keep(*this);
}

Task<> LoadAgainOnFailure(Task<> way, CommandsFactory& commands, Token level)
{
    const Outcome<> end = co_await Settle(std::move(way));
    // After a good end, or when the level is gone, there is nothing to try again.
    if (!end.IsFailed() || level.IsCancelled()) co_return;
    Log::Exception(end.Failure());
    const auto next = commands.Create<LoadNextLevelCommand>();
    // ExecuteAsync returns at once while the flow is busy, so without this wait the new try could
    // be lost.
    co_await WaitUntil([next] { return !next->IsBusy(); }, level);
    next->AfterFailure()->Execute();
}

} // namespace KV
