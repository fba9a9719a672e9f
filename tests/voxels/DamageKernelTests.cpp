/*
 * Checks the damage kernels against slow, plain versions of their rules and against cases counted
 * by hand. The random tests make a grid, copy it, run the kernel on one and the rules on the
 * other, and then compare the removed voxels, in order, and the cells of both grids. Seeds are
 * fixed, so a failing round can be repeated. A const VoxelGrid still lets its cells be written, so
 * only a copy keeps the two results apart.
 */
#include "tests/voxels/PlainSurfaceDamage.h"
#include "tests/voxels/TestGrids.h"
#include "voxels/damage/DamageKernels.h"
#include "voxels/grid/VoxelBitMask.h"
#include "voxels/grid/VoxelQueries.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

// Multiplies each colour channel by a factor that goes from 1 at weight 0 to target / 255 at
// weight 1. With target 20, weight 0.5 and an old value of 200 the factor is about 0.54, which
// gives 108.
std::uint32_t SlowTint(std::uint32_t voxel, Color32 fill, float weight)
{
    const auto channel = [&](int shift, std::uint8_t target) {
        const float old = static_cast<float>(voxel >> shift & 255);
        return static_cast<std::uint32_t>(std::nearbyint(((target * 0.003921569f - 1) * weight + 1) * old));
    };
    const std::uint32_t color = channel(24, fill.r) << 24 | channel(16, fill.g) << 16 | channel(8, fill.b) << 8;
    // Zero means an empty cell, so a colour that turns fully black gets bit 64 and the cell stays
    // occupied.
    return color | (voxel & 255) | (color ? 0 : 64);
}

/// The rules cell by cell, over the whole grid.
std::vector<RemovedVoxel> SlowSphere(const VoxelGrid& grid, IVec3 point, int radius, float fillDistance, Color32 fill,
                                     std::span<const std::uint64_t> mask)
{
    std::vector<RemovedVoxel> removed;
    // Visits occupied cells with x running fastest, then y, then z. That fixes the order of the
    // removed list, which the test compares too. A cell is looked at when its turn comes, so the
    // second pass skips what the first took out.
    const auto forAll = [&](auto visit) {
        for (int z = 0; z < grid.SizeZ; z++)
            for (int y = 0; y < grid.SizeY; y++)
                for (int x = 0; x < grid.SizeX; x++)
                {
                    const std::int64_t dx = x - point.x, dy = y - point.y, dz = z - point.z;
                    if (grid(x, y, z)) visit(x, y, z, dx * dx + dy * dy + dz * dz);
                }
    };
    forAll([&](int x, int y, int z, std::int64_t distance2) {
        if (distance2 > std::int64_t(radius) * radius) return;
        if (!mask.empty() && IsBitSet(mask, grid.CoordToIndex(x, y, z))) return;
        removed.push_back({x, y, z, grid(x, y, z)});
        grid(x, y, z) = 0;
    });
    // Without a removed cell nothing is scorched; the negated test also turns away NaN.
    if (removed.empty() || !(fillDistance > 0)) return removed;
    const float inner = static_cast<float>(radius), outer = inner + fillDistance;
    forAll([&](int x, int y, int z, std::int64_t distance2) {
        const float d = static_cast<float>(distance2);
        if (d <= inner * inner || d >= outer * outer) return;
        // Falls from 1 at the inner radius to 0 at the outer, linear in the squared distance.
        // Radius 3 and fill distance 2 give 9 and 25, so a cell at 13 gets 12 / 16 = 0.75. The
        // mask isn't asked here.
        const float weight = std::clamp((outer * outer - d) * (1 / (outer * outer - inner * inner)), 0.f, 1.f);
        grid(x, y, z) = SlowTint(grid(x, y, z), fill, weight);
    });
    return removed;
}

std::vector<std::uint64_t> RandomMask(const VoxelGrid& grid, std::mt19937& random)
{
    std::vector<std::uint64_t> mask(static_cast<std::size_t>(GetBitWordCount(grid.NativeArray.Length())));
    // The left operand has its low 32 bits empty, so only the upper half of a word gets set bits,
    // each with a chance of one in four.
    for (std::uint64_t& word : mask)
        word = std::uint64_t(random()) << 32 & (std::uint64_t(random()) << 32 | random());
    return mask;
}

