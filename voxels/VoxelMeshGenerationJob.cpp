/*
 * Meshes one grid by handing its cells and outputs to the shared pipeline.
 */
#include "voxels/VoxelMeshGenerationJob.h"

#include "voxels/VoxelMeshGenerationPipeline.h"

namespace Cindrel
{

void VoxelMeshGenerationJob::Execute() const
{
    VoxelMeshGenerationPipeline::Run(Voxels, {{MeshData, ColliderLayout}});
}

} // namespace Cindrel
