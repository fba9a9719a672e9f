/*
 * Declares a damage group with just one member, which answers for the whole group: whichever
 * target is passed in, the work goes to the stored object. State for one batch lives in the
 * members, and the spans returned by the methods point into them.
 */
#pragma once

#include "voxels/DestructibleVoxels.h"
#include "voxels/damage/IDamageGroup.h"
#include "voxels/grid/VoxelAnchors.h"

namespace Cindrel
{

/// The damage group of an object that hangs on no other.
class LoneObject final : public Engine::Living, public IDamageGroup
{
public:
    LoneObject(DestructibleVoxels& object, std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks);

    bool CollapsesHangingParts() const override;
    bool HasSupportDestructionRestrictions() const override;

    DestructibleVoxels* FindOtherTarget(const VoxelDamageRequest&) override { return nullptr; }

    std::vector<VoxelsContainer*> FindReached(DestructibleVoxels& target, const VoxelDamageRequest& request) override;
    void MakeWritable() override;
    Engine::Task<> CaptureSupport() override;
    std::span<const OwnerMutation> Damage(DestructibleVoxels& target, const VoxelDamageRequest& request) override;
    void ForgetCapture() override;
    Engine::Task<std::span<const FallenPiece>> Collapse() override;
    std::span<const ChangedObject> Changed() const override;
    void ForgetRemovedVoxels() override;
    Engine::Token Lifetime() const override;

    // It never falls whole: its islands go one by one.
    void ValidateDetach(const ChangedObject& changed) override;
    void CommitDetach(const ChangedObject& changed) override;

private:
    const Engine::Ref<DestructibleVoxels> object;
    const std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks;
    // Taken from the object at construction, so asking for it doesn't touch the object again.
    const Engine::Token lifetime;
    const ChangedObject changed;
    // Damage overwrites this with each call, which ends the use of the span it gave before.
    OwnerMutation mutation;
    std::vector<FallenPiece> pieces;
    // CaptureSupport sets it and ForgetCapture reads it.
    bool hasCaptured = false; // for this batch
};

} // namespace Cindrel
