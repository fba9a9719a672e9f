/*
 * Checks the closest point query against a search that visits every cell. Random grids, points,
 * scales and reaches go to both, and the results must be equal to the last bit, also where several
 * places are equally near. A second test fixes the edges: the exact reach, empty grids, and points
 * that are infinite or not a number.
 */
#include "engine/core/Math.h"
#include "tests/voxels/TestGrids.h"
#include "voxels/grid/VoxelClosestPointQuery.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

using Result = VoxelClosestPointQuery::Result;

constexpr float Infinity = std::numeric_limits<float>::infinity();

/// Every cell, shell by shell around the cell of the point.
std::optional<Result> SearchPlainly(const VoxelGrid& grid, Vec3 point, Vec3 scale, float reach)
{
    const IVec3 size = grid.Size();
    const Vec3 inside = Min(Max(point, Vec3(0)), Vec3(size));
    // A point on the far face belongs to the last cell: with size 4, coordinate 4 gives cell 3.
    const IVec3 start = Min(IVec3(ToInt32(inside.x), ToInt32(inside.y), ToInt32(inside.z)), size - IVec3(1));
    float best = Infinity;
    Result found;
    // 64 shells are plenty for these grids: with at most 12 cells a side, the farthest is shell
    // 11.
    for (int shell = 0; shell < 64; shell++)
        for (int z = 0; z < size.z; z++)
            for (int y = 0; y < size.y; y++)
                for (int x = 0; x < size.x; x++)
                {
                    const IVec3 away = Abs(IVec3(x, y, z) - start);
                    if (std::max({away.x, away.y, away.z}) != shell || grid(x, y, z) == 0) continue;
                    const Vec3 low(IVec3(x, y, z)), nearest = Min(Max(point, low), low + Vec3(1));
                    const float square = SquaredLength(scale * (point - nearest));
                    // Of equally near places the first one stays, so the order of shells, then z,
                    // y and x, decides ties.
                    if (!(square < best)) continue;
                    best = square;
                    found = {nearest, std::sqrt(square)};
                }
    // The second condition matters when the reach is infinite and no cell was found.
    return best <= reach * reach && best < Infinity ? std::optional(found) : std::nullopt;
}

TEST(ClosestPoint, IsThatOfThePlainSearch)
{
    std::mt19937 random(11);
    const auto number = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    for (int round = 0; round < 400; round++)
    {
        const VoxelGrid grid = TestGrids::Noise(1 + random() % 12, 1 + random() % 12, 1 + random() % 12,
                                                round % 3 ? 0.02f : 0.3f, 1, random);
        // Whole and half coordinates make many places equally near.
        const float step = round % 2 ? 0.5f : 0.01f;
        // Points lie up to 4 cells outside the grid on either side, rounded to the step.
        const auto along = [&](int size) { return std::round(number(-4, size + 4.f) / step) * step; };
        const Vec3 point(along(grid.SizeX), along(grid.SizeY), along(grid.SizeZ));
        // Every fifth round stretches the axes unequally, so a cell in a farther shell can be the
        // nearer one. The negative scale vanishes in the square.
        const Vec3 scale = round % 5 ? Vec3(0.25f) : Vec3(1, -2, 0.5f);
        const float reach = number(0, 3);
        const auto expected = SearchPlainly(grid, point, scale, reach),
                   found = VoxelClosestPointQuery::TryFind(grid, point, scale, reach);
        ASSERT_EQ(found.has_value(), expected.has_value()) << round;
        if (!found) continue;
        // Exact equality also demands the same choice among ties.
        ASSERT_EQ(found->Point, expected->Point) << round;
        ASSERT_EQ(found->Distance, expected->Distance) << round;
    }
}

TEST(ClosestPoint, EndsAtTheReachAndNeedsARealPoint)
{
    VoxelGrid grid(4, 4, 4);
    const auto found = [&](Vec3 point, float reach) {
        return VoxelClosestPointQuery::TryFind(grid, point, Vec3(1), reach).has_value();
    };
    EXPECT_FALSE(found({1, 1, 1}, Infinity));
    grid(0, 0, 0) = 64;
    // The cell spans 0 to 1, so x = 3 is exactly 2 away, and the reach itself still counts.
    EXPECT_TRUE(found({3, 0, 0}, 2));
    EXPECT_FALSE(found({3, 0, 0}, 1.999f));
    EXPECT_TRUE(found({-2, 0, 0}, 2));
    EXPECT_FALSE(found({Infinity, 0, 0}, Infinity));
    EXPECT_FALSE(found({std::nanf(""), 0, 0}, 100));
    EXPECT_FALSE(VoxelClosestPointQuery::TryFind({}, {}, Vec3(1), 1));
}

} // namespace
