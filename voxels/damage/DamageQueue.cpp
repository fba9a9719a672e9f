/*
 * Collects damage requests and works them off in batches, one at a time. Add refuses a request or
 * stores it, and starts Process unless that is already running. Process waits for its turn in the
 * line, hands all stored requests to a DamageBatch, runs it, drains the observers' callbacks and
 * lets the batch give its reports. Close and Dismiss answer requests that no batch has taken yet.
 * Code that waits for a report may call back into the queue, so the state is brought in order
 * before any answer is given.
 */
#include "voxels/damage/DamageQueue.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/grid/JobLatency.h"

#include <algorithm>

namespace Cindrel
{

using namespace Engine;

DamageQueue::DamageQueue(GroupMaker makeGroup) : makeGroup(std::move(makeGroup)) {}

// ---- Requests

Task<VoxelDamageReport> DamageQueue::Add(DestructibleVoxels& target, VoxelDamageRequest request, Token token)
{
    const std::int64_t id = ++nextRequestId; // refused ones count as well
    if (const auto refusal = FindRefusal(target, token)) return VoxelDamageReport{.Status = *refusal, .RequestId = id};
    requests.push_back({target, std::move(request), std::move(token), {.RequestId = id}});
    // Taken before Process starts, because that may move the requests out of the list.
    const Task<VoxelDamageReport> report = requests.back().CompletionSource.GetTask();
    if (!isProcessing) Forget(Process(), this);
    return report;
}

std::optional<VoxelDamageStatus> DamageQueue::FindRefusal(const DestructibleVoxels& target, const Token& token) const
{
    // The order decides which reason is reported: a cancelled request to a closed queue is
    // Cancelled, not NotReady. Capacity holds for each target, so the whole list may be longer.
    if (target.IsGone()) return VoxelDamageStatus::Destroyed;
    if (token.IsCancelled()) return VoxelDamageStatus::Cancelled;
    if (isClosed || !target.IsReadyForDamageMutation()) return VoxelDamageStatus::NotReady;
    const auto isForTarget = [&](const PendingDamageRequest& request) { return request.Target.Get() == &target; };
    if (std::ranges::count_if(requests, isForTarget) >= Capacity) return VoxelDamageStatus::QueueFull;
    return {};
}

Task<> DamageQueue::Process()
{
    isProcessing = true;
    // Requests that come in while a batch runs go into the list and make the next round.
    while (!requests.empty())
    {
        const DamageTurn turn = co_await TakeTurn(DamageTurnKind::Alone);
        // Close or Dismiss may have emptied the list during the wait for the turn.
        if (requests.empty()) break;
        batch = std::make_shared<DamageBatch>(*this, std::exchange(requests, {}), ++nextBatchId);
        co_await batch->Run();
        observerCallbacks->Drain();
        // The member is cleared before End runs, so a Dismiss called by someone who gets a report
        // finds no batch at work. The returned pointer keeps the batch alive until End is through.
        std::exchange(batch, nullptr)->End();
    }
    isProcessing = false;
}

PendingDamageRequests DamageQueue::TakeRequests(std::size_t most)
{
    // The oldest go first, and asking for more than there are takes them all.
    const auto end = requests.begin() + static_cast<std::ptrdiff_t>(std::min(most, requests.size()));
    PendingDamageRequests taken(std::make_move_iterator(requests.begin()), std::make_move_iterator(end));
    requests.erase(requests.begin(), end);
    return taken;
}

void DamageQueue::Close()
{
    // Closed before the answers go out: whoever gets one and adds a new request is refused.
    isClosed = true;
    Answer(std::exchange(requests, {}), VoxelDamageStatus::Cancelled);
}

void DamageQueue::Dismiss(const DestructibleVoxels& target, VoxelDamageStatus status)
{
    // The copy keeps the batch alive while its effects are cancelled, even if Process lets go of
    // it meanwhile.
    if (const std::shared_ptr<DamageBatch> atWork = batch)
        atWork->CancelEffects(target, status == VoxelDamageStatus::Cancelled);
    // What goes through a whole structure concerns those that are left.
    const bool leavesOthers = status == VoxelDamageStatus::Destroyed && target.AttachmentGraph();
    const auto stays = [&](const PendingDamageRequest& request) {
        return request.Target.InstanceId() != target.InstanceId() ||
               (leavesOthers && request.Request.Shape.HasLimitedPenetration);
    };
    // Stable, so both those that stay and those that are answered keep the order in which they
    // came.
    const auto dismissed = std::ranges::stable_partition(requests, stays);
    PendingDamageRequests answered(std::make_move_iterator(dismissed.begin()),
                                   std::make_move_iterator(dismissed.end()));
    // Erased before Answer, so that code woken by an answer doesn't find the moved-out requests in
    // the list.
    requests.erase(dismissed.begin(), dismissed.end());
    Answer(std::move(answered), status);
}

void DamageQueue::Answer(PendingDamageRequests dismissed, VoxelDamageStatus status)
{
    for (PendingDamageRequest& request : dismissed)
    {
        request.Report.Status = status;
        request.CompletionSource.TrySetResult(request.Report);
    }
}

// ---- Turns

Task<DamageTurn> DamageQueue::TakeTurn(DamageTurnKind kind)
{
    const DamageTurn turn = std::make_shared<DamageTicket>(line, kind);
    // The lambda refers to the ticket, which `turn` keeps alive for as long as this waits. The
    // caller then holds the turn while it works, as Process does for one round.
    co_await JobLatency::WaitWhileAsync([&ticket = *turn] { return !ticket.IsUp(); });
    co_return turn;
}

// ---- Effects

IVoxelDestructionEffectProcessor&
DamageQueue::EffectProcessor(const std::shared_ptr<VoxelDestructionEffectDefinition>& effect)
{
    // Made on first use and kept for later calls. If none is created the entry stays empty, so the
    // next call tries again.
    auto& processor = effectProcessors[effect];
    if (!processor) processor = effect->CreateProcessor();
    if (!processor) throw InvalidOperationError(effect->Name() + " returned a null destruction effect processor.");
    return *processor;
}

} // namespace Cindrel
