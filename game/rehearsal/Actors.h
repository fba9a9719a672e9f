#pragma once

#include "engine/async/CompletionSource.h"
#include "game/battle/IBattleSession.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/IReviveOffer.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/battle/cameras/IGameplayCameraController.h"
#include "game/battle/input/IVehicleInputController.h"
#include "game/combat/CombatDamageBatch.h"
#include "game/combat/IProjectileInputController.h"
#include "game/combat/IWindTurnController.h"
#include "game/combat/wind/IWindState.h"
#include "game/rehearsal/Rehearsal.h"

namespace KV::Skarnhold
{

// Who plays what isn't there yet. Each of them leaves when the real one comes.

/// A hand that never moves: actors fire by themselves.
class VehicleHand : public Living, public IVehicleInputController
{
public:
    Observable<bool>& IsActive() override { return isActive; }

    Observable<bool>& IsMovementActive() override { return isMovementActive; }

    Vec2 Move() const override { return {}; }

    std::optional<TrajectoryIntent> DesiredTrajectory() const override { return {}; }

    bool ConsumeFireRequest() override { return false; }

private:
    Observable<bool> isActive{false}, isMovementActive{false};
};

class ProjectileHand : public Living, public IProjectileInputController
{
public:
    Observable<bool>& IsActive() override { return isActive; }

    ProjectileInputState State() const override { return {}; }

private:
    Observable<bool> isActive{false};
};

class CalmWind : public Living, public IWindState
{
public:
    const ReadOnly<WindSnapshot>& Current() const override { return current; }

    WindShotSnapshot CreateShotSnapshot(Vec3, Vec3) const override { return {}; }

private:
    Observable<WindSnapshot> current{WindSnapshot()};
};

/// Fires shells that do what the script says.
class Gunner : public Living, public IDisposable
{
public:
    Gunner(GameEntityScope& entity, VehicleFireSystem& trigger, ICombatActionFactory& actions,
           CombatDamageBatch& damage, Rehearsal& rehearsal);

    /// False while the last shot isn't over.
    bool Fire(const ScriptedTurn& turn);

    void Dispose() override { lifetime.Cancel(); }

private:
    Task<> ShootAsync(ScriptedTurn turn);
    Task<ShotResult> FlyAsync(ScriptedTurn turn, CombatActionContext context, Ref<SceneObject> shell);
    Task<> HarmLaterAsync(CombatActionContext context, std::vector<ScriptedHit> hits, float seconds);
    void Harm(const CombatActionContext& context, const std::vector<ScriptedHit>& hits, bool isDirectHit);
    BallisticTrajectory Aim(const ScriptedTurn& turn) const;

    GameEntityScope& entity;
    VehicleFireSystem& trigger;
    ICombatActionFactory& actions;
    CombatDamageBatch& damage;
    Rehearsal& rehearsal;
    CancellationScope lifetime;
};

/// Fires some time after the battle gives it the controls.
class PlayerActor : public Living, public IInitializable, public IDisposable
{
public:
    PlayerActor(IVehicleInputController& hand, Gunner& gunner, Rehearsal& rehearsal);

    void Initialize() override;
    void Dispose() override;

private:
    Task<> ActAsync(Token token);

    IVehicleInputController& hand;
    Gunner& gunner;
    Rehearsal& rehearsal;
    Subscription activity;
    std::unique_ptr<CancellationScope> turn;
};

class OpponentActor : public Living,
                      public IOpponentTurnController,
                      public IOpponentEvasionController,
                      public IDisposable
{
public:
    OpponentActor(Gunner& gunner, VehicleFireSystem& trigger, const BattleRules& rules, Rehearsal& rehearsal);

    Task<std::optional<ShotOperation>> ExecuteTurnAsync(Ref<GameEntityScope> target, Token token) override;
    Task<> ExecuteEvasionAsync(Token token) override;

    void Dispose() override { lifetime.Cancel(); }

private:
    Gunner& gunner;
    VehicleFireSystem& trigger;
    const BattleRules& rules;
    Rehearsal& rehearsal;
    CancellationScope lifetime;
};

/// Reaches each view after the script's time.
class ScriptedCamera : public Living, public IGameplayCameraController
{
public:
    explicit ScriptedCamera(const Rehearsal& rehearsal) : rehearsal(rehearsal) {}

    Task<> ChangeModeAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token) override;

    void FreezeEntityTargets(Ref<Transform>, Ref<Transform>) override {}

    void ResumeEntityTargets(Ref<Transform>, Ref<Transform>) override {}

    void FreezeTracking(Ref<Transform>) override {}

private:
    const Rehearsal& rehearsal;
};

/// Stands before the camera, real or not, and tells who looks.
class WatchedCamera : public Living, public IGameplayCameraController
{
public:
    explicit WatchedCamera(IGameplayCameraController& camera) : camera(camera) {}

    Event<GameplayCameraMode> ViewReached;

    Task<> ChangeModeAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token) override;
    void FreezeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor) override;
    void ResumeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor) override;
    void FreezeTracking(Ref<Transform> target) override;

    /// Changes of all kinds.
    int Calls() const { return calls; }

private:
    IGameplayCameraController& camera;
    int calls = 0;
};

/// The rest of the world: session, revive offer, wind, and a listener who may fail at any moment.
class World : public Living,
              public IBattleSession,
              public IReviveOffer,
              public IWindTurnController,
              public IGameplaySubSystem
{
public:
    explicit World(Rehearsal& rehearsal) : rehearsal(rehearsal) {}

    Event<MatchOutcome, MatchEndReason> SessionCompleted;
    Event<bool> ReviveOffered; // the answer

    bool TryBegin() override;
    void Complete(MatchOutcome outcome, MatchEndReason reason) override;
    Task<bool> ExecuteAsync(DeathContext deathContext, float opponentsHealthPercent, Token token) override;

    void OnPlayerTurnStarted() override { rehearsal.Reach(BattleMoment::PlayerTurnStarts); }

    void OnGameplayInitialized(GameplaySystem&) override { rehearsal.Reach(BattleMoment::Initialized); }

    void OnGameplayPreparing() override { rehearsal.Reach(BattleMoment::Preparing); }

    void OnGameplayPreparationCanceled() override { rehearsal.Reach(BattleMoment::PreparationCanceled); }

    void OnGameplayStarted() override { rehearsal.Reach(BattleMoment::Started); }

    void OnGameplayTurnCompleted() override { rehearsal.Reach(BattleMoment::TurnCompleted); }

    void OnGameplayOutcomeLatched(MatchOutcome) override { rehearsal.Reach(BattleMoment::OutcomeLatched); }

    void OnGameplayFinished(MatchOutcome) override { rehearsal.Reach(BattleMoment::Finished); }

private:
    Rehearsal& rehearsal;
};

} // namespace KV::Skarnhold
