#pragma once

#include "game/battle/IBattleSession.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/battle/cameras/IGameplayCameraController.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/battle/input/PlayerVehicleInputController.h"
#include "game/battle/revive/IReviveOffer.h"
#include "game/combat/wind/IWindState.h"
#include "game/combat/wind/IWindTurnController.h"
#include "game/rehearsal/Rehearsal.h"

namespace KV
{

// Who plays what chance, people and other services would decide, so that each performance is the same.

class CalmWind : public Living, public IWindState
{
public:
    const ReadOnly<WindSnapshot>& Current() const override { return current; }

    WindShotSnapshot CreateShotSnapshot(Vec3, Vec3) const override { return {}; }

private:
    Observable<WindSnapshot> current{WindSnapshot()};
};

/// Once the battle gives it the controls, it fires after some time by itself, or draws strokes on the screen.
class PlayerActor : public Living, public IInitializable, public IDisposable
{
public:
    PlayerActor(PlayerVehicleInputController& hand, const VehicleAimSystem& aim, VehicleFireSystem& trigger,
                Armament& armament, Rehearsal& rehearsal);

    void Initialize() override;
    void Dispose() override;

private:
    Task<> ActAsync(Token token);

    PlayerVehicleInputController& hand;
    const VehicleAimSystem& aim;
    VehicleFireSystem& trigger;
    Armament& armament;
    Rehearsal& rehearsal;
    Subscription activity, shots;
    bool isByItself = false; // the present shot, not by finger
    std::unique_ptr<CancellationScope> turn;
};

class OpponentActor : public Living,
                      public IOpponentTurnController,
                      public IOpponentEvasionController,
                      public IDisposable
{
public:
    OpponentActor(BotVehicleInputController& hand, const VehicleAimSystem& aim, VehicleFireSystem& trigger,
                  Armament& armament, const BattleRules& rules, Rehearsal& rehearsal);

    Task<std::optional<ShotOperation>> ExecuteTurnAsync(Ref<GameEntityScope> target, Token token) override;
    Task<> ExecuteEvasionAsync(Token token) override;

    void Dispose() override { lifetime.Cancel(); }

private:
    BotVehicleInputController& hand;
    const VehicleAimSystem& aim;
    VehicleFireSystem& trigger;
    Armament& armament;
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
    Event<> AskedInVain; // the camera turns to an opponent when nobody waits for that any more

    Task<> ChangeModeAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token) override;
    void FreezeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor) override;
    void ResumeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor) override;
    void FreezeTracking(Ref<Transform> target) override;

private:
    IGameplayCameraController& camera;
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

} // namespace KV
