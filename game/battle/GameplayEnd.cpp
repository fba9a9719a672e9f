/*
 * Takes a battle from its last blow to a latched outcome, or back to the fighting.
 * StartTerminalFlow only stops what is running and sets isEnding; the waiting part,
 * RunTerminalFlowAsync, is called by RunBattleAsync once the turn loop has unwound, and its bool
 * says whether turns are taken again. In between, it lets damage settle, shows the death and may
 * offer a revival. The match is evaluated afresh after such waits, because burning or late damage
 * can still change the answer until LatchOutcome.
 */
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "game/battle/GameplaySystem.h"
#include "game/battle/GameplayTurnTimer.h"
#include "game/battle/IBattleSession.h"
#include "game/battle/PresentationAnchor.h"
#include "game/battle/revive/PlayerRevival.h"
#include "game/combat/entities/IEntityDestruction.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/level/GameplayFlowConfig.h"

namespace KV
{

void GameplaySystem::AbandonBattle()
{
    // Has no effect before the start, during an end or after the finish. The flag is set before
    // StartTerminalFlow, whose cancel may resume waiting code at once, and RunTerminalFlowAsync
    // asks for it first.
    if (!IsBattleActive()) return;
    isAbandoned = true;
    StartTerminalFlow();
}

void GameplaySystem::TryStartTerminalFlow()
{
    if (IsBattleActive() && matchState.Evaluate() != MatchOutcome::InProgress) StartTerminalFlow();
}

/// The fighting stops inside this call; the end begins there as well, or when the battle has started.
void GameplaySystem::StartTerminalFlow()
{
    // isEnding goes up before anything is stopped: it makes a nested call return here, and
    // ApplyInputPhase refuses everybody while it is set.
    if (isEnding || IsLeft()) return;
    isEnding = true;
    // Whom the camera shows unless the player has lost. With a living player that is the opponent
    // who fell last, or the first of the roster if none has fallen, as can happen at the round
    // limit.
    terminalEntity = roster.Player();
    if (IsAlive(roster.Player()) && !roster.Opponents().empty())
        terminalEntity = lastDefeatedOpponent.IsEmpty() ? roster.Opponents().front() : lastDefeatedOpponent;
    timer.Stop();
    SetEffectsActive(false);
    CloseInputs();
    // Comes last, since cancelling may run the waiting turn code inside this call. Outside
    // RunTurnLoopAsync the pointer is null and there is nothing to cancel.
    if (turnLoop) turnLoop->Cancel();
}

/// True when the battle goes on after all. The loss of a player who may be revived isn't fixed before the offer was
/// declined.
Task<bool> GameplaySystem::RunTerminalFlowAsync(Token token)
{
    if (isAbandoned) co_return co_await EndBattleAsync(token);
    co_await NextFrame(token);
    MatchOutcome outcome = co_await AskOutcomeAsync(token);
    if (outcome == MatchOutcome::InProgress && !isRoundLimitReached) co_return ResumeFighting();
    const bool mayRevive = outcome == MatchOutcome::PlayerLost && rules.ReviveEnabled && !isRoundLimitReached;
    // A loss that may be revived stays open; every other outcome is latched before the
    // presentation, so the subsystems hear of it before the camera moves.
    if (!mayRevive) outcome = LatchOutcome();

    // The exchange leaves an empty task behind, so that a second end after a revival doesn't wait
    // for the same shot.
    co_await Abandonable(std::exchange(lastShot, {}), token);
    const bool isShown = outcome == MatchOutcome::PlayerLost
                             ? co_await PresentEndAsync(GameplayCameraMode::PlayerDeath, roster.Player(), token)
                             : co_await PresentEndAsync(GameplayCameraMode::OpponentEntity, terminalEntity, token);
    // PresentEndAsync reports a cancel as false, which would otherwise lead on to EndBattleAsync
    // and latch an outcome for a caller who has left.
    token.ThrowIfCancelled();
    const bool isRevived = mayRevive && isShown && co_await RevivePlayerAsync(token);
    co_return isRevived ? co_await ContinueRevivedAsync(token) : co_await EndBattleAsync(token);
}

Task<MatchOutcome> GameplaySystem::AskOutcomeAsync(Token token)
{
    if (damage.IsActive()) co_await DamageSettledAsync(token);
    co_return matchState.Evaluate();
}

/// True when neither was cancelled, nor the presentation failed.
Task<bool> GameplaySystem::PresentEndAsync(GameplayCameraMode mode, Ref<GameEntityScope> entity, Token token)
{
    if (token.IsCancelled()) co_return false; // who was told of the outcome has left
    Transform& target =
        mode == GameplayCameraMode::PlayerDeath ? entity->GetTransform() : PresentationAnchorOf(*entity);
    // The camera moves while the destruction plays. Both are waited for, and a destruction that
    // fails is logged and turns into false instead of ending the battle with an exception.
    const Task<bool> view = ShowEntityAsync(mode, *entity, target, token);
    const Outcome<> death = co_await Settle(PresentDeathAsync(entity, token));
    if (death.IsFailed()) Log::Exception(death.Failure(), this);
    if (!co_await view) co_return false;
    co_return death.HasValue();
}

Task<> GameplaySystem::PresentDeathAsync(Ref<GameEntityScope> entity, Token token)
{
    // Someone still alive, or without a destruction of its own, gives nothing to wait for.
    // ResultDelay then holds the view, in unscaled time, so slow motion doesn't stretch it.
    auto* presentation = IsAlive(entity) ? nullptr : TryResolve<IEntityDestructionPresentation>(entity);
    co_await (presentation ? presentation->WaitForCompletionAsync(token)
                           : Delay(pace.ResultDelay, token, Time::Unscaled));
}

/// An offer or a recovery that fails counts as declined.
Task<bool> GameplaySystem::RevivePlayerAsync(Token token)
{
    if (!playerDeathContext.AllowsRecovery()) co_return false;
    try
    {
        if (!co_await revival.OfferAsync(playerDeathContext, token)) co_return false;
        co_await revival.RebuildAsync(token);
        // Restore comes after the rebuild and the camera's return, and has the last word on
        // whether the player is back.
        if (co_await ShowPlayerAsync(token)) co_return revival.Restore();
    }
    catch (const Cancelled&)
    {}
    catch (...)
    {
        Log::Exception(std::current_exception(), this);
    }
    // A Cancelled caught above may come from the offer alone, which counts as declined. If the
    // token itself was cancelled, it is thrown again here.
    token.ThrowIfCancelled();
    co_return false;
}

/// Meanwhile the opponents may have burned down.
Task<bool> GameplaySystem::ContinueRevivedAsync(Token token)
{
    // Matters when the player died before the start was told; otherwise isStartTold makes it a
    // no-op.
    NotifyGameplayStarted();
    if (co_await AskOutcomeAsync(token) == MatchOutcome::InProgress)
    {
        LetPlayerSelectWeapon(true);
        co_return ResumeFighting();
    }
    // With the player back on his feet only a win has a death left to show, that of the opponent
    // who fell last.
    if (LatchOutcome() == MatchOutcome::PlayerWon && lastDefeatedOpponent)
        co_await PresentEndAsync(GameplayCameraMode::OpponentEntity, lastDefeatedOpponent, token);
    token.ThrowIfCancelled();
    co_return co_await EndBattleAsync(token);
}

/// Without an outcome the battle goes on.
Task<bool> GameplaySystem::EndBattleAsync(Token token)
{
    if (!isAbandoned) co_await AskOutcomeAsync(token);
    const MatchOutcome outcome = LatchOutcome();
    if (outcome == MatchOutcome::InProgress) co_return ResumeFighting();
    FinishGameplay(outcome);
    co_return false;
}

MatchOutcome GameplaySystem::LatchOutcome()
{
    const MatchOutcome outcome = isAbandoned ? matchState.Abandon() : matchState.Complete(isRoundLimitReached);
    // The exchange stands last, so an undecided battle doesn't use up the flag. A loss without a
    // revival comes through here twice, from RunTerminalFlowAsync and from EndBattleAsync, and is
    // told once.
    if (outcome == MatchOutcome::InProgress || IsLeft() || std::exchange(isOutcomeTold, true)) return outcome;
    LogErrors([&] { session.Complete(outcome, matchState.EndReason()); }, this);
    TellAll([outcome](IGameplaySubSystem& subSystem) { subSystem.OnGameplayOutcomeLatched(outcome); });
    return outcome;
}

void GameplaySystem::FinishGameplay(MatchOutcome outcome)
{
    if (isFinished || IsLeft()) return;
    isFinished = true;
    SetEffectsActive(false);
    timer.Stop();
    TellAll([outcome](IGameplaySubSystem& subSystem) { subSystem.OnGameplayFinished(outcome); });
}

bool GameplaySystem::ResumeFighting()
{
    // Lets CanGoOn pass again. The death context is emptied too, so that a later end can't work
    // with the one already dealt with.
    isEnding = false;
    terminalEntity = {};
    playerDeathContext = {};
    SetEffectsActive(true);
    return true;
}

void GameplaySystem::NotifyGameplayStarted()
{
    if (std::exchange(isStartTold, true)) return;
    TellAll([](IGameplaySubSystem& subSystem) { subSystem.OnGameplayStarted(); });
}

} // namespace KV
