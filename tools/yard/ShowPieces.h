#pragma once

#include "voxels/damage/VoxelDestructionEffect.h"

/// Sets each piece that goes beside its object, where it stays, in a tint of its own: so one sees which cells went
/// together. It also shows how an effect is made.
class ShowPieces : public Cindrel::VoxelDestructionEffectDefinition
{
public:
    ShowPieces() : VoxelDestructionEffectDefinition("Show pieces") {}

    bool SupportsWholeContainerStateTransfer() const override { return true; }

    std::unique_ptr<Cindrel::IVoxelDestructionEffectProcessor> CreateProcessor() override;
};
