#include "voxels/VoxelMeshGenerationJob.h"

#include "voxels/VoxelMeshWriter.h"
#include "voxels/VoxelPlaneMesher.h"

namespace Cindrel
{

void VoxelMeshGenerationJob::Execute() const
{
    const int sizes[3] = {Voxels.SizeX, Voxels.SizeY, Voxels.SizeZ};
    VoxelQuad::CheckAxisSizes(sizes[0], sizes[1], sizes[2]);
    const std::uint32_t* cells = Voxels.NativeArray.Data();
    VoxelBitRows rows;
    rows.Resize(sizes[0], sizes[1], sizes[2]);
    rows.Fill(cells, 0, sizes[2], ColliderLayout);

    VoxelPlaneMesher mesher(cells, sizes[0], sizes[1], sizes[2], ColliderLayout);
    std::vector<VoxelQuad> quads;
    quads.reserve(4096);
    for (int axis = 0; axis < 3; axis++)
        for (int plane = 0; plane <= sizes[axis]; plane++)
            mesher.Mesh(axis, plane, rows.Layer(axis, plane - 1), rows.Layer(axis, plane),
                        [&](const VoxelQuad& quad) { quads.push_back(quad); });

    if (ColliderLayout)
        VoxelMeshWriter::WriteCollider(*MeshData, quads);
    else
        VoxelMeshWriter::Write(*MeshData, quads);
}

} // namespace Cindrel
