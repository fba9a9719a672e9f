/*
 * Runs one round of damage in two parts: Run does the work, and End hands out the reports.
 * RunSteps opens the requests, leaves early if a shared grid would stay as it is, then makes the
 * grids writable, damages them request by request, lets loose parts fall, publishes the result and
 * completes the effects. Damage sets sourceChanged and topologyChanged, which decide whether the
 * later steps are needed. Run must have ended before End is called, since reports are written
 * until then.
 */
#include "voxels/damage/DamageBatch.h"

#include "engine/async/Combine.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/damage/DamageQueue.h"
#include "voxels/damage/DestructionPublicationTransaction.h"
#include "voxels/damage/LocalDamage.h"
#include "voxels/grid/VoxelQueries.h"

#include <algorithm>

namespace Cindrel
{

using namespace Engine;

namespace
{

/// What the search for a reason to copy a shared grid may cost, in cells; or a quarter of the grid.
constexpr std::int64_t NoOpGateAlwaysScannedCells = 4096;

} // namespace

// The parameter has been moved from when the effects are made, hence `this->requests`: both share
// one list. This relies on `requests` being declared before `effects`.
DamageBatch::DamageBatch(DamageQueue& queue, PendingDamageRequests requests, std::int64_t id)
    : queue(queue), requests(std::make_shared<PendingDamageRequests>(std::move(requests))), id(id),
      effects(std::make_shared<DestructionEffects>(queue, this->requests))
{}

// ---- Reports

void DamageBatch::Open(std::size_t first)
{
    // JoinQueued passes the old size, so that only the newcomers are opened.
    for (std::size_t i = first; i < requests->size(); i++)
    {
        PendingDamageRequest& request = (*requests)[i];
        request.Report.BatchId = id;
        CanRun(request);
    }
}

/// A request that is no longer wanted, or that nobody can take any more, ends here.
bool DamageBatch::CanRun(PendingDamageRequest& request)
{
    if (!request.IsRunnable()) return false;
    // Cancellation comes first, so a cancelled request doesn't look for another target. A status
    // other than NoVoxelsRemoved ends the request here, as IsRunnable is false from then on.
    if (request.CancellationToken.IsCancelled())
        request.Report.Status = VoxelDamageStatus::Cancelled;
    else if (!request.Target || !request.Target->IsReadyForDamageMutation())
    {
        if (DestructibleVoxels* const other = group->FindOtherTarget(request.Request))
            request.Target = *other;
        else
            request.Report.Status = VoxelDamageStatus::NotReady;
    }
    return request.IsRunnable();
}

bool DamageBatch::HasRunnable() const
{
    return std::ranges::any_of(*requests, &PendingDamageRequest::IsRunnable);
}

void DamageBatch::SetStatus(VoxelDamageStatus status)
{
    // Even Completed is overwritten: when publication fails, requests that did remove cells report
    // Failed.
    for (PendingDamageRequest& request : *requests)
        if (request.Report.Status != VoxelDamageStatus::Cancelled) request.Report.Status = status;
}

void DamageBatch::Fail(const std::exception_ptr& error)
{
    const auto isThere = [](const PendingDamageRequest& request) {
        return request.Target && !request.Target->IsGone();
    };
    // One object that still exists is enough to log the error for all. If there is none, the
    // statuses stay as they are, and End turns them into Destroyed.
    const auto context = std::ranges::find_if(*requests, isThere);
    if (context == requests->end()) return; // the errors of an object that isn't there any more
    SetStatus(VoxelDamageStatus::Failed);
    Log::Exception(error, context->Target.Get());
}

void DamageBatch::End()
{
    // All reports are finished before the first is given, because whoever receives one may run
    // code that removes other targets. Destroyed replaces any earlier status, Completed and
    // Cancelled included.
    for (PendingDamageRequest& request : *requests)
    {
        request.Report.BatchCollapsedVoxels = collapsedCount;
        if (!request.Target || request.Target->IsGone()) request.Report.Status = VoxelDamageStatus::Destroyed;
    }
    for (PendingDamageRequest& request : *requests)
        request.CompletionSource.TrySetResult(request.Report);
    // There is no group if Run failed while it was being made.
    if (group) group->ForgetRemovedVoxels();
}

void DamageBatch::CancelEffects(const DestructibleVoxels& owner, bool marksFailed)
{
    std::shared_ptr(effects)->Cancel(marksFailed, &owner); // an effect may end this batch meanwhile
}

// ---- The steps

Task<> DamageBatch::Run()
{
    // Settle turns an error into a value, so that it ends in the reports instead of leaving Run.
    // EffectFailed is set even when Fail finds no object to log for.
    const Outcome<> ended = co_await Settle(RunSteps());
    if (ended.IsCancelled()) SetStatus(VoxelDamageStatus::Cancelled);
    if (!ended.IsFailed()) co_return;
    Fail(ended.Failure());
    for (PendingDamageRequest& request : *requests)
        request.Report.EffectFailed = true;
}

Task<> DamageBatch::RunSteps()
{
    group = queue.MakeGroup();
    Open(0);
    if (!HasRunnable()) co_return;
    const std::int64_t frame = Clock::Current().Frame();
    if (CannotChangeSharedVoxels())
    {
        // Remembers the miss, so that the next batch of this frame may take in requests that
        // arrived meanwhile.
        queue.LastGatedMissFrame = frame;
        co_return;
    }
    // The exchange uses the mark up: after one batch has got past the gate, later ones of the
    // frame don't join requests on its account.
    const bool followsGatedMiss = std::exchange(queue.LastGatedMissFrame, -1) == frame;
    group->MakeWritable();

    const bool collapses = group->CollapsesHangingParts();
    const bool wantsCapture = collapses || group->HasSupportDestructionRestrictions();
    const bool captures = wantsCapture && HasTopologyCapableRequest();
    // Support has to be captured while the cells are still there, so this comes before the first
    // Process.
    if (captures) co_await group->CaptureSupport();
    // Newcomers may join only if a wanted capture was made. Say parts can collapse but all
    // requests here have a depth of 0: nothing was captured, and a newcomer of depth 3 would
    // remove cells without it. It waits for the next batch.
    if (followsGatedMiss && captures == wantsCapture) JoinQueued();

    for (std::size_t i = 0; i < requests->size(); i++)
        Process(i);
    if (!topologyChanged) group->ForgetCapture();
    if (topologyChanged && collapses) co_await Collapse();
    // A change of colour alone sets sourceChanged but not topologyChanged: it is published, but
    // nothing is tested for falling.
    if (sourceChanged) co_await Publish();
    co_await effects->Complete(group->Lifetime());
}

/// Whether a model's grid, which all its objects share, can stay as it is because no request reaches a solid cell.
bool DamageBatch::CannotChangeSharedVoxels() const
{
    // False is the cautious answer, given at the first doubt: a grid that isn't shared, a region
    // that can't be found, a search that costs too much or a solid cell in reach.
    const ProfileScope scope("Cindrel.Destruction.NoOpGate");
    std::int64_t scanned = 0;
    for (const PendingDamageRequest& request : *requests)
    {
        if (!request.IsRunnable()) continue;
        if (!request.Target->VoxelsContainer()->IsDataShared()) return false;
        for (VoxelsContainer* container : group->FindReached(*request.Target, request.Request))
        {
            const VoxelGrid& grid = container->Data;
            if (!container->IsDataShared()) return false;
            const auto region = LocalDamage(*container, request.Request).FindRegion();
            if (!region) return false;
            scanned += region->CellCount();
            // The sum runs over all requests, the limit depends on the grid at hand. A grid of
            // 8,000 cells allows 4,096, one of 100,000 allows 25,000.
            if (scanned > std::max<std::int64_t>(NoOpGateAlwaysScannedCells, grid.NativeArray.Length() / 4))
                return false;
            if (region->CellCount() > 0 && VoxelRegionQuery::HasOccupiedVoxel(grid, region->Min, region->Size))
                return false;
        }
    }
    return true;
}

bool DamageBatch::HasTopologyCapableRequest() const
{
    return std::ranges::any_of(*requests, [](const PendingDamageRequest& request) {
        const DamageShape& shape = request.Request.Shape;
        // Only a limited shape with a depth of 0 or less is taken to remove nothing.
        return request.IsRunnable() && (!shape.HasLimitedPenetration || shape.PenetrationDepth > 0);
    });
}

/// After a shot into the air, those of the same frame that hit something still go together.
void DamageBatch::JoinQueued()
{
    // The smaller of the two is subtracted because the sizes are unsigned: with a capacity of 8
    // and 10 requests here, none are taken, where 8 - 10 would wrap to a huge number. More than
    // Capacity can be here, since the queue counts it for each target.
    const std::size_t first = requests->size();
    std::ranges::move(queue.TakeRequests(DamageQueue::Capacity - std::min<std::size_t>(first, DamageQueue::Capacity)),
                      std::back_inserter(*requests));
    Open(first);
}

// ---- One request

void DamageBatch::Process(std::size_t index)
{
    PendingDamageRequest& request = (*requests)[index];
    // Asked again, because the target may have gone or the token been cancelled while support was
    // captured.
    if (!CanRun(request)) return;
    try
    {
        Damage(index);
    }
    catch (...)
    {
        // An error ends this request alone. The next ones still run, and mutations it had already
        // counted are still published.
        request.Report.Status = VoxelDamageStatus::Failed;
        Log::Exception(std::current_exception(), request.Target.Get());
    }
}

void DamageBatch::Damage(std::size_t index)
{
    PendingDamageRequest& request = (*requests)[index];
    for (const OwnerMutation& mutation : group->Damage(*request.Target, request.Request))
    {
        // Set for each mutation, even one that removed no cell.
        sourceChanged = true;
        if (mutation.Removed.Count == 0) continue;
        request.Report.DirectRemovedVoxels += mutation.Removed.Count;
        effects->QueueDirect(index, mutation);
        // Without an effect nobody asks for the cells again.
        if (!request.Request.Effect) mutation.Removed.List.Resize(mutation.Removed.Start);
    }
    // The status stays NoVoxelsRemoved if only colours changed.
    if (request.Report.DirectRemovedVoxels == 0) return;
    request.Report.Status = VoxelDamageStatus::Completed;
    topologyChanged = true;
    collapseRequest = index;
}

// ---- All of them

Task<> DamageBatch::Collapse()
{
    const Outcome<std::span<const FallenPiece>> fallen = co_await Settle(group->Collapse());
    // Cancellation goes on up to Run and skips publication. A failure is only reported: the holes
    // are already in the grids, so RunSteps goes on to publish them.
    if (fallen.IsCancelled()) throw Cancelled();
    if (fallen.IsFailed()) co_return Fail(fallen.Failure());
    for (const FallenPiece& piece : fallen.Value())
    {
        collapsedCount += piece.CellCount();
        effects->QueueFallen(collapseRequest, piece);
    }
}

Task<> DamageBatch::Publish()
{
    const auto transaction =
        std::make_shared<DestructionPublicationTransaction>(group, effects, queue.ObserverCallbacks());
    // The transaction shares the group and the effects, and false from it fails all requests that
    // aren't cancelled.
    if (!co_await transaction->Execute()) SetStatus(VoxelDamageStatus::Failed);
}

} // namespace Cindrel
