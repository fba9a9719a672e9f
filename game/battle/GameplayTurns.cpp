/*
 * Plays a single turn, the player's or an opponent's, from its opening to its count.
 * BeginTurnAsync opens it and lets earlier damage settle; a Decision then covers the wait for a
 * shot, with a time limit where the rules set one; after that the shot is followed, and
 * NotifyTurnCompleted counts the turn and may start the end of the battle. The timer reaches the
 * waiting turn through the battle's `decision` pointer. Much can change during a wait, so state is
 * checked again afterwards.
 */
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "game/battle/GameplayDecision.h"
#include "game/battle/GameplayTurnTimer.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/wind/IWindTurnController.h"

#include <algorithm>

namespace KV
{

namespace
{

bool HasDeactivatedProjectile(const ShotResult& result)
{
    // One such projectile is enough. A shot without projectiles has none, so it still gets the
    // player's review pause.
    return std::ranges::any_of(result.ProjectileResults, [](const ShotProjectileResult& projectile) {
        return projectile.Resolution.Type == ProjectileResolutionType::Deactivated;
    });
}

} // namespace

GameplaySystem::Decision::Decision(GameplaySystem& battle, const GameEntityScope& participant, Token token)
    : battle(battle), lifetime({token})
{
    if (battle.rules.HasTurnTimeLimit()) StartTimer(participant);
    battle.decision = this;
}

void GameplaySystem::Decision::StartTimer(const GameEntityScope& participant)
{
    // Subscribed before the turn starts waiting for the shot: the timer has stopped by the time
    // that wait goes on inside the same event, and a shot just fired can't time out.
    shotStarted = participant.Resolve<VehicleFireSystem>().ShotSequenceStarted.Subscribe(
        [&timer = battle.timer](const ShotOperation&) { timer.Stop(); });
    const BattleRules& rules = battle.rules;
    const bool isPlayersTurn = &participant == battle.roster.Player().Get();
    // Skipping costs time until the next shot sets the count back to 0: with durations of 30 and
    // 10 seconds, the turn after a skip has 10. A skipped duration of 0 turns this off.
    const bool isShort = isPlayersTurn && battle.playerSkippedTurns > 0 && rules.SkippedTurnDurationSeconds > 0;
    battle.timer.Start(isShort ? rules.SkippedTurnDurationSeconds : rules.TurnDurationSeconds, rules.TurnWarningSeconds,
                       isPlayersTurn);
}

GameplaySystem::Decision::~Decision()
{
    // If another Decision has taken the place since, its pointer must stay.
    if (battle.decision == this) battle.decision = nullptr;
    shotStarted.Reset();
    battle.timer.Stop();
}

void GameplaySystem::Decision::TimeOut()
{
    // Set before the cancellation, which may wake the waiting turn inside this call. That turn
    // reads the flag to tell a timeout from a cancelled turn, and then destroys this Decision, so
    // cancelling comes last.
    hasTimedOut = true;
    battle.CloseInputs();
    lifetime.Cancel();
}

void GameplaySystem::OnTurnTimerExpired()
{
    if (decision) decision->TimeOut();
}

Task<> GameplaySystem::DamageSettledAsync(Token token)
{
    return WaitUntil([&batch = damage] { return !batch.IsActive(); }, std::move(token));
}

/// Always takes a frame: who hears of the last turn's end still finds its values, and instant turns don't pile up.
Task<bool> GameplaySystem::BeginTurnAsync(Ref<GameEntityScope> participant, Token token)
{
    if (token.IsCancelled() || isEnding || !IsAlive(participant)) co_return false;
    // The number is used up here, even when the turn turns out unable to go on.
    currentTurn = {participant, currentTurn.Number + 1};
    LogErrors([this] { effects.BeginTurn(currentTurn.Participant, currentTurn.Number); }, this);
    const bool isSettled = co_await UnlessCancelled(DamageSettledAsync(token));
    // The damage waited for may have killed the participant or decided the battle. Evaluate can
    // tell only now, as it answers InProgress while a batch is active.
    co_return isSettled && !isEnding && matchState.Evaluate() == MatchOutcome::InProgress && IsAlive(participant);
}

void GameplaySystem::NotifyTurnCompleted()
{
    LogErrors([this] { effects.CompleteTurn(currentTurn.Participant, currentTurn.Number); }, this);
    TellAll([](IGameplaySubSystem& subSystem) { subSystem.OnGameplayTurnCompleted(); });
    (currentTurn.Participant == roster.Player() ? playerTurnsCompleted : opponentTurnsCompleted)++;
    // A round counts once both sides have played it. With a limit of 3, player 3 and opponents 2
    // give 2, and the battle goes on until the opponents' third turn. The turns of all opponents
    // share one counter.
    if (!rules.HasRoundLimit() || isEnding || std::min(playerTurnsCompleted, opponentTurnsCompleted) < rules.MaxRounds)
        return;
    isRoundLimitReached = true;
    StartTerminalFlow();
}

/// Gives the opponent that should act next: chosen when the player fires, before the shot has done any harm.
Task<Ref<GameEntityScope>> GameplaySystem::RunPlayerTurnAsync(Token token)
{
    const Ref<VehicleScope>& player = roster.Player();
    if (!co_await BeginTurnAsync(player, token)) co_return {};
    LogErrors([this] { wind.OnPlayerTurnStarted(); }, this);

    std::optional<ShotOperation> shot;
    {
        const Decision decision(*this, *player, token);
        // The wait begins before the controls open, so a shot fired at once isn't missed.
        Task<ShotOperation> next = player->Resolve<VehicleFireSystem>().WaitForNextShotAsync(decision.GetToken());
        ApplyInputPhase({.Combat = player, .Movement = player});
        LetPlayerSelectWeapon(!isEnding);
        shot = co_await UnlessCancelled(next);
        if (!shot) co_return EndPlayerTurnWithoutShot(decision.HasTimedOut(), token);
    }

    playerSkippedTurns = 0;
    LetPlayerSelectWeapon(false);
    ApplyInputPhase({.Projectile = player});
    const Ref<GameEntityScope> nextOpponent = GetNextActionableOpponent();
    const std::optional<ShotResult> result = co_await FollowPlayerShotAsync(*shot, token);
    NotifyTurnCompleted();
    if (result && !HasDeactivatedProjectile(*result)) co_await Delay(pace.PlayerShotReviewDelay, token, Time::Unscaled);
    co_return nextOpponent;
}

Ref<GameEntityScope> GameplaySystem::EndPlayerTurnWithoutShot(bool hasTimedOut, const Token& token)
{
    ApplyInputPhase({});
    // Running out of time is a completed turn and a skip. A cancelled turn is neither, and leaves
    // both counts alone.
    if (hasTimedOut && !token.IsCancelled() && !isEnding)
    {
        NotifyTurnCompleted();
        RegisterSkippedPlayerTurn();
    }
    return GetNextActionableOpponent();
}

void GameplaySystem::RegisterSkippedPlayerTurn()
{
    playerSkippedTurns++;
    if (isEnding || IsLeft() || !rules.HasSkippedTurnsLimit() || playerSkippedTurns < rules.MaxSkippedTurns) return;
    // The last allowed skip costs all remaining health as ordinary damage: with a limit of 3 and
    // 40 health left, the third skip in a row deals 40.
    const int health = roster.Player()->Resolve<EntityHealth>().CurrentHealth().Value();
    roster.Player()->Resolve<EntityDamageSystem>().ApplyDamage(health, {});
}

/// False when the opponent couldn't act, or was cut short by its end.
Task<bool> GameplaySystem::RunOpponentTurnAsync(Ref<GameEntityScope> opponent, Token token)
{
    CloseInputs();
    std::optional<ShotOperation> shot;
    {
        // Ends when the turn is cancelled or the opponent dies, without cancelling the turn's own
        // token, which is still needed to show the player again.
        CancellationScope preparation({token});
        auto* controller = TryResolve<IOpponentTurnController>(opponent);
        if (!controller || !IsAlive(opponent)) co_return false;
        const Subscription death = opponent->Resolve<EntityHealth>().IsAlive().Subscribe([&preparation](bool isAlive) {
            if (!isAlive) preparation.Cancel();
        });
        if (!co_await ShowEntityAsync(GameplayCameraMode::OpponentEntity, *opponent, opponent->GetTransform(),
                                      preparation.GetToken()))
            co_return false;
        if (!co_await BeginTurnAsync(opponent, token)) co_return false;

        {
            const Decision decision(*this, *opponent, preparation.GetToken());
            ApplyInputPhase({.Combat = opponent, .Movement = opponent});
            // The controller is told to stop by the decision's token, but is given up only with
            // the turn's. A shot that it still hands over after a timeout is therefore followed
            // like any other.
            shot = co_await AskOpponentAsync(*controller, decision.GetToken(), token);
        }
        if (!shot)
        {
            ApplyInputPhase({});
            // Dead or cancelled, the opponent had no turn to count. One that merely didn't shoot,
            // or ran out of time, did.
            if (preparation.IsCancelled()) co_return false;
            NotifyTurnCompleted();
            co_await ShowPlayerAsync(token);
            co_return true;
        }
    }
    co_await FollowOpponentShotAsync(*shot, token);
    co_return true;
}

/// One that fails counts as one that doesn't shoot. Nobody waits for an answer once the turn is over.
Task<std::optional<ShotOperation>> GameplaySystem::AskOpponentAsync(IOpponentTurnController& controller, Token decision,
                                                                    Token turn)
{
    try
    {
        co_return co_await Abandonable(controller.ExecuteTurnAsync(roster.Player(), decision), turn);
    }
    catch (const Cancelled&)
    {}
    catch (...)
    {
        Log::Exception(std::current_exception(), this);
    }
    co_return std::nullopt;
}

Task<> GameplaySystem::FollowOpponentShotAsync(ShotOperation shot, Token token)
{
    ApplyInputPhase({.Projectile = currentTurn.Participant});
    // The shot is followed on the battle's lifetime, not the turn's token: the turn may stop
    // waiting while the shot is still brought to its end, and `lastShot` keeps hold of it.
    const Task<std::optional<ShotResult>> drain =
        DrainShotAsync(ShowOpponentShotAsync(shot, lifetime.GetToken()), shot.Completion);
    lastShot = drain;
    const std::optional<ShotResult> result = co_await Abandonable(drain, token);
    co_await DamageSettledAsync(token);
    ApplyInputPhase({.Movement = inputs.Movement});

    // Asked after the damage has settled, so that a player whom this very shot killed gets no
    // cooldown.
    const bool hasHurtPlayer =
        result && IsAlive(roster.Player()) && Contains(result->AffectedEntities, roster.Player());
    NotifyTurnCompleted();
    if (hasHurtPlayer) co_await Delay(pace.NonLethalHitCooldown, token, Time::Unscaled);
}

} // namespace KV
