/*
 * Carries damage requests to destructible voxels and books what they removed under the action
 * behind them. The facts about a target are taken before the wait, because the voxels may be gone
 * after it. Meanwhile the coroutine holds the action's lease, the joined cancellation and the
 * entity's zone tracking. The report is booked first, and only then may an explosive go off.
 */
#include "game/combat/impacts/CombatVoxelDamageExecutor.h"

#include "engine/scene/Transform.h"
#include "game/combat/entities/EntityDamageZoneTracker.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/hazards/ExplosiveObject.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "voxels/VoxelsContainer.h"

#include <cmath>

namespace KV
{

CombatVoxelDamageExecutor::Target::Target(const Cindrel::DestructibleVoxels& voxels)
    : InstanceId(voxels.InstanceId()),
      FallsWith(voxels.AttachmentGraph() ? voxels.AttachmentGraph().InstanceId() : voxels.InstanceId()),
      Entity(voxels.Object().GetInParents<GameEntityScope>()),
      Explosive(voxels.Object().GetInParents<ExplosiveObject>())
{
    // An explosive that sits inside an entity counts as an explosive.
    Type = Explosive ? CombatVoxelTargetType::Explosive
           : Entity  ? CombatVoxelTargetType::Entity
                     : CombatVoxelTargetType::Environment;
    const Cindrel::VoxelsContainer* container = voxels.VoxelsContainer();
    const Vec3 size = container ? container->GetTransform().LossyScale() : Vec3();
    // Signs don't matter: a scale mirrored on one axis still gives a positive volume.
    VoxelVolume = std::abs(size.x * size.y * size.z);
}

Task<Cindrel::VoxelDamageReport> CombatVoxelDamageExecutor::DamageAsync(Ref<Cindrel::DestructibleVoxels> voxels,
                                                                        Cindrel::VoxelDamageRequest request,
                                                                        CombatActionContext action, Token token)
{
    if (!voxels || token.IsCancelled() || lifetime.IsCancelled()) co_return {};
    const CombatActionLease lease = action.AcquireLease();
    const CancellationScope work({token, lifetime.GetToken()});
    const Target target(*voxels);
    const Vec3 center = request.Shape.WorldCenter;
    const auto open = target.Explosive ? damageBatch.Begin() : CombatDamageBatch::Lease(); // until it asks to go off
    auto* zones = TryResolve<EntityDamageZoneTracker>(target.Entity);
    const auto tracking = zones ? zones->Track(action) : EntityDamageZoneTracker::Tracking();

    const Cindrel::VoxelDamageReport report = co_await voxels->DamageAsync(std::move(request), work.GetToken());
    Record(target, report, action);
    // Only cells that the request itself removed set it off; a mere collapse doesn't.
    if (target.Explosive && report.DirectRemovedVoxels > 0)
        target.Explosive->TryDetonate({.Context = action, .TriggerType = CombatDetonationTriggerType::VoxelDamage},
                                      center);
    co_return report;
}

void CombatVoxelDamageExecutor::Record(const Target& target, const Cindrel::VoxelDamageReport& report,
                                       const CombatActionContext& action)
{
    // Leaves before the batch is noted, so that a later report with a valid action can still book
    // the fall.
    if (!action.IsValid()) return;
    // Take two reports of batch 7 for one structure, each telling of 30 collapsed cells: the first
    // changes the stored number and books 30, the second finds 7 already there and books 0.
    const bool isNewBatch = std::exchange(lastBatches[target.FallsWith], report.BatchId) != report.BatchId;
    const int collapsed = isNewBatch ? report.BatchCollapsedVoxels : 0;
    if (report.DirectRemovedVoxels < 1 && collapsed < 1) return;
    action.TryRecord(VoxelDamageOutcome{.Context = action,
                                        .TargetInstanceId = target.InstanceId,
                                        .TargetType = target.Type,
                                        .RequestId = report.RequestId,
                                        .BatchId = report.BatchId,
                                        .DirectRemovedVoxels = report.DirectRemovedVoxels,
                                        .CollapsedVoxels = collapsed,
                                        .VoxelVolume = target.VoxelVolume,
                                        .OccurredAt = static_cast<float>(Clock::Current().UnscaledNow())});
}

} // namespace KV
