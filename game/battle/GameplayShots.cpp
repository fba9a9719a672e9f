/*
 * Shows shots in flight and settles who may drive meanwhile. For a player's shot the camera, the
 * opponents' evasion and DrainShotAsync run side by side, and the last of these hands out the
 * result. What is started in a block hangs on a CancellationScope of that block, so leaving it
 * ends the work. Waits on a shot's stages are settled rather than awaited bare, so a cancelled or
 * failed shot ends its views quietly.
 */
#include "engine/core/Errors.h"
#include "engine/scene/Transform.h"
#include "game/battle/GameplaySystem.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/VehicleSpawnPose.h"
#include "game/core/GameConfig.h"

namespace KV
{

/// False when it was cancelled. A camera that fails doesn't hold up the battle.
Task<bool> GameplaySystem::ShowAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token)
{
    try
    {
        co_await cameras.ChangeModeAsync(mode, targets, token);
    }
    catch (const Cancelled&)
    {
        co_return false;
    }
    catch (...)
    {
        Log::Exception(std::current_exception(), this);
    }
    co_return true;
}

/// A vehicle is seen along the middle of its aim, also after a blast has thrown it on its side.
Task<bool> GameplaySystem::ShowEntityAsync(GameplayCameraMode mode, const GameEntityScope& entity, Transform& target,
                                           Token token)
{
    // The same transform serves as both targets. Only an entity with a VehicleSpawnPose gets a
    // heading of its own.
    GameplayCameraTargets targets{target, target};
    if (const auto* pose = entity.TryResolve<VehicleSpawnPose>()) targets.Heading = LookRotation(pose->AimForward);
    return ShowAsync(mode, std::move(targets), std::move(token));
}

Task<bool> GameplaySystem::ShowPlayerAsync(Token token)
{
    return ShowEntityAsync(GameplayCameraMode::PlayerVehicle, *roster.Player(), roster.Player()->GetTransform(),
                           std::move(token));
}

/// Ends when the shot has ended and been shown, however that went. Without a result the shot was cancelled or failed.
Task<std::optional<ShotResult>> GameplaySystem::DrainShotAsync(Task<> presentation, Task<ShotResult> completion)
{
    // Both waits hang on lifetime, not on the turn, so a shot is followed to its end even after
    // its turn was cancelled. A presentation that fails doesn't keep the completion from being
    // waited for.
    const Outcome<> shown = co_await Settle(Abandonable(presentation, lifetime.GetToken()));
    if (shown.IsFailed()) Log::Exception(shown.Failure(), this);
    const Outcome<ShotResult> ended = co_await Settle(Abandonable(completion, lifetime.GetToken()));
    if (ended.IsFailed()) Log::Exception(ended.Failure(), this);
    co_return ended.HasValue() ? std::optional(ended.Value()) : std::nullopt;
}

bool GameplaySystem::IsDecided() const
{
    return isEnding || matchState.Outcome() != MatchOutcome::InProgress;
}

bool GameplaySystem::MayPassiveSideMove() const
{
    // IsDecided knows the end that has begun and the outcome already latched; Evaluate also
    // catches a battle that is decided but not latched yet.
    return gameConfig.MovementDuringOpponentShotEnabled && !IsDecided() &&
           matchState.Evaluate() == MatchOutcome::InProgress;
}

Task<std::optional<ShotResult>> GameplaySystem::FollowPlayerShotAsync(ShotOperation shot, Token token)
{
    const Task<std::optional<ShotResult>> drain = DrainShotAsync(ShowPlayerShotAsync(shot, token), shot.Completion);
    // Stored before the first wait: if the turn is cancelled below, RunTerminalFlowAsync can still
    // wait for this shot before it shows the death.
    lastShot = drain;
    const CancellationScope evasion({token});
    Forget(LetOpponentsEvadeAsync(shot, evasion.GetToken()), this);

    const std::optional<ShotResult> result = co_await Abandonable(drain, token);
    co_await DamageSettledAsync(token);
    // Only the movement right is carried over. Combat, Projectile and OpponentMovement fall back
    // to their defaults, which closes them.
    ApplyInputPhase({.Movement = inputs.Movement});
    co_return result;
}

