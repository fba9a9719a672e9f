#pragma once

#include "engine/async/Task.h"
#include "voxels/damage/DamageBatch.h"
#include "voxels/damage/DamageTurn.h"
#include "voxels/grid/VoxelAnchors.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

namespace Cindrel
{

/// Requests for all that is damaged together: one voxel object, or a structure of several. Those that come while others
/// are at work wait, and then go in one batch. Whoever changes the cells in another way takes a turn:
///
///     const DamageTurn turn = co_await queue.TakeTurn(DamageTurnKind::Shared);      // ends with the handle
class DamageQueue : public Engine::Living
{
public:
    /// Requests that can wait, for each object.
    static constexpr int Capacity = 64;

    /// Says what a batch may change.
    using GroupMaker = std::function<std::shared_ptr<IDamageGroup>(DamageQueue& queue)>;

    explicit DamageQueue(GroupMaker makeGroup);

    /// What DestructibleVoxels::DamageAsync promises.
    Engine::Task<VoxelDamageReport> Add(DestructibleVoxels& target, VoxelDamageRequest request, Engine::Token token);

    /// Answers the requests for one object that wait, and drops its effects that are on their way.
    void Dismiss(const DestructibleVoxels& target, VoxelDamageStatus status);

    /// Answers all who wait, and takes no new requests. What is at work is finished.
    void Close();

    Engine::Task<DamageTurn> TakeTurn(DamageTurnKind kind);

    /// Nobody has a turn, or waits for one.
    bool IsResting() const { return line->empty(); }

    // ---- For batches

    std::shared_ptr<IDamageGroup> MakeGroup() { return makeGroup(*this); }

    /// The oldest requests that wait, up to this number.
    PendingDamageRequests TakeRequests(std::size_t most);

    /// Anchors that were lost tell it at the end of the batch.
    const std::shared_ptr<VoxelObserverCallbackQueue>& ObserverCallbacks() const { return observerCallbacks; }

    /// One for each definition. Throws when there is none.
    IVoxelDestructionEffectProcessor& EffectProcessor(const std::shared_ptr<VoxelDestructionEffectDefinition>& effect);

    std::int64_t LastGatedMissFrame = -1; // of a batch that couldn't change anything

private:
    std::optional<VoxelDamageStatus> FindRefusal(const DestructibleVoxels& target, const Engine::Token& token) const;
    Engine::Task<> Process();
    static void Answer(PendingDamageRequests dismissed, VoxelDamageStatus status);

    const GroupMaker makeGroup;
    PendingDamageRequests requests;
    std::shared_ptr<DamageBatch> batch; // at work
    std::int64_t nextRequestId = 0, nextBatchId = 0;
    bool isProcessing = false, isClosed = false;

    const DamageTicket::Line line = std::make_shared<std::vector<const DamageTicket*>>();
    std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks = std::make_shared<VoxelObserverCallbackQueue>();
    std::map<std::shared_ptr<VoxelDestructionEffectDefinition>, std::unique_ptr<IVoxelDestructionEffectProcessor>>
        effectProcessors;
};

} // namespace Cindrel
