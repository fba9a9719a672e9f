/*
 * Leads the player through the chest windows. The first command takes pending chests one by one:
 * it plays the check mark while the stage loads, shows the window, waits for its result and
 * consumes the chest only when it was taken. The second offers an advert round before a battle and
 * keeps the answer for its caller.
 */
#include "game/meta/chests/DailyChestCommands.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "game/hud/UIFrameExtensions.h"

#include <fmt/format.h>

namespace KV
{

// The given token replaces the frame's lifetime token and is not joined with it, so it has to be
// set before ExecuteAsync runs.
std::shared_ptr<TryShowDailyChestCommand> TryShowDailyChestCommand::WithCancellation(Token value)
{
    token = std::move(value);
    return Keep(*this);
}

/// The menu bar leaves with the first check mark: the stage takes the whole picture.
Task<> TryShowDailyChestCommand::ExecuteAsync()
{
    if (!chests.IsEnabled() || token.IsCancelled() || !chests.TryGetNextPending()) co_return;
    menuBar.Hide(*this);
    // Settle turns a failure into a value, so the menu bar comes back however the series ends.
    co_await Settle(ShowAllAsync());
    menuBar.Unhide(*this);
}

Task<> TryShowDailyChestCommand::ShowAllAsync()
{
    while (!token.IsCancelled())
    {
        const std::shared_ptr<DailyChest> next = chests.TryGetNextPending();
        if (!next) co_return;
        const auto shown = co_await Settle(ShowAsync(next));
        if (shown.IsFailed()) Log::Error("Daily chest window failed: " + DescribeError(shown.Failure()), this);
        // A failure, a cancellation or an untaken chest ends the series. An untaken chest is not
        // consumed, so going on could bring up the same one again.
        if (!shown.HasValue() || !shown.Value()) co_return;
    }
}

Task<bool> TryShowDailyChestCommand::ShowAsync(std::shared_ptr<DailyChest> chest)
{
    FindOrCreate<DailyChestScreen>(uiFrame, views);
    const std::shared_ptr<ChestStagePresentation> presentation = co_await PrepareAsync(chest);
    const bool isTaken = co_await Finally(RevealAsync(screens.Create(chest, presentation)), [this] {
        return UnlessCancelled(uiFrame.Hide<DailyChestScreen>(Transition::None));
    });
    if (isTaken) chests.ConsumePending(*chest);
    co_return isTaken;
}

/// The scenes behind windows change at once: so does the window, under a sheet of its own.
Task<bool> TryShowDailyChestCommand::RevealAsync(std::shared_ptr<DailyChestScreenViewModel> screen)
{
    co_await Transit(uiFrame.Show<DailyChestScreen>(screen, {.Transition = Transition::None}), token);
    screen->BeginReveal();
    co_return co_await screen->WaitForResultAsync(token);
}

/// The stage is made ready while the chest is ticked off.
Task<std::shared_ptr<ChestStagePresentation>> TryShowDailyChestCommand::PrepareAsync(std::shared_ptr<DailyChest> chest)
{
    // Held until this coroutine ends, so input stays blocked through both the check mark and the
    // loading.
    const Subscription block = uiFrame.BlockInteraction();
    auto loading = stage.CreatePresentationAsync(*chests.GetChest(*chest));
    co_await PlayCheckAsync(chest);
    // Awaited only after the check mark, so the player waits for the longer of the two and not for
    // their sum.
    co_return co_await std::move(loading);
}

Task<> TryShowDailyChestCommand::PlayCheckAsync(std::shared_ptr<DailyChest> chest)
{
    // A chest that can't be marked has no check mark to wait for, so both pauses are skipped.
    if (!chests.TryMarkChecked(*chest)) co_return;
    const DailyChestsConfig& config = chests.Config();
    // The time limit keeps a missing check mark from holding up the window: with the default
    // settings it comes after 2 + 0.3 seconds at the latest, if the stage is ready.
    co_await WhenAny(bubble.WaitForChecksAsync(), Delay(config.MaxCheckWait, token, Time::Unscaled));
    co_await UnlessCancelled(Delay(config.WindowDelayAfterCheck, token, Time::Unscaled));
}

std::shared_ptr<TryShowDailyChestAdPopupCommand> TryShowDailyChestAdPopupCommand::WithCancellation(Token value)
{
    token = std::move(value);
    return Keep(*this);
}

Task<> TryShowDailyChestAdPopupCommand::ExecuteAsync()
{
    // Without an offer the battle counts as confirmed, unless the command was cancelled.
    isBattleConfirmed = !token.IsCancelled();
    if (token.IsCancelled() || chests.IsAdOfferMuted() || !chests.CanOpenAdRound()) co_return;
    FindOrCreate<DailyChestAdPopup>(uiFrame, views);
    // Reset while the popup is open, so that a failure in it can't leave the earlier true behind.
    isBattleConfirmed = false;
    isBattleConfirmed = co_await Finally(AskAsync(popups.Create()),
                                         [this] { return UnlessCancelled(uiFrame.Hide<DailyChestAdPopup>()); });
}

Task<bool> TryShowDailyChestAdPopupCommand::AskAsync(std::shared_ptr<DailyChestAdPopupViewModel> popup)
{
    co_await Transit(uiFrame.Show<DailyChestAdPopup>(popup), token);
    co_return co_await popup->WaitForBattleAsync(token);
}

} // namespace KV
