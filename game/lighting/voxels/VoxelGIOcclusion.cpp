/*
 * Measures how open the air around each cell is by counting the solid cells in a cube about it.
 * SumSquares counts squares in x and y, and FindOpenness slides a window over those squares along
 * z, so no cell has to visit its whole cube. The passes hand their results on through Sums and
 * Openness: each must be finished for all its layers before the next begins. Within one pass the
 * layers write separate cells, so their order does not matter.
 */
#include "game/lighting/voxels/VoxelGIOcclusion.h"

#include <cmath>
#include <vector>

namespace KV
{

VoxelGIOcclusion::VoxelGIOcclusion(VoxelGIGridData grid, NativeArray<std::uint8_t> openness, int radius,
                                   const VoxelGIRegion& cells)
    : Grid(std::move(grid)), Openness(std::move(openness)), Radius(radius), Cells(cells), SumsRegion(cells)
{
    // Cubes around the first and last cells along z reach radius squares further, so those squares
    // are summed as well. What would lie outside the grid is cut off and counts as air.
    SumsRegion.Min.z = std::max(0, cells.Min.z - radius);
    SumsRegion.Max.z = std::min(Grid.Size.z, cells.Max.z + radius);
    Sums = NativeArray<std::uint8_t>(SumsRegion.Count(), Fill::None);
}

VoxelGIRegion VoxelGIOcclusion::CellsAround(const VoxelGIRegion& cells, int radius, IVec3 size)
{
    // An air cell feels a change up to radius cells away, and a solid cell takes its value from
    // air one step nearer to the change or further from it, hence radius + 1.
    const VoxelGIRegion bricks = cells.Expand(radius + 1).Clamp(size).ToBricks();
    return {bricks.Min * VoxelGIGrid::BrickCells, bricks.Max * VoxelGIGrid::BrickCells};
}

// The inner loops below run along x over plain numbers, so that the compiler works on many cells at once.

void VoxelGIOcclusion::SumSquares(int layer) const
{
    const int z = SumsRegion.Min.z + layer, width = SumsRegion.Size().x, height = SumsRegion.Size().y;
    const int firstRow = std::max(0, Cells.Min.y - Radius), endRow = std::min(Grid.Size.y, Cells.Max.y + Radius);
    // Places outside the grid stay 0, which means air. The known part is the same for each row, so
    // these margins are not written again.
    std::vector<std::uint8_t> solid(static_cast<std::size_t>(width + 2 * Radius)); // with so many on each side
    std::vector<std::uint8_t> rows(static_cast<std::size_t>(width * (endRow - firstRow)));
    const int first = std::max(0, Cells.Min.x - Radius), end = std::min(Grid.Size.x, Cells.Max.x + Radius);
    for (int y = firstRow; y < endRow; y++)
    {
        const std::uint8_t* const cells = &Grid.Occupancy[VoxelGIGrid::Index({first, y, z}, Grid.Size)];
        std::uint8_t* const known = &solid[static_cast<std::size_t>(first - (Cells.Min.x - Radius))];
        for (int x = 0; x < end - first; x++)
            known[x] = cells[x] != 0;
        std::uint8_t* const row = &rows[static_cast<std::size_t>(width * (y - firstRow))];
        // Each shift adds the same row moved by one more cell, so row[x] ends as the number of
        // solid cells from x - Radius to x + Radius.
        for (int shift = 0; shift <= 2 * Radius; shift++)
        {
            const std::uint8_t* const shifted = &solid[static_cast<std::size_t>(shift)];
            for (int x = 0; x < width; x++)
                row[x] += shifted[x];
        }
    }

    std::vector<std::uint8_t> columns(static_cast<std::size_t>(width)); // a byte holds the 15 squared of the widest
    const auto rowAt = [&](int y) { return &rows[static_cast<std::size_t>(width * (y - firstRow))]; };
    const auto add = [&](int y) {
        // Rows outside the grid are passed over when they enter the window and again when they
        // leave it, so the sum stays balanced.
        if (y < firstRow || y >= endRow) return;
        const std::uint8_t* const row = rowAt(y);
        for (int x = 0; x < width; x++)
            columns[static_cast<std::size_t>(x)] += row[x];
    };
    const auto takeAway = [&](int y) {
        if (y < firstRow || y >= endRow) return;
        const std::uint8_t* const row = rowAt(y);
        for (int x = 0; x < width; x++)
            columns[static_cast<std::size_t>(x)] -= row[x];
    };
    for (int y = Cells.Min.y - Radius; y <= Cells.Min.y + Radius; y++)
        add(y);
    for (int y = 0; y < height; y++)
    {
        // The sum is stored before the window moves. With a Radius of 2, the sum for y = 8 holds
        // rows 6 to 10; then row 11 is added and row 6 taken away.
        std::ranges::copy(columns, &Sums[width * (y + height * layer)]);
        add(Cells.Min.y + y + Radius + 1);
        takeAway(Cells.Min.y + y - Radius);
    }
}

void VoxelGIOcclusion::FindOpenness(int layer) const
{
    const int y = Cells.Min.y + layer, width = Cells.Size().x, height = SumsRegion.Size().y;
    const int edge = 2 * Radius + 1;
    const float perCell = 1 / static_cast<float>(edge * edge * edge);
    // Right above a floor, Radius of the 2 * Radius + 1 layers are solid, and that must still give
    // 255. With a Radius of 2 the baseline is 0.4 and the scale 425: 50 solid cells of 125 give
    // 255, 75 give 170.
    const float baseline = static_cast<float>(Radius) / static_cast<float>(edge); // a flat floor
    const float scale = 255 / (1 - baseline);
    const auto openness = [&](std::uint16_t count) {
        // Adding and subtracting this rounds only while the compiler keeps the order of float
        // operations; if it cancelled the two, the cast would cut the fraction off.
        constexpr float toNearest = 8388608; // in so large a float there is no room for fractions
        const float open = std::min(255.f, 255 - (static_cast<float>(count) * perCell - baseline) * scale);
        return static_cast<std::uint8_t>(static_cast<int>(open + toNearest - toNearest));
    };

    std::vector<std::uint16_t> columns(static_cast<std::size_t>(width));
    const auto rowAt = [&](int z) { return &Sums[width * (layer + height * (z - SumsRegion.Min.z))]; };
    const auto isKnown = [&](int z) { return z >= SumsRegion.Min.z && z < SumsRegion.Max.z; };
    const auto add = [&](int z) {
        if (!isKnown(z)) return;
        const std::uint8_t* const row = rowAt(z);
        for (int x = 0; x < width; x++)
            columns[static_cast<std::size_t>(x)] += row[x];
    };
    const auto takeAway = [&](int z) {
        if (!isKnown(z)) return;
        const std::uint8_t* const row = rowAt(z);
        for (int x = 0; x < width; x++)
            columns[static_cast<std::size_t>(x)] -= row[x];
    };
    for (int z = Cells.Min.z - Radius; z <= Cells.Min.z + Radius; z++)
        add(z);
    for (int z = Cells.Min.z; z < Cells.Max.z; z++)
    {
        const int first = VoxelGIGrid::Index({Cells.Min.x, y, z}, Grid.Size);
        const std::uint8_t* const cells = &Grid.Occupancy[first];
        const std::uint16_t* const counts = columns.data();
        std::uint8_t* const target = &Openness[first];
        // Solid cells get 0 for now, until FillSolid replaces it.
        for (int x = 0; x < width; x++)
            target[x] = cells[x] ? 0 : openness(counts[x]);
        add(z + Radius + 1);
        takeAway(z - Radius);
    }
}

void VoxelGIOcclusion::FillSolid(int layer) const
{
    constexpr int edge = VoxelGIGrid::BrickCells;
    const VoxelGIRegion bricks = Cells.ToBricks();
    const int strides[3] = {1, Grid.Size.x, Grid.Size.x * Grid.Size.y};
    for (int y = bricks.Min.y; y < bricks.Max.y; y++)
        for (int x = bricks.Min.x; x < bricks.Max.x; x++)
        {
            const IVec3 brick(x, y, bricks.Min.z + layer);
            const std::uint64_t solid = Grid.Bricks[VoxelGIGrid::Index(brick, Grid.BrickSize)];
            // Each round clears the lowest set bit, so only solid cells are visited. Bit 27 is the
            // cell (3, 2, 1) of its brick: 27 % 4, 27 / 4 % 4 and 27 / 16.
            for (std::uint64_t left = solid; left; left &= left - 1)
            {
                const int bit = std::countr_zero(left);
                const IVec3 cell = brick * edge + IVec3(bit % edge, bit / edge % edge, bit / (edge * edge));
                const int index = VoxelGIGrid::Index(cell, Grid.Size);
                int sum = 0, count = 0;
                for (int axis = 0; axis < 3; axis++)
                {
                    const auto look = [&](int at) {
                        // Only air is read and only solid cells are written, so no filled value
                        // feeds another, whichever layer comes first.
                        if (!Grid.Occupancy[at]) sum += Openness[at], count++;
                    };
                    if (cell[axis] > 0) look(index - strides[axis]);
                    if (cell[axis] + 1 < Grid.Size[axis]) look(index + strides[axis]);
                }
                // A cell with no air on any side has nothing to average; 255 also keeps the
                // division from a count of 0.
                Openness[index] = static_cast<std::uint8_t>(count ? sum / count : 255);
            }
        }
}

} // namespace KV
