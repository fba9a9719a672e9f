#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/CountedLock.h"
#include "engine/core/Event.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/aim/VehicleAim.h"
#include "game/combat/ledger/CombatActionContext.h"
#include "game/rehearsal/BattleScript.h"

namespace KV
{

class GameplayScreen;
class GameplaySystem;
class IGameplayCameraController;
class RehearsalLevel;

/// Plays a battle from a script: battle and shells are the real ones, players and the world around them are actors, and
/// what a shell does where it lands is written.
///
///     const auto rehearsal = std::make_shared<Rehearsal>(script);
///     BattleStory story(*rehearsal);
///     rehearsal->Begin();
///     while (rehearsal->Advance()) …
///     rehearsal->End();
class Rehearsal : public Living
{
public:
    explicit Rehearsal(BattleScript script);
    ~Rehearsal() override;

    void Begin();

    /// Plays one frame. False when the battle is over.
    bool Advance();
    void End();

    const BattleScript& Script() const { return script; }

    /// In place of the scripted one; to be set before the beginning.
    IGameplayCameraController* Camera = nullptr;

    /// A template in the folder Vehicles, in place of the one that only stands and shoots.
    std::string PlayerVehicle = "Dummy";

    Scope& Level() const;

    /// Null while there is none.
    GameplaySystem* Battle() const;

    Scope& BattleScope() const { return *battle; }

    const GameplayRoster& Roster() const { return roster; }

    /// What the player sees of the present battle. Null while there is none.
    const Ref<GameplayScreen>& Screen() const { return screen; }

    /// "Player", "Opponent 2"
    std::string NameOf(const Ref<GameEntityScope>& entity) const;
    std::string NameOf(int instanceId) const;

    /// Seconds since the beginning.
    double Now() const;

    /// Its caller has left the battle, or its scope has gone.
    bool IsLeft() const { return isLeft; }

    /// Somebody is being told of a moment right now.
    bool IsTelling() const { return tellers > 0; }

    /// The battle's scope is ending right now.
    bool IsDisposing() const { return isDisposing; }

    /// Comes before what the script does in answer.
    Event<BattleMoment> Reached;

    /// The player has fired with a finger, and aims like that.
    Event<VehicleAimAngles> FingerFired;

    /// The exact damage that an action does to a target.
    Event<CombatActionId, int, double> HarmDealt;

    /// There are entities and a battle: at the beginning, and after each change of vehicle.
    Event<> BattleMade;

    /// The battle's scope has just gone; entities and level still stand.
    Event<> BattleDisposed;

    /// Nobody is left who could have fired what still flies; the objects of all stand until the end of the frame.
    Event<> ShotsEnded;

    // For the actors.

    const ScriptedTurn& NextTurn();
    ScriptedRevive NextRevive();

    /// The first opponent whom the turn hits, or else the first one at all.
    const GameEntityScope& FirstTarget(const ScriptedTurn& turn) const;

    /// Cancels with the level.
    Token EndToken() const;

    /// No aim of the player is good enough right now.
    bool RefusesShots() const { return refusal.IsHeld().Value(); }

    /// Does what the script has for this moment. Its error is for the caller.
    void Reach(BattleMoment moment);

private:
    void PlaceBarrels();
    void MakeBattle();
    void ShowScreen();
    void DisposeBattle();
    GameEntityScope& MakeEntity(int index);
    void ConfigurePlayer(Builder& builder) const;
    void ConfigureOpponent(Builder& builder, const GameEntitySpawnRequest& request) const;
    void Do(const ScriptedEvent& event);
    void Destroy(int participant, bool inWater);
    void ChangeVehicle();
    void DoToPlayer(const ScriptedEvent& event);
    Task<> OpenDamageAsync(float seconds);
    Task<> HoldAsync(float seconds, Subscription first, Subscription second = {});

    const BattleScript script;
    std::size_t nextTurn = 0, nextRevive = 0;
    std::vector<int> momentsReached;
    double beginning = 0;
    int tellers = 0;
    bool isLeft = false, isStarted = false, isDisposing = false;
    std::vector<Subscription> subscriptions;

    Ref<RehearsalLevel> level;
    Ref<Scope> battle;
    Ref<GameplayScreen> screen;
    GameplayRoster roster;
    CountedLock refusal;
    CancellationSource caller;
    Task<> play;
};

} // namespace KV
