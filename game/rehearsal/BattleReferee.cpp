/*
 * Checks the rules of a battle while it is rehearsed and notes each breach in faults with its
 * time. It listens to the rehearsal for battles, moments and harm, and to the level's ledger for
 * the life of each action; LookAround adds the inputs and calls the referees for aim and HUD. The
 * moments begin anew with each battle, while actions and budgets are kept, since a shot may
 * outlast its battle. Conclude looks for what is left at the very end.
 */
#include "game/rehearsal/BattleReferee.h"

#include "engine/async/FrameLoop.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scenes.h"
#include "game/combat/hazards/FireAreaSystem.h"
#include "game/combat/hazards/ProjectileHazardSystem.h"
#include "game/combat/hazards/VehicleFreezeState.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/projectiles/ProjectileController.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/rehearsal/Actors.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

/// In which order the moments of a battle may come.
struct MomentRule
{
    // After names what must have come already, Before what must not have come yet. So
    // TurnCompleted needs Started and is a fault once OutcomeLatched has come.
    BattleMoment Moment, After;
    std::optional<BattleMoment> Before;
    bool IsOnce = false;
};

using enum BattleMoment;

// A moment without a row, such as PlayerTurnStarts, has no place in this order. Preparing isn't
// limited to once, because a preparation can be cancelled and begun again.
constexpr MomentRule MomentRules[] = {
    {.Moment = Preparing, .After = Initialized, .Before = SessionBegins},
    {.Moment = PreparationCanceled, .After = Preparing},
    {.Moment = SessionBegins, .After = Initialized, .IsOnce = true},
    {.Moment = Started, .After = SessionBegins, .IsOnce = true},
    {.Moment = TurnCompleted, .After = Started, .Before = OutcomeLatched},
    {.Moment = SessionCompletes, .After = SessionBegins, .IsOnce = true},
    {.Moment = OutcomeLatched, .After = SessionCompletes, .IsOnce = true},
    {.Moment = Finished, .After = OutcomeLatched, .IsOnce = true},
};

} // namespace

BattleReferee::BattleReferee(Rehearsal& rehearsal) : rehearsal(rehearsal)
{
    subscriptions.push_back(rehearsal.BattleMade.Subscribe([this] { FollowBattle(); }));
    subscriptions.push_back(rehearsal.BattleDisposed.Subscribe([this] { CheckDisposal(); }));
    subscriptions.push_back(rehearsal.ShotsEnded.Subscribe([this] { CheckRemains(); }));
    subscriptions.push_back(rehearsal.Reached.Subscribe([this](BattleMoment moment) { CheckMoment(moment); }));
    subscriptions.push_back(
        rehearsal.HarmDealt.Subscribe([this](const CombatActionId& action, int target, double damage) {
            // Several hits of one action on one target add up: 30 and 20 make 50, which
            // FollowActions compares with what the target lost.
            actions[action.Value].Dealt[target] += damage;
        }));
}

/// What a shot may deal to one target, with all that it leaves behind: its whole damage, as hard as it can hit.
void BattleReferee::FollowShots()
{
    // This makes 5.4, so a weapon with an ActionDamage of 100 has a budget of 540 for each target.
    constexpr double hardest = 1.5 * 2 * 1.8; // on a weak spot, from high above, by a shooter in need
    shots.clear();
    for (const Ref<GameEntityScope>& entity : rehearsal.Roster().Entities())
        if (auto* trigger = TryResolve<VehicleFireSystem>(entity))
            shots.push_back(trigger->ShotSequenceStarted.Subscribe([this](const ShotOperation& shot) {
                // Kept under the shot's own action, so that later damage finds it through its
                // SourceActionId.
                budgets[shot.ActionId().Value] = shot.Weapon->ActionDamage * hardest;
            }));
}

void BattleReferee::Require(bool holds, const std::string& what)
{
    // A fault is only noted and the battle goes on, so one run can gather several.
    if (!holds) faults.push_back(fmt::format("{:.2f}: {}", rehearsal.Now(), what));
}