TEST(DamageKernels, SpheresRemoveAndScorchWhatTheRulesSay)
{
    std::mt19937 random(21);
    for (int round = 0; round < 300; round++)
    {
        const int sizes[3] = {1 + int(random() % 70), 1 + int(random() % 20), 1 + int(random() % 20)};
        const VoxelGrid grid = TestGrids::Noise(sizes[0], sizes[1], sizes[2], round % 3 ? 0.6f : 1.f, 3, random);
        const VoxelGrid expected = grid.Copy();
        const IVec3 point(int(random() % 80) - 5, int(random() % 30) - 5, int(random() % 30) - 5);
        const int radius = round % 20 ? int(random() % 12) : 65; // workers share the large ones
        const float fillDistance = round % 2 ? 0 : 0.1f * float(random() % 90);
        const Color32 fill{std::uint8_t(random()), std::uint8_t(random() % 3 ? random() : 0), 20, 255};
        const std::vector<std::uint64_t> mask = round % 5 ? std::vector<std::uint64_t>() : RandomMask(grid, random);

        const NativeList<RemovedVoxel> result(0);
        DamageAndFillVoxelsJob{radius, fillDistance, point, fill, grid, result, mask}.Execute();
        // SlowSphere also changes the expected grid, so it has to run before the cells are
        // compared.
        EXPECT_TRUE(std::ranges::equal(result.Span(), SlowSphere(expected, point, radius, fillDistance, fill, mask)));
        ASSERT_TRUE(std::ranges::equal(grid.NativeArray, expected.NativeArray)) << round;
    }
}

TEST(DamageKernels, SurfaceDamageGoesAsDeepAsItMay)
{
    struct Case
    {
        const char* What;
        float Depth, FillDistance;
        int Removed;      // at least
        int DeepestLayer; // of what is gone, counted from the top
        bool IsPainted;
    };

    // The centres of the top layers lie 0.5, 1.5 and 2.5 below the surface. Depth 0.3 reaches none
    // of them, depth 1 the first and depth 3 all three. A deepest layer of -1 stands for no
    // removal.
    const Case cases[] = {
        {"scratches nothing", 0.3f, 0, 0, -1, false},      {"paints what it can't break", 0.3f, 3, 0, -1, true},
        {"takes the outermost layer", 1, 0, 20, 0, false}, {"takes three layers", 3, 0, 60, 2, false},
        {"scorches the hole", 3, 4, 60, 2, true},
    };
    for (const Case& one : cases)
    {
        SCOPED_TRACE(one.What);
        VoxelGrid grid(24, 16, 24);
        std::ranges::fill(grid.NativeArray.Span(), TestGrids::Tone(2));
        const NativeList<RemovedVoxel> result(0);
        SurfaceDepthDamageVoxelsJob::Scratch scratch;
        const SurfaceDepthDamageVoxelsJob job{.Radius = 5,
                                              .PenetrationDepth = one.Depth,
                                              .FillDistance = one.FillDistance,
                                              .LocalCenter = {12, 16, 12},
                                              .RoiMin = {1, 3, 1},
                                              .RoiSize = {22, 13, 22},
                                              .DamageRoiMin = {7, 11, 7},
                                              .DamageRoiSize = {10, 5, 10},
                                              .FillColor = {10, 10, 10, 255},
                                              .ApplyColorFill = one.FillDistance > 0,
                                              .Voxels = grid,
                                              .Result = result};
        const DamageMutationBounds painted = job.Execute(scratch);
        EXPECT_GE(result.Length(), one.Removed);
        int deepest = -1;
        for (const RemovedVoxel& removed : result)
        {
            deepest = std::max(deepest, 15 - removed.Y);
            EXPECT_EQ(grid(removed.X, removed.Y, removed.Z), 0u);
        }
        EXPECT_EQ(deepest, one.DeepestLayer);
        EXPECT_EQ(painted.IsValid(), one.IsPainted);
    }
}

/// Cells whose centre lies within the extent on each axis.
std::pair<IVec3, IVec3> RegionAround(const VoxelGrid& grid, Vec3 center, float extent)
{
    const IVec3 last = grid.Size() - IVec3(1);
    IVec3 min, size;
    for (int axis = 0; axis < 3; axis++)
    {
        // The centre of cell i is at i + 0.5. Around 10 with extent 2 this gives cells 8 to 11, so
        // min 8 and size 4. Outside the grid the size comes out as 0 or less, which the caller has
        // to check.
        min[axis] = std::max(0, static_cast<int>(std::ceil(center[axis] - extent - 0.5f)));
        size[axis] = std::min(last[axis], static_cast<int>(std::floor(center[axis] + extent - 0.5f))) - min[axis] + 1;
    }
    return {min, size};
}

