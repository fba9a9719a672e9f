#pragma once

#include "engine/core/Living.h"
#include "voxels/attachments/Structure.h"
#include "voxels/damage/DamageKernels.h"
#include "voxels/damage/IDamageGroup.h"
#include "voxels/grid/VoxelAnchors.h"

#include <memory>
#include <vector>

namespace Cindrel
{

class StructureSupport;

/// What one batch of damage does to a structure. Whoever hears of it may switch off, destroy or recover any member in
/// the middle: each is looked at again before it is changed.
class StructureDamage final : public Engine::Living, public IDamageGroup
{
public:
    /// Members that fall whole are shown by `wholeEffect`, if it is set, in place of their own effect.
    StructureDamage(std::shared_ptr<Structure> structure, std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks,
                    std::shared_ptr<VoxelDestructionEffectDefinition> wholeEffect);

    bool CollapsesHangingParts() const override;
    bool HasSupportDestructionRestrictions() const override;
    DestructibleVoxels* FindOtherTarget(const VoxelDamageRequest& request) override;
    std::vector<VoxelsContainer*> FindReached(DestructibleVoxels& target, const VoxelDamageRequest& request) override;
    void MakeWritable() override;
    Engine::Task<> CaptureSupport() override;
    std::span<const OwnerMutation> Damage(DestructibleVoxels& target, const VoxelDamageRequest& request) override;
    void ForgetCapture() override;
    Engine::Task<std::span<const FallenPiece>> Collapse() override;
    std::span<const ChangedObject> Changed() const override;
    void ValidateDetach(const ChangedObject& changed) override;
    void CommitDetach(const ChangedObject& changed) override;
    void ForgetRemovedVoxels() override;

    /// It finishes what it has begun.
    Engine::Token Lifetime() const override { return {}; }

private:
    using Member = Structure::Member;

    struct Removal
    {
        int Member, Start;
        DamageMutationBounds Recolored;
    };

    std::vector<Removal> Dig(DestructibleVoxels& target, const VoxelDamageRequest& request) const;
    Removal DigBall(int member, const VoxelDamageRequest& request) const;
    ChangedObject& NoteChange(int member);

    Engine::Task<> LabelIslands();
    void LetFall(int member, const StructureSupport& support);
    void LetPiecesFall(int member, Engine::NativeArray<std::uint8_t> kept);
    void LetFallWhole(int member, Engine::NativeArray<std::uint8_t> kept);
    std::optional<Engine::Vec3> FindPivot(int member) const;

    const std::shared_ptr<Structure> structure;
    const std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks;
    const std::shared_ptr<VoxelDestructionEffectDefinition> wholeEffect;

    std::vector<int> captured;            // by this batch
    std::vector<OwnerMutation> mutations; // of the last request
    std::vector<FallenPiece> pieces;
    std::vector<int> changedMembers;    // ascending
    std::vector<ChangedObject> changed; // the same
};

} // namespace Cindrel
