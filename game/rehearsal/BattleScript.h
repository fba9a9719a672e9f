#pragma once

#include "engine/data/TypeOf.h"
#include "game/battle/BattleRules.h"
#include "game/rehearsal/Stroke.h"

#include <optional>
#include <string>
#include <vector>

namespace KV
{

// A battle as a file: who fights, what each does in his turn, and what else happens. Participants are numbered, the
// player first. Times are seconds.

/// [1, 35]: the first opponent loses 35 points.
struct ScriptedHit
{
    int Target = 0;
    float Damage = 0;

    static void Mark(Marks<ScriptedHit>& marks);
    BOOST_DESCRIBE_CLASS(ScriptedHit, (), (Target, Damage), (), ())
};

enum class ShotEnd
{
    Lands,
    Drowns, // without harm
    IsCancelled,
    Fails
};
BOOST_DESCRIBE_ENUM(ShotEnd, Lands, Drowns, IsCancelled, Fails)

enum class OpponentAnswer
{
    Normal,
    Late, // some time after it should have
    IsCancelled,
    Fails
};
BOOST_DESCRIBE_ENUM(OpponentAnswer, Normal, Late, IsCancelled, Fails)

struct ScriptedTurn
{
    std::optional<float> After;  // until the shot; without it there is none
    std::vector<Stroke> Strokes; // the player does these with a finger instead, one after another
    std::string Weapon;          // a projectile of the game, which does what it does; without it the rest counts
    std::vector<ScriptedHit> Hits;
    float OpenDamage = 0; // how long more damage may follow
    ShotEnd End = ShotEnd::Lands;
    OpponentAnswer Answer = OpponentAnswer::Normal;

    static void Mark(Marks<ScriptedTurn>& marks);
    BOOST_DESCRIBE_CLASS(ScriptedTurn, (), (After, Strokes, Weapon, Hits, OpenDamage, End, Answer), (), ())
};

/// Moments of a battle at which something else can happen.
enum class BattleMoment
{
    Initialized,
    Preparing,
    PreparationCanceled,
    SessionBegins,
    Started,
    PlayerTurnStarts,
    TurnCompleted,
    Aims, // a side gets its controls
    ShotStarts,
    Damage,
    Death,
    SessionCompletes,
    OutcomeLatched,
    Finished
};
BOOST_DESCRIBE_ENUM(BattleMoment, Initialized, Preparing, PreparationCanceled, SessionBegins, Started, PlayerTurnStarts,
                    TurnCompleted, Aims, ShotStarts, Damage, Death, SessionCompletes, OutcomeLatched, Finished)

/// { "At": 12, "Drown": 2 }, or { "On": "TurnCompleted", "Time": 3, "Throw": true }
struct ScriptedEvent
{
    std::optional<float> At;
    std::optional<BattleMoment> On;
    int Time = 1; // which time that this moment comes

    std::optional<int> Drown;   // this participant dies in the water
    std::optional<int> Destroy; // this one dies otherwise
    float OpenDamage = 0;       // barrels go off for so long, far from everybody
    bool Throw = false;         // the listener of the moment fails
    bool Abandon = false;
    bool Leave = false;         // the caller's token cancels
    bool Dispose = false;       // the battle's scope goes
    bool ChangeVehicle = false; // the player takes another one; only before the start

    std::optional<Stroke> Stroke; // of a second finger
    float LockAim = 0;            // the player can't aim for so long
    float RefuseShots = 0;        // no aim is good enough for so long; only after the start
    float LookAway = 0;           // the player leaves the program alone for so long

    static void Mark(Marks<ScriptedEvent>& marks);
    BOOST_DESCRIBE_CLASS(ScriptedEvent, (),
                         (At, On, Time, Drown, Destroy, OpenDamage, Throw, Abandon, Leave, Dispose, ChangeVehicle,
                          Stroke, LockAim, RefuseShots, LookAway),
                         (), ())
};

/// true, false, or { "Fails": true }
struct ScriptedRevive
{
    bool IsAccepted = false;
    bool Fails = false;

    static void Mark(Marks<ScriptedRevive>& marks);
    BOOST_DESCRIBE_CLASS(ScriptedRevive, (), (IsAccepted, Fails), (), ())
};

struct BattleScript
{
    BattleRules Rules;
    std::vector<int> Health{100, 100};
    std::vector<int> Idle;           // opponents that can't act
    std::vector<ScriptedTurn> Turns; // of both sides, as they come; after the last one from the top
    std::vector<ScriptedEvent> Events;
    std::vector<ScriptedRevive> Revives; // the answers to the offers; after the last one all are declined
    int Barrels = 0;                     // of fuel, in a row before the opponents
    bool MovementDuringShots = false;
    float Start = 0.5f;     // after the preparation
    float Camera = 0.3f;    // until a view is reached
    float Frame = 1.f / 60; // the length of a frame
    float Patience = 3600;  // a battle that takes longer has a fault

    static void Mark(Marks<BattleScript>& marks);
    BOOST_DESCRIBE_CLASS(BattleScript, (),
                         (Rules, Health, Idle, Turns, Events, Revives, Barrels, MovementDuringShots, Start, Camera,
                          Frame, Patience),
                         (), ())
};

/// Throws JsonError, which knows the line.
BattleScript ReadBattleScript(std::string_view text);
std::string WriteBattleScript(const BattleScript& script);

} // namespace KV
