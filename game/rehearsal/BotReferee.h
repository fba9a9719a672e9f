#pragma once

#include "game/battle/GameplayRoster.h"
#include "game/levels/bots/BotEmojiShotDetector.h"
#include "game/rehearsal/PlayerBot.h"

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace KV
{

class EntityDamageSystem;
class GameCamera;
class IVehicleInputController;
class TankController;

/// What a vehicle has died of.
enum class Killer : std::uint8_t
{
    Shot,
    OwnShot,
    Barrel,
    Mine,
    Thing, // whatever else of the level falls on somebody, or goes off
    Water,
    LevelBounds,
    Other // it gave up, for instance
};
BOOST_DESCRIBE_ENUM(Killer, Shot, OwnShot, Barrel, Mine, Thing, Water, LevelBounds, Other)

/// What one side of a battle has done.
struct BotSide
{
    int Power = 0; // of its vehicles together, by which players compare them
    int Turns = 0, Shots = 0, Hits = 0, Drives = 0;
    int Stuck = 0;  // drives that led nowhere
    int Damage = 0; // that the others have taken from it, with all that its shots have left behind
    std::map<Killer, int> Deaths;

    double Aiming = 0; // seconds
    double Blind = 0;  // those of them in which the picture shows none of the others
    double Unseen = 0; // and those in which it doesn't show who aims

    BotSide& operator+=(const BotSide& other);
};

/// Watches bots that play the real game, for what must hold in every battle: nobody acts without the battle's leave,
/// drives out of the level, or, with any sense, into water; barrels stay within their limits, and every shot settles.
class BotReferee
{
public:
    using Listener = std::function<void(const std::string& line)>;

    /// `listener` hears what happens, for people; it may be empty.
    BotReferee(const GameplayRoster& roster, CombatActionTracker& ledger, const GameCamera& camera, DriveHabit habit,
               Listener listener);

    /// After each frame.
    void LookAround();

    /// After the end.
    void Conclude();

    void Require(bool holds, const std::string& what);

    int Turns() const { return player.Turns + opponents.Turns; }

    bool HasSettled() const { return open.empty(); }

    const BotSide& Player() const { return player; }

    const BotSide& Opponents() const { return opponents; }

    const std::vector<std::string>& Faults() const { return faults; }

private:
    struct Seat
    {
        Ref<GameEntityScope> Entity;
        IVehicleInputController& Hand;
        const TankController& Tank;
        BotSide& Side;
        double PressedSince = 0, LastHarm = -100, LastDriven = -100;
        Vec3 DriveStart, Ground; // where it stood on land last
        float Throttle = 0;
        bool WasActive = false;
        bool HasSense = true; // to let go of the throttle, and to stay out of water
    };

    void Follow(const Ref<GameEntityScope>& entity);
    static bool IsOnLand(const Seat& seat);
    void FollowDrive(Seat& seat);
    void FollowDeath(const Seat& seat, bool isAlive);
    void CheckBarrel(const Seat& seat);
    void WatchPicture(const Seat& seat);
    void Tell(const Seat& seat, const std::string& what) const;

    const GameplayRoster& roster;
    const GameCamera& camera;
    const DriveHabit habit; // of the player
    BotEmojiShotDetector shots;
    Listener listener;
    BotSide player, opponents;
    std::vector<std::unique_ptr<Seat>> seats;
    std::set<std::int64_t> open; // shots that may still harm somebody
    std::vector<std::string> faults;
    std::vector<Subscription> subscriptions;
    double start;
};

} // namespace KV
