/*
 * Takes the player from the vehicle catalogue through the search into the arena. ExecuteAsync
 * checks the preconditions and settles RunAsync, which shows the search screen, finds a match and
 * loads its level. A search without a match and a failed load end in ReturnAsync, and so does an
 * exception. The flag hasLeftLevel tells ReturnAsync which way back to take.
 */
#include "game/pvp/screens/FindPvpMatchCommand.h"

#include "game/core/commands/CommandsFactory.h"
#include "game/hud/connection/OpenNoInternetPopupCommand.h"
#include "game/pvp/battle/ReturnToPvpCatalogueCommand.h"
#include "game/pvp/screens/PvpScreen.h"

namespace KV
{

bool FindPvpMatchCommand::CanBegin() const
{
    return dynamic_cast<PvpScreen*>(uiFrame.Current()) && uiFrame.IsInteractable.Value() &&
           duels.CanStartMatch(duels.SelectedVehicleId());
}

Task<> FindPvpMatchCommand::ExecuteAsync()
{
    const Token token = uiFrame.Lifetime();
    if (token.IsCancelled() || !CanBegin()) co_return;
    if (!server.IsReachable())
    {
        co_await commands.Create<OpenNoInternetPopupCommand>()->ExecuteAsync();
        co_return;
    }
    const std::string vehicle = duels.SelectedVehicleId();
    const VehicleBuildPointer build = vehicles.GetBuild(vehicle);
    if (!build)
    {
        Log::Error("PvP search requires a build for vehicle " + vehicle + ".");
        co_return;
    }
    const auto search = std::make_shared<PvpSearchScreenViewModel>(cards.CreatePlayer(*build));
    // Settling turns an exception into a value, so the way back can be awaited after it. Once the
    // frame's lifetime is over, there is no screen left to return to.
    const Outcome<> end = co_await Settle(RunAsync(search, token));
    if (!end.IsFailed() || token.IsCancelled()) co_return;
    Log::Exception(end.Failure(), this);
    co_await ReturnAsync();
}

Task<> FindPvpMatchCommand::RunAsync(Search search, Token token)
{
    co_await uiFrame.Show<PvpSearchScreen>(search);
    const PvpMatchPointer match = co_await FindMatchAsync(search, token);
    token.ThrowIfCancelled();
    if (match && co_await LoadArenaAsync(search, match, token)) co_return;
    token.ThrowIfCancelled();
    // Reached with a match only if its arena did not load; a search without a match isn't counted
    // as a failed load.
    if (match) analytics.TrackLoadFailed(*match);
    co_await ReturnAsync();
}

/// Null when the player has changed his mind, too.
Task<PvpMatchPointer> FindPvpMatchCommand::FindMatchAsync(Search search, Token token)
{
    // Ends with the frame's token or by the player's Cancel. The subscription refers to this
    // local, so it is declared after it and destroyed before it.
    CancellationScope searching({token});
    const Subscription cancelling = search->CancelRequested.Subscribe([&searching] { searching.Cancel(); });
    // A Cancel pressed before the subscription existed raised its event unheard; the flag still
    // tells of it.
    if (search->IsCancelRequested()) searching.Cancel();
    PvpMatchPointer match = co_await matchmaker.FindMatchAsync(duels.SelectedVehicleId(), searching.GetToken());
    // A match that arrives after the cancellation is dropped, and no error is logged for it.
    if (searching.IsCancelled()) co_return nullptr;
    if (!match) Log::Error("PvP matchmaking did not find an opponent.");
    co_return match;
}

/// The battle begins when the arena is there and the player has seen the opponent.
Task<bool> FindPvpMatchCommand::LoadArenaAsync(Search search, PvpMatchPointer match, Token token)
{
    const Subscription hold = levels.HoldStart();
    // Set before loading starts, so that a load which fails halfway also goes back through
    // ReturnToPvpCatalogueCommand instead of closing a window.
    hasLeftLevel = true;
    const Task<bool> loading = levels.TryLoadLevelAsync(matchmaker.CreateLevelSetup(match));
    co_await search->RevealOpponentAsync(cards.CreateOpponent(*match->Opponent), token);
    co_return co_await loading;
}

Task<> FindPvpMatchCommand::ReturnAsync()
{
    if (hasLeftLevel) co_return co_await commands.Create<ReturnToPvpCatalogueCommand>()->ExecuteAsync();
    if (!dynamic_cast<PvpSearchScreen*>(uiFrame.Current())) co_return;
    const Subscription rest = uiFrame.BlockInteraction(); // the menu lies under Cancel, and takes double clicks
    co_await UnlessCancelled(uiFrame.Close(TypeOf<PvpScreen>()));
}

} // namespace KV
