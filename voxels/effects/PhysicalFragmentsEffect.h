#pragma once

#include "voxels/effects/PooledVoxelFragment.h"

#include <string>

namespace Cindrel
{

/// Base of the effects that throw off pieces which physics moves, and which go after a while.
class PhysicalFragmentsEffectDefinitionBase : public VoxelDestructionEffectDefinition
{
public:
    using VoxelDestructionEffectDefinition::VoxelDestructionEffectDefinition;

    Engine::Template<PooledVoxelFragment> Prefab;
    Engine::Vec2 LifetimeRange{2, 5}; // seconds of the battle, in any order
    std::shared_ptr<PhysicalFragmentMotionProfileDefinition> MotionProfile;

    /// What CreateProcessor would throw, or an empty text.
    std::string FindFault() const;

private:
    BOOST_DESCRIBE_CLASS(PhysicalFragmentsEffectDefinitionBase, (VoxelDestructionEffectDefinition),
                         (Prefab, LifetimeRange, MotionProfile), (), ())
};

/// What goes breaks into small lumps.
class RandomConnectedPhysicalFragmentsEffectDefinition : public PhysicalFragmentsEffectDefinitionBase
{
public:
    using PhysicalFragmentsEffectDefinitionBase::PhysicalFragmentsEffectDefinitionBase;

    // Cells in a lump:
    int MinTargetVoxelsPerFragment = 1;
    int MaxTargetVoxelsPerFragment = 8;

    std::unique_ptr<IVoxelDestructionEffectProcessor> CreateProcessor() override;

    static void Mark(Engine::Marks<RandomConnectedPhysicalFragmentsEffectDefinition>& marks);

private:
    BOOST_DESCRIBE_CLASS(RandomConnectedPhysicalFragmentsEffectDefinition, (PhysicalFragmentsEffectDefinitionBase),
                         (MinTargetVoxelsPerFragment, MaxTargetVoxelsPerFragment), (), ())
};

/// What goes together is one piece.
class WholeBatchPhysicalFragmentsEffectDefinition : public PhysicalFragmentsEffectDefinitionBase
{
public:
    using PhysicalFragmentsEffectDefinitionBase::PhysicalFragmentsEffectDefinitionBase;

    bool SupportsWholeContainerStateTransfer() const override { return true; }

    std::unique_ptr<IVoxelDestructionEffectProcessor> CreateProcessor() override;

private:
    BOOST_DESCRIBE_CLASS(WholeBatchPhysicalFragmentsEffectDefinition, (PhysicalFragmentsEffectDefinitionBase), (), (),
                         ())
};

} // namespace Cindrel
