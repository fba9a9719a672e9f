#pragma once

#include "engine/scene/Template.h"
#include "voxels/effects/PersistentVoxelFragment.h"

namespace Cindrel
{

/// What goes together becomes one object that stays and can be shot at again.
class PersistentDestructibleWholeBatchEffectDefinition : public VoxelDestructionEffectDefinition
{
public:
    using VoxelDestructionEffectDefinition::VoxelDestructionEffectDefinition;

    Engine::Template<PersistentVoxelFragment> Prefab;
    std::shared_ptr<PhysicalFragmentMotionProfileDefinition> MotionProfile;

    /// Takes what has fewer cells than that, so that crumbs don't pile up. Without one everything stays.
    std::shared_ptr<VoxelDestructionEffectDefinition> SmallPieces;
    int MinimumVoxels = 0;

    /// What CreateProcessor would throw, or an empty text.
    std::string FindFault() const;

    bool SupportsWholeContainerStateTransfer() const override { return true; }

    std::unique_ptr<IVoxelDestructionEffectProcessor> CreateProcessor() override;

private:
    BOOST_DESCRIBE_CLASS(PersistentDestructibleWholeBatchEffectDefinition, (VoxelDestructionEffectDefinition),
                         (Prefab, MotionProfile, SmallPieces, MinimumVoxels), (), ())
};

} // namespace Cindrel