void BattleReferee::FollowBattle()
{
    // Without a fresh list, the Finished of the last battle would make nearly every new moment a
    // fault. Initialized is entered at once, because Preparing and SessionBegins ask for it.
    moments = {Initialized};
    FollowShots();
    // Camera and ledger belong to the level, so they are followed once. A second set of handlers
    // would report each new action as begun twice.
    if (inLevel.empty()) FollowActions();
}

void BattleReferee::FollowActions()
{
    inLevel.push_back(rehearsal.Level().Get<WatchedCamera>().AskedInVain.Subscribe(
        [this] { Require(false, "the camera turned to an opponent who can't act any more"); }));
    auto& ledger = rehearsal.Level().Get<CombatActionTracker>();
    // An action is started, sealed, settled and completed, in this order, and each handler checks
    // the step before its own. Completion erases the entry, so try_emplace fails only for an
    // action that is still open.
    inLevel.push_back(ledger.ActionStarted.Subscribe([this](const CombatActionContext& context) {
        Require(actions.try_emplace(context.ActionId().Value).second, "an action began twice");
    }));
    inLevel.push_back(ledger.ActionSealed.Subscribe([this](const CombatActionSeal& seal) {
        // contains has to come first, because the index operator would create the missing entry.
        Require(actions.contains(seal.ActionId.Value) && !actions[seal.ActionId.Value].IsSealed,
                "an action was sealed that wasn't open");
        actions[seal.ActionId.Value].IsSealed = true;
    }));
    inLevel.push_back(ledger.ActionSettled.Subscribe([this](const CombatActionSettlement& settled) {
        Require(actions[settled.ActionId.Value].IsSealed, "an action settled before it was sealed");
        actions[settled.ActionId.Value].IsSettled = true;
    }));
    inLevel.push_back(ledger.ActionCompleted.Subscribe([this](const CombatActionCompletion& completion) {
        Require(actions[completion.ActionId.Value].IsSettled, "an action was completed before it settled");
        actions.erase(completion.ActionId.Value);
    }));
    inLevel.push_back(ledger.EntityDamageRecorded.Subscribe([this](const EntityDamageOutcome& outcome) {
        if (outcome.Context.Cause().IsExplosiveObject()) return; // a barrel isn't the shot
        ActionLife& action = actions[outcome.Context.ActionId().Value];
        const int target = outcome.Target.InstanceId;
        action.Lost[target] += outcome.Damage.AppliedDamage;
        const CombatActionId source = outcome.Context.SourceActionId();
        // Damage with a valid source is measured by the budget of that shot, other damage by that
        // of its own action. Where no shot has set one, the budget is 0.
        const double budget = budgets[source.IsValid() ? source.Value : outcome.Context.ActionId().Value];
        // With 50 dealt and a budget of 540, a loss of 590 passes and 591 is a fault. The tiny
        // addition lets rounding pass.
        Require(action.Lost[target] <= action.Dealt[target] + budget + 1e-6,
                "a target lost more than the action dealt it");
    }));
}

bool BattleReferee::Has(BattleMoment moment) const
{
    return std::ranges::find(moments, moment) != moments.end();
}

void BattleReferee::CheckMoment(BattleMoment moment)
{
    const auto require = [&](bool holds, const std::string& what) {
        Require(holds, fmt::format("{} came {}", EnumName(moment), what));
    };
    require(!rehearsal.IsDisposing(), "from a battle that was ending");
    // A shot still on its way can hurt or kill after the end, so these two moments are let
    // through.
    require(!Has(Finished) || moment == Death || moment == Damage, "after the end");
    require(moment != PlayerTurnStarts || !rehearsal.Level().Get<CombatDamageBatch>().IsActive(),
            "while damage was being done");
    for (const MomentRule& rule : MomentRules)
    {
        if (rule.Moment != moment) continue;
        require(!rule.IsOnce || !Has(moment), "twice");
        require(Has(rule.After), fmt::format("without {}", EnumName(rule.After)));
        if (rule.Before) require(!Has(*rule.Before), fmt::format("after {}", EnumName(*rule.Before)));
    }
    // Entered after the checks, or a moment that may come once would find itself in the list and
    // count as the second.
    moments.push_back(moment);
}

