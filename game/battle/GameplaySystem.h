#pragma once

#include "engine/async/Combine.h"
#include "engine/inject/All.h"
#include "game/battle/BattleRules.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/battle/MatchState.h"
#include "game/battle/cameras/IGameplayCameraController.h"
#include "game/combat/entities/DeathContext.h"
#include "game/combat/shots/ShotOperation.h"
#include "game/common/CancellationScope.h"

namespace KV
{

class GameConfig;
class BattleEffectsSystem;
class GameplayFlowConfig;
class GameplayTurnTimer;
class IBattleSession;
class IOpponentEvasionController;
class IOpponentTurnController;
class IWindTurnController;
class PlayerRevival;

struct GameplayTurnContext
{
    Ref<GameEntityScope> Participant;
    int Number = 0; // of all turns of the battle, from 1
};

/// Plays one battle, turn by turn, from its preparation to its outcome:
///
///     battle.PrepareGameplayStart();                    // the player may drive already
///     co_await battle.StartGameplayAsync(level);        // ends with the battle, or when the token says so
///
/// Damage, shots and timers reach it in the middle of its waits, and may end a turn inside their call. So each step
/// changes its own state first and cancels last.
///
/// Every wait hangs on one of these lifetimes:
///
///     lifetime                             ends with Dispose
///     ├─ gameplay                          ends when the caller leaves
///     │  └─ turn loop                      ends when the fighting does
///     │     ├─ decision                    ends when its time runs out
///     │     ├─ an opponent's preparation   ends with that opponent; its decision hangs below
///     │     ├─ view of the player's shot   ends with the shot's tracking
///     │     └─ evasion                     ends with the shot
///     └─ view of an opponent's shot        outlives the turn
class GameplaySystem : public Living, public IInitializable, public IDisposable
{
public:
    GameplaySystem(All<IGameplaySubSystem> subSystems, GameplayRoster& roster, MatchState& matchState,
                   IGameplayCameraController& cameras, const GameConfig& gameConfig, const GameplayFlowConfig& pace,
                   IWindTurnController& wind, PlayerRevival& revival, BattleEffectsSystem& effects,
                   CombatDamageBatch& damage, const BattleRules& rules, IBattleSession& session,
                   GameplayTurnTimer& timer);

    /// The player may choose a weapon now.
    const ReadOnly<bool>& CanSelectPlayerWeapon() const { return canSelectPlayerWeapon; }

    /// Both sides are fighting.
    bool IsBattleActive() const { return isStarted && !isEnding && !isFinished; }

    void PrepareGameplayStart();

    /// Without effect once the battle has started.
    void CancelGameplayPreparation();

    /// When the session refuses, or the token cancels before the start, the battle can be started again.
    Task<> StartGameplayAsync(Token token);

    /// The player has left the battle, and loses it at once.
    void AbandonBattle();

    void Initialize() override;
    void Dispose() override;

private:
    class Decision;

    /// Who may do what right now.
    struct InputPhase
    {
        Ref<GameEntityScope> Combat;     // aims and fires
        Ref<GameEntityScope> Movement;   // drives
        Ref<GameEntityScope> Projectile; // steers what it has fired
        bool OpponentMovement = false;   // living opponents may drive
    };

    // Start and loop: GameplaySystem.cpp
    bool IsLeft() const { return lifetime.IsCancelled(); }

    void FollowHealth();
    void OnEntityAliveChanged(const Ref<GameEntityScope>& entity, bool isAlive);
    void ApplyInputPhase(InputPhase next);
    void LetPlayerSelectWeapon(bool may);
    void CloseInputs();
    void SetEffectsActive(bool areActive);
    void TellAll(const std::function<void(IGameplaySubSystem&)>& tell);
    Task<> RunBattleAsync(Token caller);
    Task<> RunTurnLoopAsync(Token gameplay);
    Task<> TakeTurnsAsync(Token token);
    Task<> LetAnOpponentActAsync(Ref<GameEntityScope> chosen, Token token);
    bool CanGoOn(const Token& token) const;
    Ref<GameEntityScope> GetNextActionableOpponent(const std::vector<Ref<GameEntityScope>>& refused = {});

