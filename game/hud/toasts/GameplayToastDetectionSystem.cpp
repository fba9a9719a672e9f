/*
 * Follows the player's combat actions and finds out which toasts each has earned. Events collect
 * facts in actions, keyed by action id, and LetJudge puts them to the rule of every configured
 * toast; what is earned waits in Pending. Settlement judges the accuracy, then hands the waiting
 * toasts to the presenter; completion erases the action. Only the accuracy carries over from one
 * action to the next, until Stop resets it.
 */
#include "game/hud/toasts/GameplayToastDetectionSystem.h"

#include "game/battle/VehicleFireSystem.h"
#include "game/combat/hazards/DeferredDamage.h"

#include <algorithm>
#include <cmath>

namespace KV
{

namespace
{

/// How steeply it leaves, in degrees above the ground; less than any angle when there is no telling.
float PitchOf(const BallisticTrajectory& trajectory)
{
    const Vec3 way = NormalizeOrZero(trajectory.InitialVelocity), down = NormalizeOrZero(trajectory.Gravity);
    if (way == Vec3() || down == Vec3()) return PlayerDeeds().LaunchPitch;
    // The sine of the pitch is the share of the direction that points against gravity: (0.6, 0.8,
    // 0) with gravity along (0, -1, 0) gives 0.8, about 53 degrees. Rounding can push the product
    // slightly past 1, where asin has no result, hence the clamp.
    return ToDegrees(std::asin(std::clamp(-Dot(way, down), -1.f, 1.f)));
}

} // namespace

void GameplayToastDetectionSystem::OnGameplayStarted()
{
    // A second start without a stop would otherwise subscribe twice and handle each event double.
    Stop();
    presenter.Start();
    subscriptions.push_back(roster.Player()->Resolve<VehicleFireSystem>().ShotSequenceStarted.Subscribe(
        [this](const ShotOperation& shot) { HandleShot(shot); }));
    Listen(tracker.EntityDamageRecorded, [this](const auto& outcome) { HandleDamage(outcome); });
    Listen(tracker.EntityDamageZoneDestroyed, [this](const auto& outcome) {
        LetJudge(outcome.Context.ActionId(), [&](const auto& rule) { return rule.JudgeZone(outcome); });
    });
    Listen(tracker.InteractiveObjectHit,
           [this](const auto& outcome) { actions[outcome.Context.ActionId()].Deeds.HasHitInteractiveObject = true; });
    Listen(tracker.VoxelDamageRecorded, [this](const auto& outcome) { HandleDestruction(outcome); });
    Listen(tracker.ExplosiveDetonated, [this](const auto& outcome) { HandleDetonation(outcome); });
    subscriptions.push_back(tracker.ActionSettled.Subscribe([this](const CombatActionSettlement& settlement) {
        // A canceled action submits nothing here; its entry goes when it completes.
        if (settlement.IsPlayerAction() && !settlement.IsCanceled) HandleSettlement(settlement);
    }));
    // Not limited to the player: erasing an id that has no entry does nothing.
    subscriptions.push_back(tracker.ActionCompleted.Subscribe([this](const CombatActionCompletion& completion) {
        actions.erase(completion.ActionId);
        presenter.CompleteAction(completion.ActionId);
    }));
}

void GameplayToastDetectionSystem::Stop()
{
    // Makes repeated calls harmless: the presenter is finished once for each start.
    if (subscriptions.empty()) return;
    subscriptions.clear();
    actions.clear();
    accuracy = {};
    presenter.Finish();
}

/// Of the player's actions alone.
template <class Outcome, class Handle>
void GameplayToastDetectionSystem::Listen(CombatEvent<Outcome>& event, Handle handle)
{
    subscriptions.push_back(event.Subscribe([handle](const Outcome& outcome) {
        if (outcome.Context.IsPlayerAction()) handle(outcome);
    }));
}

void GameplayToastDetectionSystem::HandleShot(const ShotOperation& shot)
{
    if (!shot.ActionContext.IsPlayerAction()) return;
    Action& action = actions[shot.ActionId()];
    action.Deeds.LaunchPitch = PitchOf(shot.Trajectory);
    // JudgeAccuracy passes over a shot without this flag, so a projectile with deferred damage
    // neither raises nor lowers the accuracy.
    action.IsAccuracyCounted = !HasDeferredDamage(*shot.ProjectileConfig());
}

void GameplayToastDetectionSystem::HandleDamage(const EntityDamageOutcome& outcome)
{
    const CombatActionId id = outcome.Context.ActionId();
    const bool isHit = outcome.Damage.WasApplied() && !outcome.Target.IsPlayer &&
                       outcome.Context.Cause().Type == CombatCauseType::Projectile;
    // Keeps the time of the first hit only. It is stored before the judging, so the rules already
    // see the hit that this very damage made.
    if (isHit && !DeedsOf(id).ProjectileHitAt) actions[id].Deeds.ProjectileHitAt = outcome.OccurredAt;
    LetJudge(id, [&](const auto& rule) { return rule.JudgeDamage(outcome, DeedsOf(id)); });
}

void GameplayToastDetectionSystem::HandleDestruction(const VoxelDamageOutcome& outcome)
{
    if (outcome.TargetType == CombatVoxelTargetType::Entity) return;
    if (outcome.DirectRemovedVoxels < 1 && outcome.CollapsedVoxels < 1) return;
    const CombatActionId id = outcome.Context.ActionId();
    PlayerDeeds& deeds = actions[id].Deeds;
    // Adds each combination of target, cause and kind once, because emplace refuses a known one.
    // With a voxel volume of 0.5, 8 removed and 4 collapsed voxels add 4 and 2; the same outcome
    // again adds nothing. The flag keeps a request and a batch with equal numbers apart.
    const auto count = [&](int voxels, std::int64_t cause, bool isCollapse) {
        if (voxels > 0 && deeds.CountedDestruction.emplace(outcome.TargetInstanceId, cause, isCollapse).second)
            deeds.DestroyedVolume += outcome.VoxelVolume * static_cast<float>(voxels);
    };
    count(outcome.DirectRemovedVoxels, outcome.RequestId, false);
    count(outcome.CollapsedVoxels, outcome.BatchId, true);
    LetJudge(id, [&](const auto& rule) { return rule.JudgeDestruction(outcome, DeedsOf(id)); });
}

void GameplayToastDetectionSystem::HandleDetonation(const ExplosiveDetonationOutcome& outcome)
{
    const CombatActionId id = outcome.Context.ActionId();
    const float sincePush = outcome.TriggerOccurredAt - outcome.TriggerAttributionOccurredAt;
    // Only a mine set off by a vehicle counts, and only if the push is known and not later than
    // the trigger: a push at 12 and a trigger at 14.5 give 2.5. try_emplace keeps the first
    // trigger of each mine.
    if (outcome.ExplosiveType == ExplosiveObjectType::Mine &&
        outcome.TriggerType == CombatDetonationTriggerType::VehicleEntry && outcome.TriggerActor.IsValid() &&
        outcome.TriggerAttributionOccurredAt >= 0 && sincePush >= 0)
        actions[id].Deeds.Mines.try_emplace(outcome.ExplosiveInstanceId,
                                            PlayerDeeds::MineTrigger{outcome.TriggerActor.InstanceId, sincePush});
    LetJudge(id, [&](const auto& rule) { return rule.JudgeDetonation(outcome); });
}

// Looks up without creating an entry; unknown actions share one empty record. The lambdas call it
// anew for each rule, since LetJudge may add the entry in between.
const PlayerDeeds& GameplayToastDetectionSystem::DeedsOf(CombatActionId action) const
{
    static const PlayerDeeds none;
    const auto known = actions.find(action);
    return known == actions.end() ? none : known->second.Deeds;
}

template <class Judge>
void GameplayToastDetectionSystem::LetJudge(CombatActionId id, Judge judge)
{
    for (std::size_t i = 0; i < config.Configs.size(); i++)
    {
        const GameplayToastDefinition& toast = *config.Configs[i];
        const IGameplayToastRuleConfig::Moment moment = judge(*toast.rule);
        if (!moment) continue;
        Action& action = actions[id];
        // Earned outlasts the submission, so a toast comes at most once for each action even if
        // the action settles again.
        if (std::ranges::find(action.Earned, &toast) != action.Earned.end()) continue;
        action.Earned.push_back(&toast);
        action.Pending.push_back({&toast, *moment, static_cast<int>(i)});
    }
}

void GameplayToastDetectionSystem::HandleSettlement(const CombatActionSettlement& settlement)
{
    // An action that stems from another one is no shot of its own for the accuracy. Judging comes
    // before the lookup, since it may create the entry and add toasts that belong in this
    // submission.
    if (!settlement.SourceActionId.IsValid()) JudgeAccuracy(settlement);
    const auto action = actions.find(settlement.ActionId);
    if (action == actions.end()) return;
    std::vector<GameplayToastCandidate> earned = TakePending(action->second);
    if (!earned.empty()) presenter.Submit(settlement.ActionId, std::move(earned));
}

/// Once for each shot. One that only hit a barrel or a mine is neither a hit nor a miss.
void GameplayToastDetectionSystem::JudgeAccuracy(const CombatActionSettlement& settlement)
{
    Action& action = actions[settlement.ActionId];
    // The exchange marks the shot as judged, so a further settlement of the same action does not
    // record it again.
    if (!action.IsAccuracyCounted || std::exchange(action.IsJudged, true)) return;
    const bool isHit = action.Deeds.ProjectileHitAt.has_value();
    if (!isHit && action.Deeds.HasHitInteractiveObject) return;
    // Copied before Record, so that rules can compare the accuracy on both sides of this shot.
    const PlayerShotAccuracy before = accuracy;
    accuracy.Record(isHit);
    const PlayerShotResult shot{action.Deeds, before, accuracy, settlement.OccurredAt};
    LetJudge(settlement.ActionId, [&](const auto& rule) { return rule.JudgeShot(shot); });
}

/// Without those that another toast of the same action makes needless.
std::vector<GameplayToastCandidate> GameplayToastDetectionSystem::TakePending(Action& action) const
{
    // Emptied at once, so a later settlement submits only what is new.
    std::vector<GameplayToastCandidate> pending = std::exchange(action.Pending, {});
    std::erase_if(pending, [&](const GameplayToastCandidate& candidate) {
        // Looks through Earned, not just the pending ones, so a toast submitted earlier can still
        // suppress a later one. The candidate itself is among them, so a rule that suppresses
        // itself would never show.
        return std::ranges::any_of(action.Earned, [&](const GameplayToastDefinition* other) {
            return other->rule->Suppresses(*candidate.Definition->rule);
        });
    });
    return pending;
}

} // namespace KV
