/*
 * Writes a battle down as lines of text while it runs. The subscriptions to the rehearsal last as
 * long as the story; those in inBattle reach into one battle's level, timer and entities and are
 * replaced when the next battle is made, while the lines already written stay. Each event ends in
 * Tell, which stamps it with the rehearsal's time. The callbacks hold the story's address, so it
 * has to stay in place while it listens.
 */
#include "game/rehearsal/BattleStory.h"

#include "game/battle/GameplayTurnTimer.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/rehearsal/Actors.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

namespace KV
{

namespace
{

// The result is appended directly to a name, hence the leading spaces: "Opponent 1" becomes
// "Opponent 1 in the water". A death in combat adds nothing.
const char* CauseOf(const DeathContext& death)
{
    switch (death.Cause)
    {
    case DeathCause::Combat:
        return "";
    case DeathCause::Water:
        return " in the water";
    case DeathCause::LevelBounds:
        return " outside the level";
    case DeathCause::Other:
        break;
    }
    // Stands after the switch so that a value without a case gets an answer, too.
    return " for another reason";
}

} // namespace

BattleStory::BattleStory(Rehearsal& rehearsal) : rehearsal(rehearsal)
{
    subscriptions.push_back(rehearsal.BattleMade.Subscribe([this] { FollowBattle(); }));
    subscriptions.push_back(rehearsal.Reached.Subscribe([this](BattleMoment moment) { TellMoment(moment); }));
}

std::string BattleStory::Text() const
{
    return fmt::format("{}", fmt::join(lines, ""));
}

void BattleStory::Tell(const std::string& topic, const std::string& text)
{
    // The time takes six columns and the topic nine, so the texts line up. A longer topic isn't
    // cut: "action 100" has ten characters and moves its text by one. The line brings its own line
    // break, which is why Text joins with nothing in between.
    lines.push_back(fmt::format("{:6.2f}  {:<9}  {}\n", rehearsal.Now(), topic, text));
    if (OnLine) OnLine(lines.back());
}

std::string BattleStory::Turn() const
{
    const int turn = rehearsal.Level().Get<BattleEffectsSystem>().CurrentTurnId();
    return turn > 0 ? fmt::format("turn {}", turn) : "start";
}

void BattleStory::FollowBattle()
{
    // Must come before anything new is followed. Otherwise the callbacks of the former battle
    // would stay subscribed and keep what they captured.
    inBattle.clear();
    for (const Ref<GameEntityScope>& entity : rehearsal.Roster().Entities())
        FollowEntity(entity);
    FollowFinger();

    Scope& level = rehearsal.Level();
    auto& actions = level.Get<CombatActionTracker>();
    inBattle.push_back(actions.EntityDamageRecorded.Subscribe([this](const EntityDamageOutcome& outcome) {
        Tell(fmt::format("action {}", outcome.Context.ActionId().Value),
             fmt::format("{}: {} to {}, {}", rehearsal.NameOf(outcome.Target.InstanceId), outcome.Damage.HealthBefore,
                         outcome.Damage.HealthAfter, outcome.IsDirectHit ? "direct" : "later"));
    }));
    inBattle.push_back(actions.ExplosiveDetonated.Subscribe([this](const ExplosiveDetonationOutcome& outcome) {
        Tell(fmt::format("action {}", outcome.Context.ActionId().Value), "a barrel goes off");
    }));
    inBattle.push_back(actions.ActionSettled.Subscribe([this](const CombatActionSettlement& settled) {
        // An action that settles without being canceled gets no line of its own.
        if (settled.IsCanceled) Tell(fmt::format("action {}", settled.ActionId.Value), "comes to nothing");
    }));
    inBattle.push_back(level.Get<WatchedCamera>().ViewReached.Subscribe(
        [this](GameplayCameraMode mode) { Tell("view", EnumName(mode)); }));

    auto& world = level.Get<World>();
    inBattle.push_back(world.SessionCompleted.Subscribe([this](MatchOutcome outcome, MatchEndReason reason) {
        Tell("outcome", fmt::format("{} by {}", EnumName(outcome), EnumName(reason)));
    }));
    inBattle.push_back(world.ReviveOffered.Subscribe(
        [this](bool isAccepted) { Tell("revive", isAccepted ? "accepted" : "declined"); }));

    auto& timer = rehearsal.BattleScope().Get<GameplayTurnTimer>();
    inBattle.push_back(timer.Active().Subscribe([this, &timer](bool isActive) {
        // Inactive alone doesn't say why the timer stopped. Only a stop at zero counts as time run
        // out; one with 7 seconds left writes nothing.
        if (!isActive && timer.Seconds().Value() == 0) Tell(Turn(), "the time has run out");
    }));
}

void BattleStory::FollowFinger()
{
    inBattle.push_back(rehearsal.FingerFired.Subscribe([this](VehicleAimAngles aim) {
        Tell(Turn(), fmt::format("the finger lifts at pitch {:.0f}, yaw {:.0f}", aim.Pitch, aim.Yaw));
    }));
}

void BattleStory::FollowEntity(const Ref<GameEntityScope>& entity)
{
    // Taken once and copied into the callbacks, which run long after this method has returned.
    const std::string name = rehearsal.NameOf(entity);
    inBattle.push_back(entity->Resolve<IVehicleInputController>().IsActive().Subscribe([this, name](bool isActive) {
        if (isActive) Tell(Turn(), name + " aims");
    }));
    inBattle.push_back(
        entity->Resolve<VehicleFireSystem>().ShotSequenceStarted.Subscribe([this, name](const ShotOperation& shot) {
            Tell(Turn(), fmt::format("{} fires, action {}", name, shot.ActionId().Value));
        }));
    auto& health = entity->Resolve<EntityHealth>();
    // The cause is looked up only when the death is reported, so the callback keeps the entity.
    // This relies on the damage system having its death context ready before IsAlive changes.
    inBattle.push_back(health.IsAlive().Subscribe([this, name, entity](bool isAlive) {
        if (!isAlive) Tell("death", name + CauseOf(entity->Resolve<EntityDamageSystem>().LastDeathContext()));
    }));
    inBattle.push_back(health.HealthRestored.Subscribe(
        [this, name](int restored) { Tell("revive", fmt::format("{} has {} again", name, restored)); }));
}

// Gives a line to moments that have no other source here. Damage and Death, for example, are
// written by the subscriptions of FollowBattle and FollowEntity, which know names and numbers; a
// case for them here would tell them twice.
void BattleStory::TellMoment(BattleMoment moment)
{
    switch (moment)
    {
    case BattleMoment::Preparing:
        return Tell("start", "the player may drive");
    case BattleMoment::PreparationCanceled:
        return Tell("start", "called off");
    case BattleMoment::Started:
        return Tell("start", "the battle begins");
    case BattleMoment::TurnCompleted:
        return Tell(Turn(), "is over");
    case BattleMoment::Finished:
        return Tell("end", "all inputs are off");
    default:
        break; // told by others
    }
}

} // namespace KV
