#pragma once

#include "engine/jobs/MeshData.h"
#include "voxels/grid/NativeArray3d.h"

#include <memory>

namespace Cindrel
{

/// Meshes a whole grid in one job:
///
///     auto data = std::make_shared<MeshData>();
///     JobHandle meshed = Jobs::Schedule(VoxelMeshGenerationJob{grid, data});
///
/// The collider layout has positions alone and merges faces whatever their colours.
struct VoxelMeshGenerationJob
{
    VoxelGrid Voxels;
    std::shared_ptr<Engine::MeshData> MeshData;
    bool ColliderLayout = false;

    void Execute() const;
};

} // namespace Cindrel
