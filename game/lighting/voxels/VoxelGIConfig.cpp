/*
 * Declares the limits for the settings of the voxel light.
 */
#include "game/lighting/voxels/VoxelGIConfig.h"

namespace KV
{

void VoxelGIConfig::Mark(Marks<VoxelGIConfig>& marks)
{
    // The grid divides by the cell size, so it has to stay above zero.
    marks[&VoxelGIConfig::CellSize].AtLeast(0.05);
    marks[&VoxelGIConfig::RaysPerCell].Range(1, 256);
    marks[&VoxelGIConfig::MaxRayDistance].AtLeast(0.1);
    marks[&VoxelGIConfig::InitialBounces].Range(1, 32);
    marks[&VoxelGIConfig::FilterIterations].Range(0, 8);
    marks[&VoxelGIConfig::OcclusionRadius].AtLeast(0);
    marks[&VoxelGIConfig::LoadingBudget].AtLeast(0.1);
    marks[&VoxelGIConfig::BackgroundBudget].AtLeast(0.1);
}

} // namespace KV
