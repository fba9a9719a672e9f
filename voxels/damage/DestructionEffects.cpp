/*
 * Carries the effects of a batch through fixed stages: queued, prepared, ready, validated,
 * committed, published, completed. Every stage walks the same list in order and passes over
 * entries that were skipped, so an effect that drops out once never comes back. The processor's
 * operation does the work, and this code decides whether it may go on. Failures end in the report
 * of the request that caused the effect. Waits can be cut short by the token, by a skip, or by an
 * owner that is gone or recovering, so state is checked again after each of them.
 */
#include "voxels/damage/DestructionEffects.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/damage/DamageQueue.h"
#include "voxels/grid/JobLatency.h"
#include "voxels/support/WholeDetach.h"

#include <algorithm>

namespace Cindrel
{

using namespace Engine;

DestructionEffects::DestructionEffects(DamageQueue& queue, std::shared_ptr<PendingDamageRequests> requests)
    : queue(queue), requests(std::move(requests))
{}

// ---- What is there to show

void DestructionEffects::QueueDirect(std::size_t request, const OwnerMutation& mutation)
{
    const VoxelDamageRequest& cause = (*requests)[request].Request;
    const VoxelDamageReport& report = (*requests)[request].Report;
    // A mutation without removed cells only changed colours, and there is nothing to show for
    // that.
    if (!cause.Effect || mutation.Removed.Count == 0) return;
    const VoxelDestructionEffectContext context(*mutation.Owner, cause.Shape, cause.Impact,
                                                cause.ScatterProfileOverride, VoxelRemovalReason::DirectDamage,
                                                report.RequestId, report.BatchId);
    // The slice is kept, not a span of its cells, because the list may still grow and move before
    // Prepare.
    pending.push_back(
        std::make_unique<PendingEffect>(request, mutation.Owner, mutation.Removed, nullptr, cause.Effect, context));
}

void DestructionEffects::QueueFallen(std::size_t request, const FallenPiece& piece)
{
    if (!piece.Effect || !piece.Owner) return;
    const VoxelDamageRequest& cause = (*requests)[request].Request;
    const VoxelDamageReport& report = (*requests)[request].Report;
    // A fallen piece keeps the place and directions of the blow, but gets 0 as the last value of
    // its impact. The scatter override of the request isn't passed on either.
    const DamageImpact weak(cause.Impact.WorldPoint, cause.Impact.WorldNormal, cause.Impact.WorldDirection, 0);
    const VoxelDestructionEffectContext context(*piece.Owner, cause.Shape, weak, nullptr,
                                                VoxelRemovalReason::DetachedIsland, report.RequestId, report.BatchId,
                                                piece.PivotWorld.value_or(weak.WorldPoint));
    pending.push_back(
        std::make_unique<PendingEffect>(request, piece.Owner, piece.Cells, piece.Whole, piece.Effect, context));
}

// ---- Preparation

void DestructionEffects::Prepare()
{
    const ProfileScope scope("Cindrel.Destruction.PrepareEffects");
    for (const auto& effect : pending)
    {
        // This makes repeated calls possible: after more effects are queued, only the new ones are
        // prepared.
        if (effect->HasOperation || effect->IsSkipped) continue;
        try
        {
            effect->Operation = PrepareOperation(*effect);
            // Set only after the operation has been stored. When preparation throws it stays
            // false, and the later stages pass the effect over.
            effect->HasOperation = true;
        }
        catch (...)
        {
            Log::Exception(std::current_exception(), effect->Owner.Get());
            Skip(*effect, true);
        }
    }
}

VoxelDestructionEffectOperation DestructionEffects::PrepareOperation(const PendingEffect& effect) const
{
    IVoxelDestructionEffectProcessor& processor = queue.EffectProcessor(effect.Definition);
    auto* const taker = dynamic_cast<IWholeContainerStateTransferEffectProcessor*>(&processor);
    // A whole object is handed over with its runtime state only if the processor can take it.
    // Otherwise its listed cells are used, just as for a hole.
    if (!effect.Whole || !taker) return processor.Prepare(effect.Context, effect.Cells.Cells());
    return taker->PrepareTransferred(effect.Context, effect.Whole->Summary(),
                                     effect.Whole->CreateRuntimeStateTransfer(queue.ObserverCallbacks()));
}

bool DestructionEffects::RequireCurrentColliders() const
{
    // Only prepared operations count, so the answer means something only after Prepare.
    return std::ranges::any_of(pending, [](const auto& effect) {
        return effect->HasOperation && !effect->IsSkipped &&
               effect->Operation.Requires(VoxelDestructionEffectRequirements::CurrentSourceCollider);
    });
}

Task<> DestructionEffects::WaitForReadiness(Token token)
{
    for (const auto& effect : pending)
    {
        if (!effect->HasOperation || effect->IsSkipped) continue;
        const Task<bool> ready = effect->Operation.Readiness();
        // The effects are awaited one after another, though all may be getting ready meanwhile, so
        // the total is about the longest wait and not the sum.
        co_await JobLatency::WaitWhileAsync([&] { return !ready.IsDone() && IsWaitedFor(*effect, token); });
        token.ThrowIfCancelled();
        // Someone may have cancelled this effect during the wait, and has then already decided
        // whether it counts as failed.
        if (effect->IsSkipped) continue;
        if (ready.IsFailed()) Log::Exception(ready.Failure(), effect->Owner.Get());
        // The order matters: the wait also ends for an owner that recovers, when the task may be
        // unfinished and has no result to read.
        const bool isReady = ready.IsDone() && Outcome(ready).HasValue() && ready.Result();
        if (!isReady || !effect->Owner) Skip(*effect, true);
    }
}

// ---- Publication

template <class Step>
void DestructionEffects::Advance(Step step)
{
    for (const auto& effect : pending)
    {
        if (!effect->HasOperation || effect->IsSkipped) continue;
        try
        {
            // A lost owner, a false answer and an exception all end the same way: this effect is
            // skipped and marked failed, and the loop goes on to the next.
            if (!effect->Owner || !step(effect->Operation)) Skip(*effect, true);
        }
        catch (...)
        {
            Log::Exception(std::current_exception(), effect->Owner.Get());
            Skip(*effect, true);
        }
    }
}

void DestructionEffects::Validate()
{
    Advance([](const auto& operation) { return operation.ValidateCanPublish(); });
}

void DestructionEffects::Commit()
{
    Advance([](const auto& operation) {
        operation.CommitPreparedState();
        return true;
    });
}

void DestructionEffects::Publish()
{
    Advance([](const auto& operation) {
        operation.Publish();
        return true;
    });
}

void DestructionEffects::Skip(PendingEffect& effect, bool marksFailed)
{
    // Set before Cancel, so that an operation whose cancellation throws is still never used again.
    // Such a throw marks the effect failed even if the caller didn't ask for it.
    effect.IsSkipped = true;
    try
    {
        effect.Operation.Cancel();
    }
    catch (...)
    {
        Log::Exception(std::current_exception(), effect.Owner.Get());
        marksFailed = true;
    }
    if (marksFailed) ReportOf(effect).EffectFailed = true;
}

void DestructionEffects::Cancel(bool marksFailed, const DestructibleVoxels* owner)
{
    // Without an owner all effects match. With one, ids are compared, so the effects of other
    // objects in the same batch go on.
    for (const auto& effect : pending)
        if (!owner || effect->Owner.InstanceId() == owner->InstanceId()) Skip(*effect, marksFailed);
}

// ---- Results

/// An object that is gone, or recovers, takes no part in what came before.
bool DestructionEffects::IsWaitedFor(const PendingEffect& effect, const Token& token)
{
    return !effect.IsSkipped && !token.IsCancelled() && effect.Owner && !effect.Owner->IsRecovering();
}

Task<> DestructionEffects::Complete(Token token)
{
    for (const auto& effect : pending)
    {
        if (!effect->HasOperation || effect->IsSkipped) continue;
        const Task<VoxelDestructionEffectResult> completion = effect->Operation.Completion();
        co_await JobLatency::WaitWhileAsync([&] { return !completion.IsDone() && IsWaitedFor(*effect, token); });
        if (effect->IsSkipped) continue;
        VoxelDamageReport& report = ReportOf(*effect);
        // Asked again because the wait may have ended for another reason than completion. An owner
        // that recovers makes the effect count as failed even if its result has arrived.
        if (!IsWaitedFor(*effect, token) || !completion.IsDone() || completion.IsCancelled())
        {
            report.EffectFailed = true;
            continue;
        }
        if (completion.IsFailed())
        {
            Log::Exception(completion.Failure(), effect->Owner.Get());
            report.EffectFailed = true;
            continue;
        }
        const VoxelDestructionEffectResult result = completion.Result();
        // A request can have several effects, one for its hole and more for fallen pieces. If they
        // spawn 3 and 5 objects, its report says 8, and one failure among them stays noted.
        report.SpawnedEffectObjects += result.SpawnedObjects;
        report.DroppedEffectElements += result.DroppedElements;
        report.EffectFailed |= result.EffectFailed;
    }
}

} // namespace Cindrel