Task<> GameplaySystem::ShowPlayerShotAsync(ShotOperation shot, Token token)
{
    const Outcome<ShotTracking> tracked = co_await Settle(Abandonable(shot.Tracking, token));
    if (!tracked.HasValue() || IsDecided()) co_return;
    const ShotTracking tracking = tracked.Value();
    {
        // The inner block ends the view as soon as the shot's tracking has ended, so its camera
        // changes are cancelled before the target is frozen below.
        const CancellationScope view({token});
        Forget(ShowFlightAndAftermathAsync(tracking, view.GetToken()), this);
        co_await Settle(Abandonable(tracking.Ended, token));
    }
    if (!IsLeft()) cameras.FreezeTracking(tracking.Target);
}

Task<> GameplaySystem::ShowFlightAndAftermathAsync(ShotTracking tracking, Token token)
{
    {
        // Closing this block cancels the projectile view before the aftermath view is asked for.
        // AftermathStarted yielding false means there is none to show, and the flight view ends
        // there as well.
        const CancellationScope flight({token});
        Forget(ShowAsync(GameplayCameraMode::Projectile, {tracking.Target, tracking.Target}, flight.GetToken()), this);
        const Outcome<bool> aftermath = co_await Settle(Abandonable(tracking.AftermathStarted, token));
        if (!aftermath.HasValue() || !aftermath.Value() || IsDecided()) co_return;
    }
    co_await ShowAsync(GameplayCameraMode::ProjectileAftermath, {tracking.Target, tracking.Target}, token);
}

Task<> GameplaySystem::LetOpponentsEvadeAsync(ShotOperation shot, Token token)
{
    const Outcome<> launch = co_await Settle(Abandonable(shot.LaunchStarted, token));
    // A shot that is over by the time its launch is noticed leaves nothing to evade.
    if (!launch.HasValue() || shot.Completion.IsDone() || !MayPassiveSideMove()) co_return;
    SetOpponentMovement(true);
    // Ends with this method, and with it every evasion still under way.
    const CancellationScope window({token});
    for (const Ref<GameEntityScope>& opponent : roster.Opponents())
        if (auto* controller = IsAlive(opponent) ? TryResolve<IOpponentEvasionController>(opponent) : nullptr)
            Forget(EvadeAsync(*controller, window.GetToken()), this);
    // Settled, so that the movement is taken back on the next line even when the token was
    // cancelled or the shot failed.
    co_await Settle(Abandonable(shot.Completion, token));
    SetOpponentMovement(false);
}

Task<> GameplaySystem::EvadeAsync(IOpponentEvasionController& controller, Token token)
{
    co_await Abandonable(controller.ExecuteEvasionAsync(token), token);
}

void GameplaySystem::SetOpponentMovement(bool isOn)
{
    // Starts from a copy of the current phase, so the player's own rights stay as they are.
    InputPhase next = inputs;
    next.OpponentMovement = isOn;
    ApplyInputPhase(std::move(next));
}

/// The player sees it coming, and may drive away.
Task<> GameplaySystem::ShowOpponentShotAsync(ShotOperation shot, Token token)
{
    const Outcome<> launch = co_await Settle(Abandonable(shot.LaunchStarted, token));
    if (!launch.HasValue()) co_return;
    // The camera is on its way before the inputs open, and is waited for afterwards, so the player
    // can drive while it still moves.
    const Task<bool> view = ShowPlayerAsync(token);
    if (MayPassiveSideMove())
        ApplyInputPhase({.Combat = inputs.Combat, .Movement = roster.Player(), .Projectile = inputs.Projectile});
    co_await view;
}

} // namespace KV
