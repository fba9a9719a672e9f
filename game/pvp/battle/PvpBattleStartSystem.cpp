/*
 * Runs the duel as a task nobody waits for: first the loading lock has to open, then the gameplay
 * runs, and RunAsync judges how it ended. Cancelling the lifetime ends this without a way back to
 * the catalogue.
 */
#include "game/pvp/battle/PvpBattleStartSystem.h"

#include "engine/async/Waits.h"
#include "game/common/AsyncOperationLocker.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/pvp/battle/PvpBattleSession.h"
#include "game/pvp/battle/ReturnToPvpCatalogueCommand.h"

namespace KV
{

void PvpBattleStartSystem::Start()
{
    Forget(RunAsync(lifetime.GetToken()), this);
}

Task<> PvpBattleStartSystem::FightAsync(Token token)
{
    co_await Abandonable(loadingLocker.WaitUnlockAsync(), token);
    co_await levelEntryPoint.RunGameplayAsync(token);
}

/// The command ends this very level, so nobody waits for it here.
Task<> PvpBattleStartSystem::RunAsync(Token token)
{
    const Outcome<> end = co_await Settle(FightAsync(token));
    // A run without an error isn't enough: if the session never began, the player still has to be
    // brought back.
    if (token.IsCancelled() || (end.HasValue() && session.IsBegun())) co_return;
    if (end.IsFailed()) Log::Exception(end.Failure(), this);
    if (!session.IsBegun()) Log::Error("The PvP match could not begin; returning to the catalogue.");
    const auto wayBack = commands.Create<ReturnToPvpCatalogueCommand>();
    // The command is executed only once it is no longer busy.
    co_await WaitUntil([wayBack] { return !wayBack->IsBusy(); }, token);
    wayBack->Execute();
}

} // namespace KV
