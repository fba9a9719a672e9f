/*
 * Opens the windows around leagues one after another and follows each to its end. A command fills
 * a view model, awaits the window's opening and then waits for an answer or for something else to
 * close the window. The two that the player opens by hand hide it themselves if it is still there.
 * The progress command goes on from its table to a second window, moves the roster to its next
 * revision and may then close all it has opened. Its result must be set before it runs, since it
 * is read without a check.
 */
#include "game/pvp/leagues/PvpLeagueCommands.h"

#include "engine/async/Waits.h"
#include "game/core/save/PersistenceManager.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/hud/connection/OpenNoInternetPopupCommand.h"
#include "game/pvp/leagues/PvpLeagueChangeScreen.h"
#include "game/pvp/leagues/PvpLeagueScreen.h"
#include "game/pvp/leagues/PvpLeaguesScreen.h"
#include "game/pvp/leagues/PvpPlayerActionsPopup.h"
#include "game/pvp/server/PvpPlayerReports.h"

namespace KV
{

namespace
{

/// Waits for an answer, or until something else has closed the window. One that lies behind another isn't closed: the
/// player comes back to it.
Task<> UntilClosed(const UIFrame& uiFrame, Ref<UIView> view, Task<> answer, Token token)
{
    // A view that no longer exists counts as closed. Otherwise the state alone doesn't decide: a
    // closed view that is still in the path is only covered.
    const auto isClosed = [&uiFrame, view] {
        return !view || (view->State() == ViewState::Closed &&
                         std::ranges::find(uiFrame.Path(), view, &UIFrame::Entry::View) == uiFrame.Path().end());
    };
    // The lambdas refer to locals of this coroutine, which live in its frame for as long as the
    // wait lasts.
    co_await WaitUntil([&] { return answer.IsDone() || isClosed(); }, token);
}

} // namespace

Task<> OpenPvpLeaderboardCommand::ExecuteAsync()
{
    // A second tap while the table is on top, or while the frame takes no input, ends here without
    // touching the shared view model.
    if (dynamic_cast<PvpLeagueScreen*>(uiFrame.Current()) || !uiFrame.IsInteractable.Value()) co_return;
    const Token token = uiFrame.Lifetime();
    const int trophies = data.Data().Trophies, league = leagues.IndexOf(trophies);
    const PvpLeagueParticipants rows = roster.Build(league, data.Data().LeagueRosterRevision, trophies);
    // The same rows serve as before and after, so the player's row has no way to go.
    screen.Prepare({.LeagueIndex = league, .Before = rows, .After = rows, .TopPlayers = topPlayers.Describe(trophies)});
    co_await Transit(uiFrame.Show<PvpLeagueScreen>(screen), token);
    const Ref<UIView> window = uiFrame.Find<PvpLeagueScreen>();
    co_await UntilClosed(uiFrame, window, screen.WaitForCloseAsync(token), token);
    // After an answer the window is still open and has to be hidden. If something else closed it,
    // there is nothing left to do.
    if (window && window->State() != ViewState::Closed) co_await Transit(uiFrame.Hide(*window), token);
}

std::shared_ptr<ShowPvpLeagueProgressCommand>
ShowPvpLeagueProgressCommand::WithResult(std::shared_ptr<const PvpResultReceipt> value)
{
    result = std::move(value);
    // Tiles are made here and not when the window opens, so that their amounts are held back from
    // the moment the result is known.
    for (const ItemValue& reward : result->LeagueRewards)
    {
        const auto content = std::make_shared<InventoryItemContent>(reward.Item, reward.Value);
        rewards.push_back(tiles.Create(content));
        rewards.back()->PrepareGrantingAnimation();
    }
    return Keep(*this);
}

std::shared_ptr<ShowPvpLeagueProgressCommand> ShowPvpLeagueProgressCommand::WithCancellation(Token value)
{
    token = std::move(value);
    return Keep(*this);
}

std::shared_ptr<ShowPvpLeagueProgressCommand> ShowPvpLeagueProgressCommand::ThenGoBack()
{
    goesBack = true;
    return Keep(*this);
}

/// Both tables are of the league that the duel began in: who leaves it is seen leaving. Who had been lifted into it
/// between two duels is welcomed there now.
Task<> ShowPvpLeagueProgressCommand::ExecuteAsync()
{
    // Taken before anything is shown. If the path has 2 entries now, the loop at the end closes
    // windows until 2 are left again.
    const std::size_t depth = uiFrame.Path().size();
    const int before = leagues.IndexOf(result->PreviousTrophies), after = leagues.IndexOf(result->Trophies);
    // Read once for both tables: made-up rows are then the same in each, and only the player's
    // trophies differ.
    const int revision = data.Data().LeagueRosterRevision;
    screen.Prepare({.LeagueIndex = before,
                    .Before = roster.Build(before, revision, result->PreviousTrophies),
                    .After = roster.Build(before, revision, result->Trophies),
                    .IsAutomatic = true,
                    .LeagueChange = after - before,
                    .TopPlayers = topPlayers.Describe(result->Trophies)});
    co_await Transit(uiFrame.Show<PvpLeagueScreen>(screen), token);
    co_await screen.PlayAsync(token);
    // Rewards go before the direction: whenever there are any, the change screen shows them, even
    // if the league has stayed the same. The demotion screen comes only without them. With
    // neither, the table itself stays until it is closed.
    if (after > before || !rewards.empty())
        co_await ShowLeagueAsync<PvpLeagueChangeScreen>(after);
    else if (after < before)
        co_await ShowLeagueAsync<PvpLeagueDemotionScreen>(after);
    else
        co_await UntilClosed(uiFrame, uiFrame.Find<PvpLeagueScreen>(), screen.WaitForCloseAsync(token), token);
    // Only now, when both tables have been built and seen, may the made-up players move on. Saving
    // follows, so that the new revision is part of it.
    data.AdvanceLeagueRoster();
    persistence.Save();
    // Closes one window at a time and waits for each transition before the path is measured again.
    while (goesBack && uiFrame.Path().size() > depth)
        co_await Transit(uiFrame.Close(), token);
}

// Both screens take the same view model, so one template serves them. The league is an index into
// the config and is the one after the duel, unlike that of the table.
template <class Screen>
Task<> ShowPvpLeagueProgressCommand::ShowLeagueAsync(int league)
{
    const auto viewModel = std::make_shared<PvpLeagueChangeScreenViewModel>(
        leagues[league], topPlayers.Describe(result->Trophies), rewards);
    co_await Transit(uiFrame.Show<Screen>(viewModel), token);
    co_await UntilClosed(uiFrame, uiFrame.Find<Screen>(), viewModel->WaitForCompletionAsync(token), token);
}

Task<> OpenPvpLeaguesCommand::ExecuteAsync()
{
    if (dynamic_cast<PvpLeaguesScreen*>(uiFrame.Current()) || !uiFrame.IsInteractable.Value()) co_return;
    const Token token = uiFrame.Lifetime();
    const auto viewModel = scope.Create<PvpLeaguesScreenViewModel>();
    co_await Transit(uiFrame.Show<PvpLeaguesScreen>(viewModel), token);
    const Ref<UIView> window = uiFrame.Find<PvpLeaguesScreen>();
    co_await UntilClosed(uiFrame, window, viewModel->WaitForCloseAsync(token), token);
    if (window && window->State() != ViewState::Closed) co_await Transit(uiFrame.Hide(*window), token);
}

// Keeps its own copy of the participant: the row that was tapped is reused for somebody else as
// the table scrolls.
std::shared_ptr<OpenPvpPlayerActionsCommand> OpenPvpPlayerActionsCommand::With(PvpLeagueParticipant who,
                                                                               const ScreenAnchor& row)
{
    participant = std::move(who);
    anchor = row;
    return Keep(*this);
}

Task<> OpenPvpPlayerActionsCommand::ExecuteAsync()
{
    // The player can't report himself, and the popup belongs over the table only.
    if (participant.IsPlayer() || !dynamic_cast<PvpLeagueScreen*>(uiFrame.Current()) || !uiFrame.IsInteractable.Value())
        co_return;
    const Token token = uiFrame.Lifetime();
    const Ref<UIView> popup = FindOrCreate<PvpPlayerActionsPopup>(uiFrame, views);
    const auto viewModel = std::make_shared<PvpPlayerActionsPopupViewModel>(anchor, uiFrame);
    co_await Transit(uiFrame.Show(*popup, viewModel), token);
    // The closed state is enough for the popup; unlike for the windows above, the path isn't
    // asked.
    co_await WaitUntil([popup] { return !popup || popup->State() == ViewState::Closed; }, token);
    if (!viewModel->IsReportRequested()) co_return;
    // Asked only after the popup has closed, so it is the connection at that time that counts. The
    // thanks don't wait for an outcome of the sending.
    if (server.IsReachable())
    {
        reports.Send(participant.Username);
        auto& thanks = FindOrCreate<PvpReportSentPopup>(uiFrame, views);
        co_await ShowBrieflyAsync(uiFrame, thanks, thanks.autoCloseDelay);
    }
    else
        co_await commands.Create<OpenNoInternetPopupCommand>()->ExecuteAsync();
}

} // namespace KV
