/*
 * Plays the player, the opponent, the camera and the rest of the world from the script that
 * Rehearsal holds. The two shooters take their next turn from it, load the armament accordingly
 * and fire through the input controllers. World reports the moments of the battle back to the
 * rehearsal, and WatchedCamera raises events around the camera that it wraps.
 */
#include "game/rehearsal/Actors.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/core/Errors.h"
#include "game/battle/PresentationAnchor.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/rehearsal/ScriptedEffect.h"

namespace KV
{

namespace
{

constexpr float LateSeconds = 3;

std::exception_ptr Failure(std::string sentence)
{
    return std::make_exception_ptr(Error("Scripted: " + std::move(sentence)));
}

/// The turn names a projectile, or says how the first one ends, which is there for that.
void Load(Armament& armament, const ScriptedTurn& turn)
{
    // The first projectile must end in a ScriptedEffectConfig, or the cast below throws.
    const ArmamentEntryPointer scripted = armament.Projectiles().front();
    dynamic_cast<ScriptedEffectConfig&>(*scripted->Config->TerminalEffect).Turn = turn;
    // Selected first as the one to fall back on: it stays when turn.Weapon names no other entry.
    armament.Select(scripted);
    for (const ArmamentEntryPointer& entry : armament.Projectiles())
        if (entry != scripted && entry->Config->Id() == turn.Weapon) armament.Select(entry);
}

void Shoot(BaseVehicleInputController& hand, const VehicleAimSystem& aim, const GameEntityScope& target)
{
    const VehicleAimTargetSolution solution = aim.SolveTarget(PresentationAnchorOf(target).Position(), 1);
    hand.SetTrajectory(aim.CreateSnapshot(solution.Angles).Trajectory);
    hand.RequestFire();
}

} // namespace

PlayerActor::PlayerActor(PlayerVehicleInputController& hand, const VehicleAimSystem& aim, VehicleFireSystem& trigger,
                         Armament& armament, Rehearsal& rehearsal)
    : hand(hand), aim(aim), trigger(trigger), armament(armament), rehearsal(rehearsal)
{}

void PlayerActor::Initialize()
{
    activity = hand.IsActive().Subscribe([this](bool isActive) {
        // The mark goes with the former turn. Otherwise a turn that ended before its shot would
        // excuse a finger's shot in the next one.
        turn.reset();
        isByItself = false;
        if (!isActive) return;
        turn = std::make_unique<CancellationScope>();
        Forget(ActAsync(turn->GetToken()), this);
    });
    shots = trigger.ShotSequenceStarted.Subscribe([this](const ShotOperation&) {
        // One scripted shot uses up the mark, so the next shot counts as a finger's again.
        if (!std::exchange(isByItself, false)) rehearsal.FingerFired.Raise(aim.CurrentAngles());
    });
}

Task<> PlayerActor::ActAsync(Token token)
{
    const ScriptedTurn script = rehearsal.NextTurn();
    Load(armament, script);
    for (const Stroke& stroke : script.Strokes)
        co_await DrawAsync(stroke, token);
    // With strokes the shot is left to the finger, and without After there is none. Only a turn
    // with After alone goes on.
    if (!script.Strokes.empty() || !script.After) co_return;
    co_await Delay(*script.After, token);
    // Set before Shoot, because the shot may start while the request is still being handled, and
    // the subscription reads the mark then.
    isByItself = true;
    Shoot(hand, aim, rehearsal.FirstTarget(script));
}

void PlayerActor::Dispose()
{
    activity.Reset();
    shots.Reset();
    turn.reset();
}

OpponentActor::OpponentActor(BotVehicleInputController& hand, const VehicleAimSystem& aim, VehicleFireSystem& trigger,
                             Armament& armament, const BattleRules& rules, Rehearsal& rehearsal)
    : hand(hand), aim(aim), trigger(trigger), armament(armament), rules(rules), rehearsal(rehearsal)
{}

Task<std::optional<ShotOperation>> OpponentActor::ExecuteTurnAsync(Ref<GameEntityScope> target, Token token)
{
    const ScriptedTurn script = rehearsal.NextTurn();
    if (script.Answer == OpponentAnswer::Fails) std::rethrow_exception(Failure("the opponent has lost its head."));
    if (script.Answer == OpponentAnswer::IsCancelled) throw Cancelled();
    if (script.Answer == OpponentAnswer::Late)
    {
        // Waits on the actor's lifetime and not on the turn's token, so the answer comes even when
        // the turn has been cancelled. With After at 2 it takes 2 + 3 = 5 seconds.
        co_await Delay(script.After.value_or(0) + LateSeconds, lifetime.GetToken());
        co_return std::nullopt;
    }
    // Without After the opponent doesn't shoot. Under a time limit it waits below until the token
    // ends the turn; without a limit it gives up here.
    if (!script.After && !rules.HasTurnTimeLimit()) co_return std::nullopt;
    co_await Delay(script.After.value_or(1e6f), token);
    // The wait begins before Shoot, or a shot that starts at once would be missed.
    Task<ShotOperation> shot = trigger.WaitForNextShotAsync(token);
    Load(armament, script);
    Shoot(hand, aim, *target);
    co_return co_await std::move(shot);
}

Task<> OpponentActor::ExecuteEvasionAsync(Token token)
{
    co_await Delay(1, token);
}

Task<> ScriptedCamera::ChangeModeAsync(GameplayCameraMode, GameplayCameraTargets, Token token)
{
    const float seconds = rehearsal.Script().Camera;
    return seconds > 0 ? Delay(seconds, std::move(token), Time::Unscaled) : Task<>();
}

Task<> WatchedCamera::ChangeModeAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token)
{
    // Looked at before the call is passed on, since the token may also be cancelled while the
    // camera moves, which is no reason to complain.
    if (token.IsCancelled() && mode == GameplayCameraMode::OpponentEntity) AskedInVain.Raise();
    co_await camera.ChangeModeAsync(mode, targets, token);
    // Not raised when the camera's change throws, so a view that is told was reached.
    ViewReached.Raise(mode);
}

void WatchedCamera::FreezeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor)
{
    camera.FreezeEntityTargets(root, presentationAnchor);
}

void WatchedCamera::ResumeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor)
{
    camera.ResumeEntityTargets(root, presentationAnchor);
}

void WatchedCamera::FreezeTracking(Ref<Transform> target)
{
    camera.FreezeTracking(target);
}

bool World::TryBegin()
{
    rehearsal.Reach(BattleMoment::SessionBegins);
    return true;
}

void World::Complete(MatchOutcome outcome, MatchEndReason reason)
{
    // The outcome is told first, so listeners have it even if Reach throws.
    SessionCompleted.Raise(outcome, reason);
    rehearsal.Reach(BattleMoment::SessionCompletes);
}

Task<bool> World::ExecuteAsync(DeathContext, float, Token token)
{
    // Taken before the wait, so a cancelled offer uses up its answer too.
    const ScriptedRevive answer = rehearsal.NextRevive();
    co_await Delay(1, token, Time::Unscaled);
    if (answer.Fails) std::rethrow_exception(Failure("the revive screen is broken."));
    ReviveOffered.Raise(answer.IsAccepted);
    co_return answer.IsAccepted;
}

} // namespace KV
