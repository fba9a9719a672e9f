/*
 * Finds where two placed grids touch or overlap by walking the cells of the finer one near the
 * other and looking up points in the coarser one. FindCommonBox limits the walk, and two matrices
 * lead from the cells of one grid through the shared space to those of the other. The pairs come
 * out sorted and without repeats, with the cell of the first argument in front whichever part is
 * finer.
 */
#include "voxels/recipes/PartContacts.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace Cindrel
{

using namespace Engine;

namespace
{

IVec3 CellAt(Vec3 place)
{
    // Rounding down keeps -0.3 in cell -1; cutting off the fraction would move it into the grid.
    return {ToInt32(std::floor(place.x)), ToInt32(std::floor(place.y)), ToInt32(std::floor(place.z))};
}

float CellSize(const PlacedGrid& part)
{
    // One axis stands for all three, so a grid must be scaled evenly.
    return Length(part.CellsToSpace[0].XYZ());
}

bool IsSolid(const VoxelGrid& grid, IVec3 cell)
{
    // Cells outside count as empty, so faces on the border of a grid are open.
    return grid.IsCoordsValid(cell.x, cell.y, cell.z) && grid(cell.x, cell.y, cell.z) != 0;
}

/// The cells of one grid that come near the other one: from the first to the last, both included.
std::pair<IVec3, IVec3> FindCommonBox(const VoxelGrid& grid, const VoxelGrid& other, const Matrix4& otherToGrid)
{
    Vec3 min(std::numeric_limits<float>::max()), max(std::numeric_limits<float>::lowest());
    for (int corner = 0; corner < 8; corner++)
    {
        // The bits of the corner choose 0 or the full size on each axis: corner 5 is the far end
        // of x and z.
        const IVec3 end = IVec3(corner & 1, corner >> 1 & 1, corner >> 2) * other.Size();
        const Vec3 place = TransformPoint(otherToGrid, Vec3(end));
        min = Min(min, place);
        max = Max(max, place);
    }
    // One more cell on each side catches cells that touch from outside. If the grids are far
    // apart, first exceeds last on some axis and the walk does nothing.
    return {Max(CellAt(min) - IVec3(1), IVec3(0)), Min(CellAt(max) + IVec3(1), grid.Size() - IVec3(1))};
}

} // namespace

PartContacts FindPartContacts(const PlacedGrid& a, const PlacedGrid& b)
{
    const bool isAFiner = CellSize(a) <= CellSize(b);
    const PlacedGrid &fine = isAFiner ? a : b, &coarse = isAFiner ? b : a;
    const Matrix4 toCoarse = Inverse(coarse.CellsToSpace) * fine.CellsToSpace;
    const auto [first, last] = FindCommonBox(fine.Grid, coarse.Grid, Inverse(fine.CellsToSpace) * coarse.CellsToSpace);
    PartContacts found;
    for (int z = first.z; z <= last.z; z++)
        for (int y = first.y; y <= last.y; y++)
            for (int x = first.x; x <= last.x; x++)
            {
                const IVec3 cell(x, y, z);
                if (!IsSolid(fine.Grid, cell)) continue;
                const Vec3 middle = Vec3(cell) + Vec3(0.5f);
                found.Overlapping += IsSolid(coarse.Grid, CellAt(TransformPoint(toCoarse, middle)));
                for (int face = 0; face < 6; face++)
                {
                    IVec3 step(0);
                    // Face 3, for example, is a step of +1 along y.
                    step[face / 2] = face % 2 ? 1 : -1;
                    if (IsSolid(fine.Grid, cell + step)) continue;
                    // Half a cell leads from the middle to the face, and the other quarter goes
                    // beyond it.
                    const IVec3 beside = CellAt(TransformPoint(toCoarse, middle + 0.75f * Vec3(step)));
                    if (!IsSolid(coarse.Grid, beside)) continue;
                    found.Touching.push_back(isAFiner ? VoxelAttachmentContact{cell, beside}
                                                      : VoxelAttachmentContact{beside, cell});
                }
            }
    const auto order = [](const VoxelAttachmentContact& contact) {
        const auto& [a, b] = contact;
        return std::tuple(a.z, a.y, a.x, b.z, b.y, b.x);
    };
    // Several faces of one cell can meet the same coarse cell. Sorting has to come first, because
    // unique removes equal neighbours only.
    std::ranges::sort(found.Touching, {}, order);
    found.Touching.erase(std::ranges::unique(found.Touching).begin(), found.Touching.end());
    return found;
}

} // namespace Cindrel