void BattleReferee::LookAround()
{
    // Until the session begins, a dead vehicle with inputs isn't held against the battle.
    const bool isOn = Has(SessionBegins);
    const bool isOver = Has(Finished);
    int aiming = 0;
    for (const Ref<GameEntityScope>& entity : rehearsal.Roster().Entities())
    {
        auto* hand = TryResolve<IVehicleInputController>(entity);
        if (!hand) continue;
        const bool aims = hand->IsActive().Value(), drives = hand->IsMovementActive().Value();
        aiming += aims;
        Require(!isOn || IsAlive(entity) || (!aims && !drives), rehearsal.NameOf(entity) + " is dead and has inputs");
        Require(!isOver || (!aims && !drives), rehearsal.NameOf(entity) + " has inputs after the end");
    }
    // Nobody has to aim, as between turns, and driving doesn't count here.
    Require(aiming <= 1, "two sides aim at once");
    aim.LookAround();
    hud.LookAround();
}

/// Nothing of the battle may remain, at once; what is being told of a moment has to come to its end first.
void BattleReferee::CheckDisposal()
{
    // The batch belongs to the level, so a handler left on it could be called during the next
    // battle.
    Require(!rehearsal.Level().Get<CombatDamageBatch>().Completed.HasSubscribers(), "a handler outlived the battle");
    Require(rehearsal.Level().Get<ProjectileHazardSystem>().IsEmpty(), "a mine outlived the battle");
    Require(rehearsal.Level().Get<FireAreaSystem>().IsEmpty(), "a fire outlived the battle");
    for (const Ref<GameEntityScope>& entity : rehearsal.Roster().Entities())
        if (const auto* ice = TryResolve<VehicleFreezeState>(entity))
            Require(!ice->IsFrozen(), rehearsal.NameOf(entity) + " is still frozen after the battle");
    // The tasks are then left to Conclude, which reports whatever is still pending.
    if (rehearsal.IsTelling()) return;
    // A task is known here only by its text, so other tasks may go on without being reported.
    for (const std::string& task : FrameLoop::Pending())
        Require(!task.contains("GameplaySystem"), "a task outlived the battle: " + task);
}

/// Also of a shot that was on its way when the battle ended.
void BattleReferee::CheckRemains()
{
    for (const Scene& scene : Scenes::Current().All())
    {
        // The two objects are found by name alone: whoever renames them has to change this check
        // too. Doomed ones count as gone already.
        for (const SceneObject* object : SceneUtils::GetRoots(scene))
            Require(object->IsDoomed() || (object->Name() != "Marker" && object->Name() != "Plane"),
                    "an airstrike left its " + object->Name());
        // Inactive projectiles are included, because one that is used again would bring its
        // ignored pairs along.
        for (const auto* projectile : SceneUtils::GetAllComponents<ProjectileController>(scene, Inactive::Include))
            CheckPassage(*projectile);
    }
}

/// What went through somebody's armour has to stop there as the next shot.
void BattleReferee::CheckPassage(const ProjectileController& projectile)
{
    std::vector<Collider*> own, others;
    projectile.Object().GetAllInChildren<Collider>(own, Inactive::Include);
    for (const Ref<GameEntityScope>& entity : rehearsal.Roster().Entities())
    {
        if (!entity) continue;
        entity->Object().GetAllInChildren<Collider>(others, Inactive::Include);
        // Passage is set for pairs of colliders, so each pair is asked: 2 on the projectile and 5
        // on a vehicle make 10 checks, and each pair still ignored is a fault of its own.
        for (const Collider* collider : own)
            for (const Collider* other : others)
                Require(
                    !Physics::Current().IsIgnored(*collider, *other),
                    fmt::format("a {} still flies through {}", projectile.Object().Name(), rehearsal.NameOf(entity)));
    }
}

void BattleReferee::Conclude()
{
    const auto count = [this](BattleMoment moment) { return std::ranges::count(moments, moment); };
    // A battle that was left needs no end. Any other needs exactly one of each, so a missing end
    // and a double one are both faults.
    if (!rehearsal.IsLeft()) Require(count(SessionCompletes) == 1 && count(Finished) == 1, "the battle has no end");
    // Here every pending task is a fault, whatever its name, unlike in CheckDisposal.
    for (const std::string& task : FrameLoop::Pending())
        Require(false, "a task is left behind: " + task);
    hud.Conclude();
}

} // namespace KV
