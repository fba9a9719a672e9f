/*
 * Fills a small mesh by hand and checks what is possible before and after sealing. The order is
 * Allocate, write vertices and indices, SetBounds, Seal; from then on the data can only be read,
 * and only as the index type it was allocated with.
 */
#include "engine/core/Errors.h"
#include "engine/jobs/MeshData.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

TEST(MeshData, IsWrittenOnceAndCheckedWhenSealed)
{
    // The inner scope destroys both meshes before the blocks are counted again.
    const std::int64_t blocks = NativeMemory::LiveBlocks();
    {
        MeshData data;
        data.Allocate(VoxelMeshVertex::Layout, 4, 6, IndexFormat::UInt16);
        int corner = 0;
        // Places the corners at x = 0, 1, 2 and 3, which the bounds below enclose.
        for (VoxelMeshVertex& vertex : data.Vertices<VoxelMeshVertex>())
            vertex = {{corner++ * 1.f, 0, 0}, PackNormal(Axis::Up), {255, 0, 0, 255}};
        const std::uint16_t quad[] = {0, 1, 2, 0, 2, 3};
        std::ranges::copy(quad, data.Indices<std::uint16_t>().begin());
        data.SetBounds({{0, 0, 0}, {3, 0, 0}});
        data.Seal();
        EXPECT_EQ(data.VertexCount(), 4);
        EXPECT_EQ(data.Index(4), 2);
        EXPECT_EQ(data.PositionOf(3), Vec3(3, 0, 0));
        EXPECT_EQ(std::as_const(data).Vertices<VoxelMeshVertex>()[1].Normal[1], 127);
        // Without as_const this picks the overload for writing, which a sealed mesh refuses.
        EXPECT_THROW(data.Vertices<VoxelMeshVertex>(), InvalidOperationError);
        EXPECT_THROW(std::as_const(data).Indices<std::uint32_t>(), InvalidOperationError);
        // 16-bit indices reach 0 to 65535, that is 65536 vertices, so this is the first count that
        // is too large.
        EXPECT_THROW(MeshData().Allocate(PositionVertex::Layout, 65537, 0, IndexFormat::UInt16),
                     ArgumentOutOfRangeError);
        EXPECT_THROW(MeshData().Allocate(PositionVertex::Layout, 4, -1, IndexFormat::UInt16), ArgumentOutOfRangeError);

        MeshData wrong;
        wrong.Allocate(PositionVertex::Layout, 1, 1, IndexFormat::UInt32);
        wrong.Vertices<PositionVertex>()[0] = {};
        // With a single vertex only index 0 exists. The write itself is not checked; Seal finds
        // it.
        wrong.Indices<std::uint32_t>()[0] = 1;
        EXPECT_THROW(wrong.Seal(), InvalidDataError);
    }
    EXPECT_EQ(NativeMemory::LiveBlocks(), blocks);
}

} // namespace
