#pragma once

#include "engine/core/Math.h"
#include "voxels/grid/NativeArray3d.h"

#include <optional>

namespace Cindrel
{

/// Finds where the solid cells of a grid come nearest to a point.
class VoxelClosestPointQuery
{
public:
    struct Result
    {
        Engine::Vec3 Point; // in the grid
        float Distance = 0; // in the scale of the question
    };

    /// `point` is in cells. Distances are measured in the given scale, whose signs don't matter, and one of exactly
    /// `maxDistance` still counts. Of equally near places the one that the search meets first wins: it goes outwards
    /// from the point shell by shell, and in each along x, then y, then z.
    static std::optional<Result> TryFind(const VoxelGrid& grid, Engine::Vec3 point, Engine::Vec3 axisScale,
                                         float maxDistance);
};

} // namespace Cindrel
