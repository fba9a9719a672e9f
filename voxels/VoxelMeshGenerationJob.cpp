#include "voxels/VoxelMeshGenerationJob.h"

#include "voxels/VoxelMeshWriter.h"
#include "voxels/VoxelPlaneMesher.h"

namespace Cindrel
{

void VoxelMeshGenerationJob::Execute() const
{
    const int sizes[3] = {Voxels.SizeX, Voxels.SizeY, Voxels.SizeZ};
    VoxelQuad::CheckAxisSizes(sizes[0], sizes[1], sizes[2]);
    VoxelBitRows rows(Voxels);
    rows.Fill(0, sizes[2]);

    VoxelPlaneMesher mesher(Voxels, ColliderLayout);
    std::vector<VoxelQuad> quads;
    quads.reserve(4096);
    for (int axis = 0; axis < 3; axis++)
        for (int plane = 0; plane <= sizes[axis]; plane++)
            mesher.Mesh(axis, plane, rows.Layer(axis, plane - 1), rows.Layer(axis, plane), quads);
    VoxelMeshWriter::Write(*MeshData, quads, ColliderLayout);
}

} // namespace Cindrel
