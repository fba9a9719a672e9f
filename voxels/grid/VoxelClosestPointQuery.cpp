/*
 * Finds the place in solid cells nearest to a point by visiting cubic shells of cells around the
 * point's own cell, or around the closest cell of the grid when the point lies outside. TryFind
 * chooses the start and counts the shells outwards; Search keeps the best distance so far, which
 * both skips rows and ends the loop. Distances are compared as squares in the caller's scale, and
 * only the result takes a root.
 */
#include "voxels/grid/VoxelClosestPointQuery.h"

#include <algorithm>
#include <cmath>

namespace Cindrel
{

using namespace Engine;

namespace
{

constexpr float Infinity = std::numeric_limits<float>::infinity();

class Search
{
public:
    Search(const VoxelGrid& grid, Vec3 point, Vec3 scale, float reach)
        : grid(grid), point(point), scale(scale), reach(reach)
    {}

    /// All cells that lie `shell` steps from the start on their farthest axis.
    void VisitShell(IVec3 start, int shell)
    {
        const IVec3 first = Max(start - IVec3(shell), IVec3(0));
        const IVec3 last = Min(start + IVec3(shell), grid.Size() - IVec3(1));
        for (int z = first.z; z <= last.z; z++)
            for (int y = first.y; y <= last.y; y++)
            {
                // A row can't hold anything nearer than its y and z distances alone. A tie with
                // Best is skipped because Visit wants strictly less, while a tie with reach goes
                // on since it still counts.
                const float nearest = Square(1, y) + Square(2, z);
                if (nearest >= Best || nearest > reach) continue;
                // Rows on the y and z faces belong to the shell whole, those between only by their
                // two ends. Shell 1 has 9 + 9 cells at its z ends and 3 + 3 + 2 between them: 26.
                if (std::abs(z - start.z) == shell || std::abs(y - start.y) == shell)
                    VisitRow(first.x, last.x, y, z);
                else
                {
                    if (start.x - shell >= 0) Visit(start.x - shell, y, z);
                    if (start.x + shell < grid.SizeX) Visit(start.x + shell, y, z);
                }
            }
    }

    float Best = Infinity; // squared, in scale
    Vec3 BestPoint;

private:
    float Nearest(int axis, int cell) const
    {
        return std::clamp(point[axis], static_cast<float>(cell), static_cast<float>(cell + 1));
    }

    float Square(int axis, int cell) const
    {
        const float distance = scale[axis] * (point[axis] - Nearest(axis, cell));
        return distance * distance;
    }

    void VisitRow(int first, int last, int y, int z)
    {
        const std::uint32_t* row = &grid(first, y, z);
        std::uint32_t any = 0;
        for (int i = 0; i <= last - first; i++)
            any |= row[i];
        if (any == 0) return;
        for (int x = first; x <= last; x++)
            Visit(x, y, z);
    }

    void Visit(int x, int y, int z)
    {
        if (grid(x, y, z) == 0) return;
        const float square = Square(0, x) + Square(1, y) + Square(2, z);
        if (!(square < Best)) return;
        Best = square;
        BestPoint = {Nearest(0, x), Nearest(1, y), Nearest(2, z)};
    }

    const VoxelGrid& grid;
    const Vec3 point, scale;
    const float reach; // squared
};

} // namespace

std::optional<VoxelClosestPointQuery::Result> VoxelClosestPointQuery::TryFind(const VoxelGrid& grid, Vec3 point,
                                                                              Vec3 axisScale, float maxDistance)
{
    const IVec3 size = grid.Size();
    if (std::min({size.x, size.y, size.z}) <= 0 || !IsFinite(point)) return {};
    const Vec3 scale = Abs(axisScale), inside = Min(Max(point, Vec3(0)), Vec3(size)),
               outside = scale * (point - inside);
    const float toGrid = SquaredLength(outside), reach = maxDistance * maxDistance;
    // Written so that a NaN from the scale or maxDistance ends here too.
    if (!(toGrid <= reach)) return {};

    // A point on the far side, such as 16.0 in a grid of 16, would give cell 16 and is drawn back
    // to 15.
    const IVec3 start = Min(IVec3(ToInt32(inside.x), ToInt32(inside.y), ToInt32(inside.z)), size - IVec3(1));
    const IVec3 farthest = Max(start, size - IVec3(1) - start);
    const int lastShell = std::max({farthest.x, farthest.y, farthest.z});
    const float leastScale = std::min({scale.x, scale.y, scale.z});
    Search search(grid, point, scale, reach);
    for (int shell = 0; shell <= lastShell && search.Best > 0; shell++)
    {
        // The point may sit at the very edge of its cell, so shell 3 is sure to be only 2 cells
        // away. Outside the grid, the way to it and the way on inside never oppose each other on
        // an axis, so the sum of squares can't exceed the true one.
        const float gap = leastScale * static_cast<float>(std::max(shell - 1, 0)), nearest = toGrid + gap * gap;
        if (nearest > search.Best || nearest > reach) break;
        search.VisitShell(start, shell);
    }
    // With an infinite reach, Best passes the first test even when nothing was found.
    if (!(search.Best <= reach) || search.Best == Infinity) return {};
    return Result{search.BestPoint, std::sqrt(search.Best)};
}

} // namespace Cindrel
