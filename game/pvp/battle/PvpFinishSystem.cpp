/*
 * Plays the steps between the end of a duel and the catalogue one after another. Each step with a
 * screen or an advert goes through TryAsync, which logs a failure and lets the next step follow,
 * whereas a cancelled level ends the whole sequence.
 */
#include "game/pvp/battle/PvpFinishSystem.h"

#include "game/core/adverts/TryShowInterstitialCommand.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/pvp/battle/PvpBattleSession.h"
#include "game/pvp/battle/ReturnToPvpCatalogueCommand.h"
#include "game/pvp/leagues/PvpLeagueCommands.h"
#include "game/pvp/screens/PvpResultScreen.h"

namespace KV
{

void PvpFinishSystem::OnGameplayFinished(MatchOutcome)
{
    // A second call finds the flag set and starts nothing.
    if (!std::exchange(isFinishing, true)) Forget(RunAsync(lifetime.GetToken()), this);
}

Task<> PvpFinishSystem::TryAsync(Task<> step, Token token)
{
    const Outcome<> end = co_await Settle(std::move(step));
    if (end.IsFailed()) Log::Exception(end.Failure(), this);
    // Asked after a successful step too, so that no further screen opens for a level that is
    // going.
    token.ThrowIfCancelled();
}

/// The last step ends this very level, so nobody waits for it here.
Task<> PvpFinishSystem::RunAsync(Token token)
{
    // May be empty if nothing was settled. The result screen is shown all the same.
    const auto result = session.Result();
    std::shared_ptr<ShowPvpLeagueProgressCommand> league; // already while the result is seen, for the counters' sake
    // Without a receipt, or after an absence, the command stays empty, and both the league and the
    // advert are left out.
    if (result && !result->Absence)
        league = commands.Create<ShowPvpLeagueProgressCommand>()->WithResult(result)->WithCancellation(token);
    co_await TryAsync(uiFrame.HideAll(), token);
    co_await TryAsync(
        commands.Create<ShowPvpResultCommand>()->WithResult(result)->WithCancellation(token)->ExecuteAsync(), token);
    if (league)
    {
        co_await TryAsync(league->ExecuteAsync(), token);
        co_await TryAsync(commands.Create<TryShowInterstitialCommand>()
                              ->WithPlacement(AdsPlacement::PvpEnd)
                              ->WithCancellation(token)
                              ->ExecuteAsync(),
                          token);
    }
    commands.Create<ReturnToPvpCatalogueCommand>()->Execute();
}

} // namespace KV
