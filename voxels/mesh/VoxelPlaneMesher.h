#pragma once

#include "voxels/grid/VoxelBitRows.h"
#include "voxels/mesh/VoxelQuad.h"

#include <vector>

namespace Cindrel
{

/// Merges the visible faces of one plane into rectangles. A rectangle starts at the first face that none covers yet,
/// row by row, grows in width while the cells behind it are solid and of one colour, then in height by whole rows; it
/// may run on where the face is hidden. What it covers is free no more.
class VoxelPlaneMesher
{
public:
    /// Without colours, as for colliders, all solid cells are alike.
    VoxelPlaneMesher(const VoxelGrid& grid, bool ignoreColor) : grid(grid), ignoreColor(ignoreColor) {}

    /// Adds the quads of one plane. `below` is layer plane - 1 of the axis, `above` layer plane.
    void Mesh(int axis, int plane, VoxelLayer below, VoxelLayer above, std::vector<VoxelQuad>& quads);

private:
    VoxelGrid grid;
    bool ignoreColor;
    std::vector<std::uint64_t> free; // kept from plane to plane
};

} // namespace Cindrel
