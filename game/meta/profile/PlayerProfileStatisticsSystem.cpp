/*
 * Turns the tracker's combat events into the player's shot, hit and battle figures. An action of
 * the player enters the map when it starts, damage marks it as a hit, and its settlement records
 * it unless it was cancelled. Damage that comes after the settlement corrects the recorded miss.
 * The end of the match closes the counting before the result is recorded.
 */
#include "game/meta/profile/PlayerProfileStatisticsSystem.h"

namespace KV
{

PlayerProfileStatisticsSystem::PlayerProfileStatisticsSystem(CombatActionTracker& tracker,
                                                             PlayerProfileDataManager& profile,
                                                             PersistenceManager& persistence)
    : profile(profile), persistence(persistence)
{
    subscriptions.push_back(
        tracker.ActionStarted.Subscribe([this](const CombatActionContext& action) { OnActionStarted(action); }));
    subscriptions.push_back(tracker.ActionSealed.Subscribe([this](const CombatActionSeal& seal) {
        // A cancellation sticks: a later seal or settlement without one doesn't lift it.
        if (Shot* shot = Find(seal.ActionId)) shot->IsCanceled |= seal.IsCanceled;
    }));
    subscriptions.push_back(
        tracker.ActionSettled.Subscribe([this](const CombatActionSettlement& settlement) { OnSettled(settlement); }));
    subscriptions.push_back(
        tracker.EntityDamageRecorded.Subscribe([this](const EntityDamageOutcome& damage) { OnDamage(damage); }));
}

void PlayerProfileStatisticsSystem::OnActionStarted(const CombatActionContext& action)
{
    // An action with a valid source was set off by another one and is no shot of its own. If an id
    // starts twice, the first entry stays with its flags.
    if (isAccepting && action.IsPlayerAction() && !action.SourceActionId().IsValid())
        shots.try_emplace(action.ActionId().Value);
}

void PlayerProfileStatisticsSystem::OnDamage(const EntityDamageOutcome& damage)
{
    if (damage.Target.IsPlayer || damage.Damage.AppliedDamage < 1) return;
    const CombatActionId source = damage.Context.SourceActionId();
    // Damage of a follow-up action belongs to its source: when action 5 sets off action 7, the
    // damage of 7 makes a hit of shot 5.
    Shot* shot = Find(source.IsValid() ? source : damage.Context.ActionId());
    // A shot hits once at most, however many targets it damages.
    if (!shot || shot->IsCanceled || shot->HasHit) return;
    shot->HasHit = true;
    // Before the settlement the mark is enough, because OnSettled passes it on. Afterwards the
    // shot already stands as a miss.
    if (!shot->IsRecorded) return;
    profile.RecordLateShotHit();
    persistence.Save();
}

void PlayerProfileStatisticsSystem::OnSettled(const CombatActionSettlement& settlement)
{
    Shot* shot = Find(settlement.ActionId);
    if (!shot) return;
    shot->IsCanceled |= settlement.IsCanceled;
    // A repeated settlement doesn't count twice. The entry stays in the map, so that late damage
    // can still find it.
    if (shot->IsCanceled || shot->IsRecorded) return;
    shot->IsRecorded = true;
    profile.RecordShot(shot->HasHit);
    persistence.Save();
}

PlayerProfileStatisticsSystem::Shot* PlayerProfileStatisticsSystem::Find(CombatActionId id)
{
    const auto found = shots.find(id.Value);
    return found == shots.end() ? nullptr : &found->second;
}

void PlayerProfileStatisticsSystem::OnGameplayFinished(MatchOutcome outcome)
{
    // Only the first final outcome counts, and none after Dispose, which sets isFinished too.
    if (outcome == MatchOutcome::InProgress || isFinished) return;
    Finish();
    profile.RecordBattleResult(outcome == MatchOutcome::PlayerWon);
    persistence.Save();
}

/// What is still in the air finds no shot any more.
void PlayerProfileStatisticsSystem::Finish()
{
    // OnGameplayStarted looks at isFinished, so a later start doesn't open the counting again.
    isAccepting = false;
    isFinished = true;
    shots.clear();
    subscriptions.clear();
}

} // namespace KV
