/*
 * Watches a battle by its events and frame by frame, adds up what each side does, and writes down
 * what breaks the rules as faults. The constructor gives a seat to each vehicle that has both
 * controls and a trigger; the seats refer to the counts of their side, so several opponents add to
 * the same ones. LookAround has to run after each frame, because turns and drives are found by
 * comparing with what a seat has kept from the frame before. Conclude comes last and asks whether
 * a shot is still open.
 */
#include "game/rehearsal/BotReferee.h"

#include "engine/core/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/render/camera/Camera.h"
#include "game/battle/PresentationAnchor.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/water/WaterBody.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/core/scenes/GameCamera.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr double LongestDrive = 12;    // seconds; then somebody has forgotten the throttle
constexpr double AfterBlast = 15;      // seconds in which a blast may still explain where a vehicle goes
constexpr double AfterDrive = 5;       // seconds in which a drive may; later the ground has given way
constexpr float ShortestDrive = 0.15f; // metres
constexpr float Tolerance = 0.05f;     // degrees

double Now()
{
    return Clock::Current().Now();
}

// Everything but combat translates directly. A projectile counts as the victim's own shot when the
// root actor of the combat is the victim itself. Among explosive objects, the type Other is a
// Thing, Mine is a Mine, and what remains is a Barrel.
Killer KillerOf(const Ref<GameEntityScope>& dead)
{
    const DeathContext& death = dead->Resolve<EntityDamageSystem>().LastDeathContext();
    switch (death.Cause)
    {
    case DeathCause::Water:
        return Killer::Water;
    case DeathCause::LevelBounds:
        return Killer::LevelBounds;
    case DeathCause::Other:
        return Killer::Other;
    case DeathCause::Combat:
        break;
    }
    const CombatCause& cause = death.CombatContext.Cause();
    if (cause.Type == CombatCauseType::Projectile)
        return death.CombatContext.RootActor() == CombatActor::FromEntity(dead) ? Killer::OwnShot : Killer::Shot;
    if (!cause.IsExplosiveObject() || cause.ExplosiveObjectType == ExplosiveObjectType::Other) return Killer::Thing;
    return cause.ExplosiveObjectType == ExplosiveObjectType::Mine ? Killer::Mine : Killer::Barrel;
}

/// Whether the ground is still there, or has been shot away below somebody. Pieces that have broken off are none.
bool IsGround(Vec3 place)
{
    // The ray starts one unit above the place and reaches one below it, so ground that has sunk a
    // little still counts.
    const std::optional<Hit> ground = Physics::Current().RayCast(place + Axis::Up, -Axis::Up, 2, {});
    return ground && !ground->Body;
}

} // namespace

// Deaths are added killer by killer, and a killer that is new to this side starts from zero:
// {Mine: 1} plus {Mine: 1, Water: 2} gives {Mine: 2, Water: 2}. A field added to BotSide needs its
// line here, or sums lose it.
BotSide& BotSide::operator+=(const BotSide& other)
{
    Power += other.Power;
    Turns += other.Turns;
    Shots += other.Shots;
    Hits += other.Hits;
    Drives += other.Drives;
    Stuck += other.Stuck;
    Damage += other.Damage;
    for (const auto& [killer, count] : other.Deaths)
        Deaths[killer] += count;
    Aiming += other.Aiming;
    Blind += other.Blind;
    Unseen += other.Unseen;
    return *this;
}

BotReferee::BotReferee(const GameplayRoster& roster, CombatActionTracker& ledger, const GameCamera& camera,
                       DriveHabit habit, Listener listener)
    : roster(roster), camera(camera), habit(habit), shots(roster, ledger), listener(std::move(listener)), start(Now())
{
    for (const Ref<GameEntityScope>& entity : roster.Entities())
        Follow(entity);
    // Follow puts the id in when a shot starts. Other actions settle too, but erasing an id that
    // isn't in the set does nothing.
    subscriptions.push_back(ledger.ActionSettled.Subscribe(
        [this](const CombatActionSettlement& settled) { open.erase(settled.ActionId.Value); }));
    subscriptions.push_back(ledger.EntityDamageRecorded.Subscribe([this](const EntityDamageOutcome& outcome) {
        const bool isPlayers = outcome.Context.IsPlayerAction();
        // Only damage across the sides counts. A player who harms himself adds nothing, nor does
        // an opponent who harms another.
        if (outcome.Target.IsPlayer != isPlayers)
            (isPlayers ? player : opponents).Damage += outcome.Damage.AppliedDamage;
    }));
    subscriptions.push_back(shots.ShotResolved.Subscribe([this](const BotEmojiShotOutcome& shot) {
        const bool isPlayers = shot.Shooter == this->roster.Player();
        BotSide& side = isPlayers ? player : opponents;
        side.Hits += std::ranges::any_of(this->roster.Entities(), [&](const Ref<GameEntityScope>& target) {
            return (target == this->roster.Player()) != isPlayers && shot.GetDamageFraction(target) > 0;
        });
    }));
    shots.Start();
}

