/*
 * Meshes the whole grid as a single range, on the thread that executes the job.
 */
#include "voxels/mesh/VoxelMeshGenerationJob.h"

#include "voxels/mesh/VoxelMeshGenerationPipeline.h"

namespace Cindrel
{

void VoxelMeshGenerationJob::Execute() const
{
    VoxelMeshGenerationPipeline::Run(Voxels, {{MeshData, ColliderLayout}});
}

} // namespace Cindrel
