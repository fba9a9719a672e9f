#pragma once

#include "engine/jobs/Jobs.h"
#include "engine/jobs/MeshData.h"
#include "voxels/grid/NativeArray3d.h"
#include "voxels/grid/VoxelBitRows.h"
#include "voxels/mesh/VoxelQuad.h"

#include <memory>
#include <optional>
#include <vector>

namespace Cindrel
{

/// The planes of a grid in one row: those of x from 0 to its size, then those of y, then those of z.
struct VoxelPlaneOrder
{
    explicit VoxelPlaneOrder(const VoxelGrid& grid) : Sizes{grid.SizeX, grid.SizeY, grid.SizeZ} {}

    int Count() const { return Sizes[0] + Sizes[1] + Sizes[2] + 3; }

    int First(int axis) const { return axis == 0 ? 0 : axis == 1 ? Sizes[0] + 1 : Sizes[0] + Sizes[1] + 2; }

    int AxisOf(int number) const { return number < First(1) ? 0 : number < First(2) ? 1 : 2; }

    int Sizes[3];
};

/// Quads, plane after plane.
struct VoxelPlaneQuads
{
    std::vector<VoxelQuad> Quads;
    std::vector<int> Ends; // where those of each plane end
};

/// Meshes a grid anew, or only some of its planes, in one job or in a chain of them that many workers share. The result
/// is the same, byte for byte.
class VoxelMeshBuild : public std::enable_shared_from_this<VoxelMeshBuild>
{
public:
    /// What is made of the grid.
    struct Output
    {
        std::shared_ptr<Engine::MeshData> Mesh;
        bool ColliderLayout = false;
        std::shared_ptr<VoxelPlaneQuads> Planes = std::make_shared<VoxelPlaneQuads>(); // all, brought up to date
    };

    /// Planes that follow each other in the list, for one worker.
    struct Range
    {
        int First, Count;
    };

    /// `planes` are numbers in ascending order. Those left out stay as they are in the outputs' quads.
    VoxelMeshBuild(VoxelGrid grid, std::vector<int> planes, std::vector<Range> ranges, std::vector<Output> outputs);

    Engine::JobHandle Schedule(const Engine::JobHandle& after);

    /// Everything on this thread.
    void Run();

private:
    template <auto Step>
    struct Job;

    std::int64_t CountCells() const; // in all planes to mesh

    void FillRows(int part);
    void MeshRange(int range);
    void Merge(int output);
    void Write(int part);
    void Seal();

    VoxelGrid grid;
    VoxelPlaneOrder order;
    std::vector<int> planes;
    std::vector<Range> ranges;
    std::vector<Output> outputs;
    std::vector<std::vector<VoxelPlaneQuads>> found; // by output and range: the planes of the range alone
    std::optional<VoxelBitRows> rows;                // when all planes are meshed
};

} // namespace Cindrel