void BotReferee::Follow(const Ref<GameEntityScope>& entity)
{
    // What has no controls or no trigger gets no seat, and so neither counts nor checks.
    auto* hand = entity->TryResolve<IVehicleInputController>();
    auto* trigger = entity->TryResolve<VehicleFireSystem>();
    if (!hand || !trigger) return;
    // Each seat has its own place on the heap, because the subscriptions below keep references to
    // it: when the vector grows, it moves the pointers and not the seats. Opponents are held to
    // have sense whatever the habit, which concerns the player alone.
    Seat& seat = *seats.emplace_back(new Seat{.Entity = entity,
                                              .Hand = *hand,
                                              .Tank = entity->Resolve<TankController>(),
                                              .Side = entity == roster.Player() ? player : opponents,
                                              .HasSense = entity != roster.Player() || habit == DriveHabit::Sensible});
    seat.Side.Power += entity->Resolve<EntityIdentityData>().CombatPower().Value();
    subscriptions.push_back(trigger->ShotSequenceStarted.Subscribe([this, &seat](const ShotOperation& shot) {
        Require(seat.Hand.IsActive().Value(), "somebody fires without the battle's leave");
        seat.Side.Shots++;
        open.insert(shot.ActionId().Value);
        Tell(seat, fmt::format("fires {}", shot.ProjectileConfig()->Name()));
    }));
    subscriptions.push_back(entity->Resolve<EntityDamageSystem>().DamageApplied.Subscribe(
        [this, &seat](const EntityDamageResult& result, const DeathContext& cause) {
            // Only combat may explain a later plunge. If damage by water counted as harm, a death
            // in water would excuse itself.
            if (cause.Cause == DeathCause::Combat) seat.LastHarm = Now();
            Tell(seat, fmt::format("loses {}, {} left", result.AppliedDamage,
                                   seat.Entity->Resolve<EntityHealth>().CurrentHealth().Value()));
        }));
    subscriptions.push_back(entity->Resolve<EntityHealth>().IsAlive().Subscribe(
        [this, &seat](bool isAlive) { FollowDeath(seat, isAlive); }));
}

void BotReferee::FollowDeath(const Seat& seat, bool isAlive)
{
    if (isAlive) return;
    const Killer killer = KillerOf(seat.Entity);
    Tell(seat, fmt::format("is dead: {}", EnumName(killer)));
    seat.Side.Deaths[killer]++;
    // Such a death is a fault only if nothing explains it: no blast in the last 15 s, a drive in
    // the last 5 s, and ground still there where it stood last. Harmed 20 s ago and driven 2 s ago
    // on whole ground, it is to blame; harmed 10 s ago, it isn't. Water is held only against those
    // with sense.
    if (killer == Killer::LevelBounds || (killer == Killer::Water && seat.HasSense))
        Require(Now() - seat.LastHarm < AfterBlast || Now() - seat.LastDriven > AfterDrive || !IsGround(seat.Ground),
                "somebody drove to death by itself");
}

void BotReferee::LookAround()
{
    int aiming = 0;
    for (const auto& seat : seats)
    {
        if (!seat->Entity) continue;
        const bool isActive = seat->Hand.IsActive().Value(), isAlive = KV::IsAlive(seat->Entity);
        aiming += isActive;
        Require(isAlive || (!isActive && !seat->Hand.IsMovementActive().Value()), "a dead one has its controls");
        // Counts a turn in its first frame alone: off, on, on, off, on makes two turns. The
        // exchange is skipped for an inactive seat, so the assignment below has to clear the flag.
        if (isActive && !std::exchange(seat->WasActive, isActive))
        {
            seat->Side.Turns++;
            Tell(*seat, "has the turn");
        }
        seat->WasActive = isActive;
        if (!isAlive) continue;
        if (isActive) WatchPicture(*seat);
        // Ground keeps the last place on land, which FollowDeath asks about. Off land and within
        // 15 s of a blast, LastHarm moves along with each frame, so that a long tumble stays
        // explained until the vehicle stands again.
        if (IsOnLand(*seat))
            seat->Ground = seat->Tank.GetTransform().Position();
        else if (Now() - seat->LastHarm < AfterBlast)
            seat->LastHarm = Now(); // it still tumbles
        FollowDrive(*seat);
        CheckBarrel(*seat);
    }
    Require(aiming <= 1, "two aim at once");
}