    // Turns: GameplayTurns.cpp
    Task<bool> BeginTurnAsync(Ref<GameEntityScope> participant, Token token);
    Task<Ref<GameEntityScope>> RunPlayerTurnAsync(Token token);
    Ref<GameEntityScope> EndPlayerTurnWithoutShot(bool hasTimedOut, const Token& token);
    void RegisterSkippedPlayerTurn();
    Task<bool> RunOpponentTurnAsync(Ref<GameEntityScope> opponent, Token token);
    Task<std::optional<ShotOperation>> AskOpponentAsync(IOpponentTurnController& controller, Token decision,
                                                        Token turn);
    Task<> FollowOpponentShotAsync(ShotOperation shot, Token token);
    void NotifyTurnCompleted();
    void OnTurnTimerExpired();
    Task<> DamageSettledAsync(Token token);

    // Shots: GameplayShots.cpp
    Task<bool> ShowAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token);
    Task<bool> ShowEntityAsync(GameplayCameraMode mode, const GameEntityScope& entity, Transform& target, Token token);
    Task<bool> ShowPlayerAsync(Token token);
    Task<std::optional<ShotResult>> DrainShotAsync(Task<> presentation, Task<ShotResult> completion);
    Task<std::optional<ShotResult>> FollowPlayerShotAsync(ShotOperation shot, Token token);
    Task<> ShowPlayerShotAsync(ShotOperation shot, Token token);
    Task<> ShowFlightAndAftermathAsync(ShotTracking tracking, Token token);
    Task<> ShowOpponentShotAsync(ShotOperation shot, Token token);
    Task<> LetOpponentsEvadeAsync(ShotOperation shot, Token token);
    Task<> EvadeAsync(IOpponentEvasionController& controller, Token token);
    void SetOpponentMovement(bool isOn);
    bool IsDecided() const;
    bool MayPassiveSideMove() const;

    // End: GameplayEnd.cpp
    void TryStartTerminalFlow();
    void StartTerminalFlow();
    Task<bool> RunTerminalFlowAsync(Token token);
    Task<MatchOutcome> AskOutcomeAsync(Token token);
    Task<bool> PresentEndAsync(GameplayCameraMode mode, Ref<GameEntityScope> entity, Token token);
    Task<> PresentDeathAsync(Ref<GameEntityScope> entity, Token token);
    Task<bool> RevivePlayerAsync(Token token);
    Task<bool> ContinueRevivedAsync(Token token);
    Task<bool> EndBattleAsync(Token token);
    MatchOutcome LatchOutcome();
    void FinishGameplay(MatchOutcome outcome);
    bool ResumeFighting();
    void NotifyGameplayStarted();

    All<IGameplaySubSystem> subSystems;
    GameplayRoster& roster;
    MatchState& matchState;
    IGameplayCameraController& cameras;
    const GameConfig& gameConfig;
    const GameplayFlowConfig& pace;
    IWindTurnController& wind;
    PlayerRevival& revival;
    BattleEffectsSystem& effects;
    CombatDamageBatch& damage;
    const BattleRules& rules;
    IBattleSession& session;
    GameplayTurnTimer& timer;

    std::vector<Subscription> subscriptions; // to what outlives the battle
    Observable<bool> canSelectPlayerWeapon{false};
    InputPhase inputs;
    Task<bool> playerCameraPreparation;

    bool isPrepared = false, isStarting = false, isStarted = false, isFinished = false;
    bool isEnding = false; // the fighting is over, at least for now
    bool isStartTold = false, isOutcomeTold = false;
    bool isRoundLimitReached = false, isAbandoned = false;

    GameplayTurnContext currentTurn;
    std::size_t nextOpponentIndex = 0;
    int playerTurnsCompleted = 0, opponentTurnsCompleted = 0;
    int playerSkippedTurns = 0; // in a row

    Decision* decision = nullptr; // the one in progress
    Task<> lastShot;              // until it has ended and been shown

    DeathContext playerDeathContext;
    Ref<GameEntityScope> lastDefeatedOpponent, terminalEntity;

    CancellationScope* turnLoop = nullptr; // the one in progress
    CancellationScope lifetime;
};

} // namespace KV
