/*
 * Turns voxel objects into the light's grid: a byte of colour code for each cell, and a mask of
 * solid cells for each brick. Execute takes one layer of bricks: it empties the cells, lets Draw
 * write the sources in their order, then has CountBricks derive the masks from the bytes. Draw
 * cuts a source down to the voxels that may reach the layer, and takes a quick path for objects
 * whose axes follow those of the grid, a general one for the rest. Writes stay within the layer's
 * own cells and bricks, so layers can run side by side.
 */
#include "game/lighting/voxels/VoxelGIRasterizer.h"

#include <array>
#include <cmath>
#include <cstring>

namespace KV
{

namespace
{

/// Neighbours mostly have the same colour.
class AlbedoCode
{
public:
    std::uint8_t Of(std::uint32_t newVoxel)
    {
        // Both callers skip voxels of value 0, so the first one they pass differs from the initial
        // 0 and is encoded.
        if (newVoxel != voxel) voxel = newVoxel, code = VoxelGITracing::EncodeAlbedo(newVoxel);
        return code;
    }

private:
    std::uint32_t voxel = 0;
    std::uint8_t code = 0;
};

/// Along which axis of the grid each axis of the voxels runs; false for one that runs aslant.
bool FindAxes(const Matrix4& m, std::array<int, 3>& axes)
{
    for (int own = 0; own < 3; own++)
    {
        Vec3 unit{0};
        unit[own] = 1;
        const Vec3 way = Abs(TransformDirection(m, unit));
        // The longest part names the grid axis: a quarter turn about z gives {1, 0, 2}.
        axes[own] = way.x >= way.y && way.x >= way.z ? 0 : way.y >= way.z ? 1 : 2;
        const float length = way[axes[own]];
        for (int other = 0; other < 3; other++)
            if (other != axes[own] && way[other] > length * 1e-5f) return false;
    }
    // No grid axis may be taken twice, since DrawUpright adds up one place along each.
    return axes[0] != axes[1] && axes[1] != axes[2] && axes[0] != axes[2];
}

} // namespace

// Members are set in the order of their declaration, and Bounds needs the other two. A world place
// p lands at (p - Min) / CellSize: with Min 10 and cells of 0.5, place 12 is at 4.
VoxelGISource::VoxelGISource(Cindrel::VoxelGrid voxels, const Matrix4& localToWorld, const VoxelGIGrid& grid)
    : Voxels(std::move(voxels)),
      LocalToGrid(PlacementMatrix(-grid.Min / grid.CellSize, {}, Vec3(1 / grid.CellSize)) * localToWorld),
      Bounds(TransformBox(LocalToGrid, {Vec3(0), Vec3(Voxels.Size())}))
{}

void VoxelGIRasterizeJob::Execute(int layer) const
{
    constexpr int edge = VoxelGIGrid::BrickCells;
    const int z = Bricks.Min.z + layer;
    VoxelGIRegion cells{Bricks.Min * edge, Bricks.Max * edge};
    cells.Min.z = z * edge;
    cells.Max.z = cells.Min.z + edge;
    // Drawing writes only solid voxels, so what has been dug away would stay if the cells were not
    // emptied first.
    for (int cz = cells.Min.z; cz < cells.Max.z; cz++)
        for (int cy = cells.Min.y; cy < cells.Max.y; cy++)
            std::memset(&Grid.Occupancy[VoxelGIGrid::Index({cells.Min.x, cy, cz}, Grid.Size)], 0,
                        static_cast<std::size_t>(cells.Size().x));
    for (const VoxelGISource& source : *Sources)
        Draw(source, cells);
    CountBricks(z);
}

void VoxelGIRasterizeJob::Draw(const VoxelGISource& source, const VoxelGIRegion& cells) const
{
    const Box wanted{Vec3(cells.Min), Vec3(cells.Max)};
    if (!source.Bounds.Intersects(wanted)) return;
    const Box reach = TransformBox(Inverse(source.LocalToGrid), wanted);
    VoxelGIRegion voxels;
    for (int axis = 0; axis < 3; axis++)
    {
        // Voxel i has its middle at i + 0.5. The range is a little too wide on purpose: a reach of
        // 3.2 to 5.1 gives voxels 2 to 5, of which only 3 and 4 have their middle inside. The
        // exact test follows for each cell.
        voxels.Min[axis] = std::max(0, ToInt32(std::floor(reach.Min[axis] - 0.5f)));
        voxels.Max[axis] = std::min(source.Voxels.Size()[axis], ToInt32(std::ceil(reach.Max[axis] + 0.5f)));
    }
    if (voxels.IsEmpty()) return;
    std::array<int, 3> axes{};
    if (FindAxes(source.LocalToGrid, axes))
        DrawUpright(source, cells, voxels);
    else
        DrawTurned(source, cells, voxels);
}

/// Each of the three coordinates adds its part to the cell's place, whatever the other two are.
void VoxelGIRasterizeJob::DrawUpright(const VoxelGISource& source, const VoxelGIRegion& cells,
                                      const VoxelGIRegion& voxels) const
{
    std::array<int, 3> axes{};
    FindAxes(source.LocalToGrid, axes);
    const int strides[3] = {1, Grid.Size.x, Grid.Size.x * Grid.Size.y};
    std::array<std::vector<int>, 3> places; // -1: outside
    // A place is the cell times its stride, so three look-ups and a sum replace a matrix product.
    // In a grid 100 wide and 50 high, cell (3, 2, 1) is 3 + 200 + 5000 = 5203.
    for (int own = 0; own < 3; own++)
        for (int i = voxels.Min[own]; i < voxels.Max[own]; i++)
        {
            Vec3 middle(0.5f);
            middle[own] += static_cast<float>(i);
            // Without the floor, a place of -0.3 would be cut to cell 0 instead of -1.
            const int cell = static_cast<int>(std::floor(TransformPoint(source.LocalToGrid, middle)[axes[own]]));
            const bool isInside = cell >= cells.Min[axes[own]] && cell < cells.Max[axes[own]];
            places[own].push_back(isInside ? cell * strides[axes[own]] : -1);
        }

    AlbedoCode albedo;
    std::uint8_t* const occupancy = Grid.Occupancy.Data();
    const int width = voxels.Size().x;
    const int* const across = places[0].data();
    for (int z = voxels.Min.z; z < voxels.Max.z; z++)
    {
        const int deep = places[2][z - voxels.Min.z];
        if (deep < 0) continue;
        for (int y = voxels.Min.y; y < voxels.Max.y; y++)
        {
            const int high = places[1][y - voxels.Min.y];
            if (high < 0) continue;
            const std::uint32_t* const row = &source.Voxels(voxels.Min.x, y, z);
            for (int x = 0; x < width; x++)
                if (row[x] && across[x] >= 0) occupancy[deep + high + across[x]] = albedo.Of(row[x]);
        }
    }
}

void VoxelGIRasterizeJob::DrawTurned(const VoxelGISource& source, const VoxelGIRegion& cells,
                                     const VoxelGIRegion& voxels) const
{
    AlbedoCode albedo;
    const Vec3 step = TransformDirection(source.LocalToGrid, Axis::Right);
    for (int z = voxels.Min.z; z < voxels.Max.z; z++)
        for (int y = voxels.Min.y; y < voxels.Max.y; y++)
        {
            // The row starts at voxel 0, not at the first one wanted, so a voxel falls into the
            // same cell whichever region is drawn.
            const Vec3 start = TransformPoint(source.LocalToGrid,
                                              Vec3(0.5f, static_cast<float>(y) + 0.5f, static_cast<float>(z) + 0.5f));
            for (int x = voxels.Min.x; x < voxels.Max.x; x++)
            {
                const std::uint32_t voxel = source.Voxels(x, y, z);
                if (!voxel) continue;
                const Vec3 place = start + step * static_cast<float>(x);
                const IVec3 cell(static_cast<int>(std::floor(place.x)), static_cast<int>(std::floor(place.y)),
                                 static_cast<int>(std::floor(place.z)));
                if (Max(Min(cell, cells.Max - IVec3(1)), cells.Min) == cell)
                    Grid.Occupancy[VoxelGIGrid::Index(cell, Grid.Size)] = albedo.Of(voxel);
            }
        }
}

void VoxelGIRasterizeJob::CountBricks(int z) const
{
    constexpr int edge = VoxelGIGrid::BrickCells;
    for (int y = Bricks.Min.y; y < Bricks.Max.y; y++)
        for (int x = Bricks.Min.x; x < Bricks.Max.x; x++)
        {
            std::uint64_t solid = 0;
            for (int row = 0; row < edge * edge; row++)
            {
                // Bit x + 4y + 16z of the mask stands for a cell: row 6 is y 2, z 1 and fills the
                // bits from 24 on.
                const IVec3 cell(x * edge, y * edge + row % edge, z * edge + row / edge);
                std::uint32_t cells = 0;
                std::memcpy(&cells, &Grid.Occupancy[VoxelGIGrid::Index(cell, Grid.Size)], edge);
                if (!cells) continue;
                // Sets the lowest bit of each byte that isn't 0. The sum can't carry into the next
                // byte, as 0x7F + 0x7F is 0xFE; the first `cells |` catches codes from 0x80 up.
                const std::uint32_t filled = (cells | ((cells & 0x7F7F7F7F) + 0x7F7F7F7F)) >> 7 & 0x01010101;
                // The product moves the four flags side by side into bits 28 to 31. With the first
                // and third cell filled, 0x00010001 becomes binary 0101.
                solid |= static_cast<std::uint64_t>(filled * 0x10204080 >> 28) << (row * edge);
            }
            Grid.SetBrick({x, y, z}, solid);
        }
}

} // namespace KV