/// Whoever aims wants to see at whom, and the player also who aims at him.
void BotReferee::WatchPicture(const Seat& seat)
{
    const auto isShown = [this](const Ref<GameEntityScope>& entity) {
        return KV::IsAlive(entity) && camera.Camera().Shows(PresentationAnchorOf(*entity).Position());
    };
    // For the player one living opponent in the picture is enough; an opponent has to have the
    // player in it. The dead count as not shown.
    const bool seesEnemy =
        seat.Entity == roster.Player() ? std::ranges::any_of(roster.Opponents(), isShown) : isShown(roster.Player());
    const double frame = Clock::Current().Delta();
    // The length of the frame goes to Aiming, and to Blind and Unseen as well where they apply.
    // Both may apply at once, so they mustn't be added up.
    seat.Side.Aiming += frame;
    if (!seesEnemy) seat.Side.Blind += frame;
    if (!isShown(seat.Entity)) seat.Side.Unseen += frame;
}

bool BotReferee::IsOnLand(const Seat& seat)
{
    const auto stands = [](const Ref<RaycastWheel>& wheel) { return wheel->IsGrounded(); };
    // One wheel in the air is enough for a no, so a vehicle that tips over an edge keeps the place
    // where it last stood firmly.
    return !seat.Entity->Resolve<WaterBody>().IsInWater() && std::ranges::all_of(seat.Tank.Wheels(), stands);
}

// A drive is a stretch of unchanged throttle. Any change ends it, so going from 1 straight to -1
// ends one drive and begins the next, while from 0 to 1 only begins one.
void BotReferee::FollowDrive(Seat& seat)
{
    const float throttle = seat.Hand.Move().y;
    const Vec3 place = seat.Tank.GetTransform().Position();
    if (throttle != 0)
    {
        seat.LastDriven = Now();
        // The throttle of the frame before has to be pressed too: in the first frame of a press,
        // PressedSince still tells of the change before it.
        Require(!seat.HasSense || seat.Throttle == 0 || Now() - seat.PressedSince < LongestDrive,
                "a throttle stays pressed");
    }
    if (throttle == seat.Throttle) return;
    if (seat.Throttle != 0)
    {
        // In a straight line from where the drive began. With 0.1 m it counts as a drive and as
        // stuck, with 0.2 m only as a drive.
        const float way = Distance(place, seat.DriveStart);
        seat.Side.Drives++;
        seat.Side.Stuck += way < ShortestDrive;
        Tell(seat, fmt::format("has driven {:.1f} m", way));
    }
    seat.Throttle = throttle;
    seat.PressedSince = Now();
    seat.DriveStart = place;
}

/// Where the barrel really points, whatever the numbers say.
void BotReferee::CheckBarrel(const Seat& seat)
{
    const auto& aim = seat.Entity->Resolve<VehicleAimSystem>();
    const Quaternion barrel = seat.Entity->Resolve<WeaponController>().TrajectoryRoot().Rotation();
    // Angles within the limits come out of the clamp unchanged, so any difference is how far the
    // barrel lies outside. With a limit of 20 degrees, 20.03 passes and 20.1 is a fault.
    const VehicleAimAngles angles = aim.CreateAngles(barrel * Axis::Forward), possible = aim.ClampAngles(angles);
    Require(std::abs(angles.Pitch - possible.Pitch) < Tolerance && std::abs(angles.Yaw - possible.Yaw) < Tolerance,
            fmt::format("a barrel points at pitch {:.1f}, yaw {:.1f}", angles.Pitch, angles.Yaw));
}

void BotReferee::Conclude()
{
    shots.Stop();
    // Call it only when the last shot has had its time, since a shot still under way is in the set
    // as well.
    Require(HasSettled(), "a shot never settles");
}

/// Once for each kind of fault: most last for many frames.
void BotReferee::Require(bool holds, const std::string& what)
{
    // The stored text has the time in front, so only its end is compared: after "3.20 s: two aim
    // at once" the same fault at 3.22 s is dropped. The listener hears of a fault once, too.
    if (holds || std::ranges::any_of(faults, [&](const std::string& fault) { return fault.ends_with(what); })) return;
    faults.push_back(fmt::format("{:.2f} s: {}", Now() - start, what));
    if (listener) listener("FAULT " + faults.back());
}

void BotReferee::Tell(const Seat& seat, const std::string& what) const
{
    if (!listener) return;
    // The player stands first in the roster, so the index gives the opponents their numbers from 1
    // on.
    const auto index = std::ranges::find(roster.Entities(), seat.Entity) - roster.Entities().begin();
    const std::string name = index == 0 ? "Player" : fmt::format("Opponent {}", index);
    listener(fmt::format("{:7.2f}  {:<11} {}", Now() - start, name, what));
}

} // namespace KV
