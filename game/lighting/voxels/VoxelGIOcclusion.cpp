#include "game/lighting/voxels/VoxelGIOcclusion.h"

#include <cmath>
#include <vector>

namespace KV
{

VoxelGIOcclusion::VoxelGIOcclusion(VoxelGIGridData grid, NativeArray<std::uint8_t> openness, int radius,
                                   const VoxelGIRegion& cells)
    : Grid(std::move(grid)), Openness(std::move(openness)), Radius(radius), Cells(cells), SumsRegion(cells)
{
    SumsRegion.Min.z = std::max(0, cells.Min.z - radius);
    SumsRegion.Max.z = std::min(Grid.Size.z, cells.Max.z + radius);
    Sums = NativeArray<std::uint8_t>(SumsRegion.Count(), Fill::None);
}

VoxelGIRegion VoxelGIOcclusion::CellsAround(const VoxelGIRegion& cells, int radius, IVec3 size)
{
    const VoxelGIRegion bricks = cells.Expand(radius + 1).Clamp(size).ToBricks();
    return {bricks.Min * VoxelGIGrid::BrickCells, bricks.Max * VoxelGIGrid::BrickCells};
}

void VoxelGIOcclusion::SumSquares(int layer) const
{
    const int z = SumsRegion.Min.z + layer, width = SumsRegion.Size().x, height = SumsRegion.Size().y;
    const int firstRow = std::max(0, Cells.Min.y - Radius), endRow = std::min(Grid.Size.y, Cells.Max.y + Radius);
    std::vector<std::uint8_t> rows(static_cast<std::size_t>(width * (endRow - firstRow)));
    for (int y = firstRow; y < endRow; y++)
    {
        const std::uint8_t* const cells = &Grid.Occupancy[VoxelGIGrid::Index({0, y, z}, Grid.Size)];
        const auto isSolid = [&](int x) { return x >= 0 && x < Grid.Size.x && cells[x] ? 1 : 0; };
        int count = 0;
        for (int x = Cells.Min.x - Radius; x <= Cells.Min.x + Radius; x++)
            count += isSolid(x);
        std::uint8_t* const row = &rows[static_cast<std::size_t>(width * (y - firstRow))];
        for (int x = 0; x < width; x++)
        {
            row[x] = static_cast<std::uint8_t>(count);
            count += isSolid(Cells.Min.x + x + Radius + 1) - isSolid(Cells.Min.x + x - Radius);
        }
    }

    std::vector<std::uint8_t> columns(static_cast<std::size_t>(width));
    const auto add = [&](int y, std::uint8_t sign) { // a byte: what is taken away was added before
        if (y < firstRow || y >= endRow) return;
        const std::uint8_t* const row = &rows[static_cast<std::size_t>(width * (y - firstRow))];
        for (int x = 0; x < width; x++)
            columns[static_cast<std::size_t>(x)] += static_cast<std::uint8_t>(sign * row[x]);
    };
    constexpr std::uint8_t plus = 1, minus = 255;
    for (int y = Cells.Min.y - Radius; y <= Cells.Min.y + Radius; y++)
        add(y, plus);
    for (int y = 0; y < height; y++)
    {
        std::ranges::copy(columns, &Sums[width * (y + height * layer)]);
        add(Cells.Min.y + y + Radius + 1, plus);
        add(Cells.Min.y + y - Radius, minus);
    }
}

void VoxelGIOcclusion::FindOpenness(int layer) const
{
    const int y = Cells.Min.y + layer, width = Cells.Size().x, height = SumsRegion.Size().y;
    const int edge = 2 * Radius + 1, most = edge * edge * edge;
    const float baseline = static_cast<float>(Radius) / static_cast<float>(edge); // a flat floor
    std::vector<std::uint8_t> openness(static_cast<std::size_t>(most) + 1);
    for (int count = 0; count <= most; count++)
    {
        const float filled = static_cast<float>(count) / static_cast<float>(most);
        const float open = Clamp01(1 - (filled - baseline) / (1 - baseline));
        openness[static_cast<std::size_t>(count)] = static_cast<std::uint8_t>(std::nearbyint(open * 255));
    }

    std::vector<int> columns(static_cast<std::size_t>(width));
    const auto add = [&](int z, int sign) {
        if (z < SumsRegion.Min.z || z >= SumsRegion.Max.z) return;
        const std::uint8_t* const row = &Sums[width * (layer + height * (z - SumsRegion.Min.z))];
        for (int x = 0; x < width; x++)
            columns[static_cast<std::size_t>(x)] += sign * row[x];
    };
    for (int z = Cells.Min.z - Radius; z <= Cells.Min.z + Radius; z++)
        add(z, 1);
    for (int z = Cells.Min.z; z < Cells.Max.z; z++)
    {
        const int first = VoxelGIGrid::Index({Cells.Min.x, y, z}, Grid.Size);
        for (int x = 0; x < width; x++)
            Openness[first + x] = Grid.Occupancy[first + x]
                                      ? 0
                                      : openness[static_cast<std::size_t>(columns[static_cast<std::size_t>(x)])];
        add(z + Radius + 1, 1);
        add(z - Radius, -1);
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
            for (std::uint64_t left = solid; left; left &= left - 1)
            {
                const int bit = std::countr_zero(left);
                const IVec3 cell = brick * edge + IVec3(bit % edge, bit / edge % edge, bit / (edge * edge));
                const int index = VoxelGIGrid::Index(cell, Grid.Size);
                int sum = 0, count = 0;
                for (int axis = 0; axis < 3; axis++)
                {
                    const auto look = [&](int at) {
                        if (!Grid.Occupancy[at]) sum += Openness[at], count++;
                    };
                    if (cell[axis] > 0) look(index - strides[axis]);
                    if (cell[axis] + 1 < Grid.Size[axis]) look(index + strides[axis]);
                }
                Openness[index] = static_cast<std::uint8_t>(count ? sum / count : 255);
            }
        }
}

} // namespace KV