TEST(DamageKernels, SurfaceDamageIsThatOfItsPlainRules)
{
    std::mt19937 random(4);
    const auto upTo = [&](float most) { return most * static_cast<float>(random() % 1000) / 1000; };
    int holes = 0;
    for (int round = 0; round < 1500; round++)
    {
        const int sizeX = 1 + int(random() % 150), sizeY = 1 + int(random() % 20), sizeZ = 1 + int(random() % 20);
        const VoxelGrid grid = round % 4 == 0
                                   ? TestGrids::Terrain(sizeX, sizeY, sizeZ)
                                   : TestGrids::Noise(sizeX, sizeY, sizeZ, 0.25f * float(1 + round % 4), 3, random);
        const VoxelGrid expected = grid.Copy();
        const std::vector<std::uint64_t> mask = round % 5 ? std::vector<std::uint64_t>() : RandomMask(grid, random);
        const int radius = int(random() % 12);
        const float fillDistance = round % 3 ? 0 : upTo(5);
        Vec3 center(upTo(float(sizeX + 6)) - 3, upTo(float(sizeY + 6)) - 3, upTo(float(sizeZ + 6)) - 3);
        // Puts the centre on a cell's edge in x and z and at a cell's middle in y, so that many
        // cells are at equal distances.
        if (round % 7 == 0) center = {std::floor(center.x), std::floor(center.y) + 0.5f, std::floor(center.z)};
        const auto [damageMin, damageSize] = RegionAround(grid, center, float(radius));
        if (damageSize.x < 1 || damageSize.y < 1 || damageSize.z < 1) continue;
        const auto [min, size] = RegionAround(grid, center, float(radius) + std::ceil(fillDistance));

        const NativeList<RemovedVoxel> found(0), plain(0);
        SurfaceDepthDamageVoxelsJob job{
            radius,     upTo(float(radius)), fillDistance,     center, min,   size, damageMin,
            damageSize, {10, 200, 0, 255},   fillDistance > 0, grid,   found, mask};
        SurfaceDepthDamageVoxelsJob::Scratch scratch;
        const DamageMutationBounds painted = job.Execute(scratch);
        // The same job goes to the plain rules with only the grid and the list changed, so a
        // difference can only come from the way it is worked out.
        job.Voxels = expected;
        job.Result = plain;
        const DamageMutationBounds paintedPlainly = PlainSurfaceDamage(job).Run();
        ASSERT_TRUE(std::ranges::equal(found.Span(), plain.Span())) << round;
        ASSERT_TRUE(std::ranges::equal(grid.NativeArray, expected.NativeArray)) << round;
        // Invalid bounds may differ in their numbers, so two of them count as equal.
        ASSERT_TRUE(painted == paintedPlainly || !(painted.IsValid() || paintedPlainly.IsValid())) << round;
        holes += found.Length() > 0;
    }
    // Guards against rounds that agree only because neither side removed a thing.
    EXPECT_GT(holes, 500);
}

// No surface is within reach, so the hole is a ball of the penetration depth, not of the radius.
// Offsets from the corner at 10 are 0.5, 1.5 and so on: squared distances of 0.75 and 2.75 pass
// with 8 and 24 cells, and the next, 4.75, exceeds 4.
TEST(DamageKernels, SurfaceDamageInsideABlockHollowsOutABall)
{
    VoxelGrid grid(20, 20, 20);
    std::ranges::fill(grid.NativeArray.Span(), TestGrids::Tone(1));
    const NativeList<RemovedVoxel> result(0);
    SurfaceDepthDamageVoxelsJob::Scratch scratch;
    SurfaceDepthDamageVoxelsJob{.Radius = 6,
                                .PenetrationDepth = 2,
                                .LocalCenter = {10, 10, 10},
                                .RoiMin = {4, 4, 4},
                                .RoiSize = {12, 12, 12},
                                .DamageRoiMin = {4, 4, 4},
                                .DamageRoiSize = {12, 12, 12},
                                .Voxels = grid,
                                .Result = result}
        .Execute(scratch);
    EXPECT_EQ(result.Length(), 32); // cells whose centres lie within 2
}

TEST(VoxelQueries, AnswerAboutRegionsAndSlices)
{
    VoxelGrid grid(9, 8, 7);
    EXPECT_FALSE(VoxelRegionQuery::HasOccupiedVoxel(grid, {0, 0, 0}, {9, 8, 7}));
    grid(6, 5, 4) = 64;
    // The region is a corner and a size: from 2 with size 5, x ends at 6 and takes the voxel in;
    // with size 4 it ends at 5.
    EXPECT_TRUE(VoxelRegionQuery::HasOccupiedVoxel(grid, {2, 2, 2}, {5, 4, 3}));
    EXPECT_FALSE(VoxelRegionQuery::HasOccupiedVoxel(grid, {2, 2, 2}, {4, 4, 3}));
    const RemovedVoxel voxels[] = {{0, 0, 0, 64}, {2, 1, 0, 0x11223345}};
    const RemovedVoxelSummary summary = RemovedVoxelReductions::Summarize(voxels);
    EXPECT_EQ(summary, (RemovedVoxelSummary{2, {0, 0, 0}, {3, 2, 1}, 2, 1, 0}));
    VoxelGrid fragment(3, 2, 1);
    RemovedVoxelReductions::FillFragmentData(voxels, summary.BoundsMin, fragment);
    // Cells are placed relative to the summary's minimum. Of the low byte 0x45 only 0x40 is kept.
    EXPECT_EQ(fragment(2, 1, 0), 0x11223340u);
}

} // namespace
