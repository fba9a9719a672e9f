#pragma once

#include "voxels/DestructibleVoxels.h"

namespace Cindrel
{

/// The damage group of an object that hangs on no other.
class LoneObject final : public Engine::Living, public IDamageGroup
{
public:
    explicit LoneObject(DestructibleVoxels& object);

    void MakeWritable() override;
    Engine::Task<> CaptureSupport() override;
    std::span<const OwnerMutation> Damage(const VoxelDamageRequest& request) override;
    void ForgetCapture() override;
    Engine::Task<std::span<const FallenPiece>> Collapse() override;
    std::span<const ChangedObject> Changed() const override;
    void NotifyRecovered(DestructibleVoxels& owner) override;
    Engine::Token Lifetime() const override;

    // It never falls whole: its islands go one by one.
    void ValidateDetach(const ChangedObject& changed) override;
    void CommitDetach(const ChangedObject& changed) override;

private:
    const Engine::Ref<DestructibleVoxels> object;
    const Engine::Token lifetime;
    const ChangedObject changed;
    OwnerMutation mutation;
    std::vector<FallenPiece> pieces;
    bool hasCaptured = false; // for this batch
};

} // namespace Cindrel
