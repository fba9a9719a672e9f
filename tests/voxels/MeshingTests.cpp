#include "tests/voxels/PlainMesher.h"
#include "tests/voxels/TestGrids.h"
#include "voxels/VoxelMeshGenerationJob.h"
#include "voxels/VoxelMeshWriter.h"

#include <gtest/gtest.h>

using namespace Cindrel;

namespace
{

bool SameBytes(const Engine::MeshData& a, const Engine::MeshData& b)
{
    return std::ranges::equal(a.VertexBytes(), b.VertexBytes()) && std::ranges::equal(a.IndexBytes(), b.IndexBytes()) &&
           a.Bounds() == b.Bounds();
}

TEST(Meshing, GivesTheQuadsOfThePlainWay)
{
    std::mt19937 random(5);
    std::vector<VoxelGrid> grids = {TestGrids::Terrain(64, 40, 64), TestGrids::House(48), VoxelGrid(5, 5, 5)};
    const int sizes[][3] = {{1, 1, 1},  {3, 4, 5},   {64, 7, 9},  {65, 3, 4},
                            {7, 66, 5}, {257, 5, 3}, {5, 130, 3}, {2, 3, 129}};
    for (const auto& size : sizes)
        for (const float filled : {0.5f, 0.97f, 1.f})
            for (const int tones : {1, 2})
                grids.push_back(TestGrids::Noise(size[0], size[1], size[2], filled, tones, random));
    for (const VoxelGrid& grid : grids)
        for (const bool collider : {false, true})
        {
            SCOPED_TRACE(std::to_string(grid.SizeX) + " x " + std::to_string(grid.SizeY) + " x " +
                         std::to_string(grid.SizeZ));
            Engine::MeshData expected;
            VoxelMeshWriter::Write(expected, MeshPlainly(grid, collider), collider);
            const auto mesh = std::make_shared<Engine::MeshData>();
            VoxelMeshGenerationJob{grid, mesh, collider}.Execute();
            ASSERT_EQ(mesh->VertexCount(), expected.VertexCount());
            ASSERT_TRUE(SameBytes(*mesh, expected));
        }
}

} // namespace
