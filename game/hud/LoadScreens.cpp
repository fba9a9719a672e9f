/*
 * Runs the retry after a failed load and keeps the shown version up to date as loading advances.
 */
#include "game/hud/LoadScreens.h"

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "game/core/version/AppVersionProvider.h"

namespace KV
{

Task<> LoadScreenViewModel::AskForAnotherTryAsync(Token token)
{
    CompletionSource<> tap;
    // Listens before the failure is shown, so that even an immediate tap counts; further taps
    // change nothing.
    const Subscription taps = TryAgain.Subscribe([&tap] { tap.TrySetResult(); });
    HasFailed.Set(true);
    co_await Abandonable(tap.GetTask(), token);
    Progress.Set(0);
    HasFailed.Set(false);
}

GameLoadScreenViewModel::GameLoadScreenViewModel() : Version(AppVersionProvider::Version()) {}

void GameLoadScreenViewModel::OnEnabled()
{
    WhileEnabled(Progress.Subscribe([this] { Version.Set(AppVersionProvider::Version()); }));
}

} // namespace KV
