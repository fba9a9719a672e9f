#pragma once

#include "engine/async/CompletionSource.h"
#include "voxels/damage/IDamageGroup.h"
#include "voxels/damage/VoxelDamageRequest.h"

#include <memory>
#include <vector>

namespace Cindrel
{

class DamageQueue;
class DestructionEffects;

/// A request on its way to its report.
struct PendingDamageRequest
{
    Engine::Ref<DestructibleVoxels> Target;
    VoxelDamageRequest Request;
    Engine::Token CancellationToken;
    VoxelDamageReport Report; // NoVoxelsRemoved until something else is known
    Engine::CompletionSource<VoxelDamageReport> CompletionSource = {};

    bool IsRunnable() const { return Report.Status == VoxelDamageStatus::NoVoxelsRemoved; }
};

using PendingDamageRequests = std::vector<PendingDamageRequest>;

/// One round of damage to an object or a structure: all requests that waited make their holes, what hangs loose falls,
/// and everything is shown together. While it waits for workers, its objects may be switched off, change or go.
class DamageBatch : public Engine::Living
{
public:
    /// The queue waits for its end.
    DamageBatch(DamageQueue& queue, PendingDamageRequests requests, std::int64_t id);

    /// Does everything but give the reports. Never fails.
    Engine::Task<> Run();

    /// Gives the reports, and lets go of all that was removed. Those who wait may do anything meanwhile.
    void End();

    /// Drops the effects of an object that can't be seen yet.
    void CancelEffects(const DestructibleVoxels& owner, bool marksFailed);

private:
    void Open(std::size_t first);
    bool CanRun(PendingDamageRequest& request);
    bool HasRunnable() const;
    void SetStatus(VoxelDamageStatus status);   // of all that aren't cancelled
    void Fail(const std::exception_ptr& error); // all of them
    void JoinQueued();

    Engine::Task<> RunSteps();
    bool CannotChangeSharedVoxels() const;
    bool HasTopologyCapableRequest() const;
    void Process(std::size_t index);
    void Damage(std::size_t index);
    Engine::Task<> Collapse();
    Engine::Task<> Publish();

    DamageQueue& queue;
    std::shared_ptr<PendingDamageRequests> requests; // the effects write into their reports
    const std::int64_t id;
    std::shared_ptr<IDamageGroup> group;
    std::shared_ptr<DestructionEffects> effects;

    bool sourceChanged = false, topologyChanged = false;
    std::size_t collapseRequest = 0; // the last one that removed cells: what falls is laid at its door
    int collapsedCount = 0;
};

} // namespace Cindrel
