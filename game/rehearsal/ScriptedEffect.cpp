/*
 * Carries out what the turn says when a shell lands. ProcessTyped chooses the ending, shows the
 * blast and lists the affected entities; Harm then deals the damage through each target's
 * attribution and records it with the action. One hit may be put off to HarmLaterAsync, which
 * keeps the damage batch and the action open meanwhile.
 */
#include "game/rehearsal/ScriptedEffect.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "game/battle/PresentationAnchor.h"
#include "game/combat/impacts/EntityCombatAttribution.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"
#include "game/common/pooling/PoolingSystem.h"
#include "game/rehearsal/Rehearsal.h"

namespace KV
{

ProjectileTerminalResult ScriptedEffectProcessor::ProcessTyped(const ScriptedEffectConfig& config,
                                                               const ProjectileTerminalContext& context)
{
    const ScriptedTurn turn = config.Turn;
    // A cancelled or failed shell leaves by an exception and a drowned one with an empty result,
    // all before any blast or damage.
    if (turn.End == ShotEnd::IsCancelled) throw Cancelled();
    if (turn.End == ShotEnd::Fails) throw Error("Scripted: the shell is a dud.");
    if (turn.End == ShotEnd::Drowns) return {};

    PoolingSystem::Pool(config.Blast.Load(), {.Position = context.Contact.Point});
    ProjectileTerminalResult result;
    // Hits on 1, 1 and 2 list the entities 1 and 2 once each, though Harm still deals all three
    // hits.
    for (const ScriptedHit& hit : turn.Hits)
        if (const auto& target = rehearsal.Roster().Entities()[hit.Target]; !Contains(result.AffectedEntities, target))
            result.AffectedEntities.push_back(target);

    const CombatActionContext action = context.Activation.ActionContext;
    std::vector<ScriptedHit> hits = turn.Hits;
    const CombatDamageBatch::Lease open = damage.Begin();
    // The last hit is put off. With hits of 10, 20 and 30, the first two are dealt at once and the
    // 30 after OpenDamage seconds. A single hit leaves nothing for now, and Harm returns early.
    if (turn.OpenDamage > 0 && !hits.empty())
    {
        Forget(HarmLaterAsync(action, {hits.back()}, turn.OpenDamage, rehearsal.EndToken()), this);
        hits.pop_back();
    }
    Harm(action, hits, true);
    return result;
}

/// Like barrels that go off one after another.
Task<> ScriptedEffectProcessor::HarmLaterAsync(CombatActionContext action, std::vector<ScriptedHit> hits, float seconds,
                                               Token token)
{
    // Both leases last until the late harm is done or the delay is cancelled, in which case no
    // harm is dealt.
    const CombatDamageBatch::Lease open = damage.Begin();
    const CombatActionLease lease = action.AcquireLease();
    co_await Delay(seconds, token);
    Harm(action, hits, false);
}

void ScriptedEffectProcessor::Harm(const CombatActionContext& action, const std::vector<ScriptedHit>& hits,
                                   bool isDirectHit)
{
    double total = 0;
    std::vector<double> weights;
    for (const ScriptedHit& hit : hits)
        total += weights.emplace_back(hit.Damage);
    // Written so that a NaN total is turned away too, along with no hits and hits without damage.
    if (!(total > 0)) return;

    // The weights are the damages and the total is their sum, so a split in proportion gives back
    // the scripted values: 30 and 10 make 40, shared as 30 and 10.
    const auto shares = ProjectileDamageAllocation::CreateRoots(total, 1)[0]->ReserveShares(weights);
    for (std::size_t i = 0; i < hits.size(); i++)
    {
        const Ref<GameEntityScope> target = rehearsal.Roster().Entities()[hits[i].Target];
        auto* attribution = TryResolve<EntityCombatAttribution>(target);
        if (!attribution) continue;
        const int maxHealth = target->Resolve<EntityHealth>().MaxHealth().Value();
        const int points = shares[i]->Consume(1).Resolve(target.InstanceId(), maxHealth, 1, 1, 0);
        // Raised before the damage is applied, so that listeners know the exact value before its
        // consequences reach them.
        rehearsal.HarmDealt.Raise(action.ActionId(), target->Object().InstanceId(), hits[i].Damage);
        const EntityDamageResult result =
            attribution->ApplyDamage(points, action, PresentationAnchorOf(*target).Position());
        if (!target) return; // somebody has ended the level in answer to that
        action.TryRecord(EntityDamageOutcome{.Context = action,
                                             .Target = CombatActor::FromEntity(target),
                                             .Damage = result,
                                             .IsDirectHit = isDirectHit,
                                             .OccurredAt = static_cast<float>(Clock::Current().UnscaledNow())});
    }
}

} // namespace KV
