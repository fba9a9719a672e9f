/*
 * Gathers the damage of each shot under its action id and reports the sum when the action settles.
 * A starting shot opens an entry in shots, recorded damage adds to it, and the settlement takes it
 * out and raises ShotResolved. Damage and settlements without an entry are passed over, so nothing
 * is reported for actions whose start was not seen between Start and Stop.
 */
#include "game/levels/bots/BotEmojiShotDetector.h"

#include "game/combat/hazards/DeferredDamage.h"

namespace KV
{

float BotEmojiShotOutcome::GetDamageFraction(const Ref<GameEntityScope>& target) const
{
    // Damage of 30 to a target with a maximum of 120 gives 0.25. A target that was not hit, has no
    // health component or has a maximum of 0 gives 0, which also keeps the division valid.
    const auto damage = damages.find(target);
    const auto* health = TryResolve<EntityHealth>(target);
    if (damage == damages.end() || !health || health->MaxHealth().Value() <= 0) return 0;
    return static_cast<float>(damage->second) / static_cast<float>(health->MaxHealth().Value());
}

BotEmojiShotDetector::BotEmojiShotDetector(const GameplayRoster& roster, CombatActionTracker& actionTracker)
    : roster(roster), actionTracker(actionTracker)
{}

void BotEmojiShotDetector::Start()
{
    // A second Start without a Stop would count all damage twice.
    if (!subscriptions.empty()) return;
    subscriptions.push_back(actionTracker.EntityDamageRecorded.Subscribe(
        [this](const EntityDamageOutcome& outcome) { OnDamage(outcome); }));
    subscriptions.push_back(actionTracker.ActionSettled.Subscribe(
        [this](const CombatActionSettlement& settlement) { OnSettled(settlement); }));
    // Listens to those who are on the roster at this moment and can fire.
    for (const Ref<GameEntityScope>& entity : roster.Entities())
        if (auto* trigger = TryResolve<VehicleFireSystem>(entity))
            subscriptions.push_back(
                trigger->ShotSequenceStarted.Subscribe([this](const ShotOperation& shot) { OnShotStarted(shot); }));
}

void BotEmojiShotDetector::Stop()
{
    subscriptions.clear();
    shots.clear();
}

Ref<GameEntityScope> BotEmojiShotDetector::FindEntity(const CombatActor& actor) const
{
    // Actors are compared by value with the one made from each entity; an empty reference means
    // that nobody on the roster matches.
    const auto found = std::ranges::find(roster.Entities(), actor, &CombatActor::FromEntity);
    return found == roster.Entities().end() ? Ref<GameEntityScope>() : *found;
}

void BotEmojiShotDetector::OnShotStarted(const ShotOperation& shot)
{
    if (const Ref<GameEntityScope> shooter = FindEntity(shot.ActionContext.RootActor()))
        shots.insert_or_assign(shot.ActionId(),
                               BotEmojiShotOutcome(shooter, HasDeferredDamage(*shot.ProjectileConfig())));
}

void BotEmojiShotDetector::OnDamage(const EntityDamageOutcome& outcome)
{
    const auto shot = shots.find(outcome.Context.ActionId());
    // Damage below 1 leaves no trace, so such a shot can still count as a miss.
    if (shot == shots.end() || outcome.Damage.AppliedDamage < 1) return;
    if (const Ref<GameEntityScope> target = FindEntity(outcome.Target))
        shot->second.AddDamage(target, outcome.Damage.AppliedDamage);
}

/// Fires and mines are actions of their own. What the shot itself does after it has settled once no longer counts.
void BotEmojiShotDetector::OnSettled(const CombatActionSettlement& settlement)
{
    if (settlement.SourceActionId.IsValid()) return;
    // The entry leaves the map before anybody hears of it, and the extracted node keeps it alive
    // while listeners read it. A canceled shot is removed in the same way, but without a report.
    const auto shot = shots.extract(settlement.ActionId);
    if (shot && !settlement.IsCanceled) ShotResolved.Raise(shot.mapped());
}

} // namespace KV
