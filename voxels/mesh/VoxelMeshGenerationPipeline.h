#pragma once

#include "engine/jobs/Jobs.h"
#include "engine/render/Mesh.h"
#include "voxels/mesh/VoxelMeshBuild.h"

#include <vector>

namespace Cindrel
{

/// Into how many parts the meshing of a grid is cut.
enum class VoxelMeshGenerationPolicy
{
    Adaptive,   // small grids are one, others get two for each worker
    Sequential, // one
    ThreeAxis,
    HalfWorkers,
    OnePerWorker,
    TwoPerWorker,
    OneShot // like Adaptive, with far fewer cells
};

/// Meshes whole grids.
class VoxelMeshGenerationPipeline
{
public:
    /// The mesh of a grid, here and now. Overwrites the given one, or makes a new one; unless it is uploaded, its data
    /// stays readable.
    static std::shared_ptr<Engine::Mesh> GenerateMesh(const VoxelGrid& voxels, std::shared_ptr<Engine::Mesh> mesh = {},
                                                      bool uploadMeshData = true);

    /// On this thread, for jobs.
    static void Run(const VoxelGrid& grid, std::vector<VoxelMeshBuild::Output> outputs);

    /// On as many workers as the policy says.
    static Engine::JobHandle Schedule(const VoxelGrid& grid, std::vector<VoxelMeshBuild::Output> outputs,
                                      VoxelMeshGenerationPolicy policy, const Engine::JobHandle& after = {});

    struct Plan
    {
        VoxelMeshGenerationPolicy Policy;
        int Ranges;
    };

    /// What a policy comes to on a grid of this size: never more ranges than planes, nor so many that small ones cost
    /// more than they bring.
    static Plan ResolvePolicy(int sizeX, int sizeY, int sizeZ, VoxelMeshGenerationPolicy requested);

    /// Cuts all planes into that many ranges of like work, none of which spans two axes. Fewer than three are one.
    static std::vector<VoxelMeshBuild::Range> BuildRanges(int sizeX, int sizeY, int sizeZ, int count);
};

} // namespace Cindrel
