/*
 * Packs a grid's cells into runs of equal colour and unpacks them into a new grid. Capture cleans
 * the cells on the way in, so cells that differ only in transient flags join one run. Restore
 * accepts a decode only when it yields as many cells as the three sizes call for.
 */
#include "voxels/grid/RuntimeVoxelBaseline.h"

#include "engine/core/Errors.h"
#include "voxels/grid/Voxel.h"

#include <fmt/format.h>

namespace Cindrel
{

using namespace Engine;

namespace
{

constexpr std::uint32_t LengthMask = 63;
constexpr std::uint32_t LongRunMarker = 63;

std::vector<std::uint32_t> EncodeRuns(std::span<const std::uint32_t> cells)
{
    std::vector<std::uint32_t> runs;
    runs.reserve(std::max<std::size_t>(64, cells.size() / 16));
    for (std::size_t start = 0, end; start < cells.size(); start = end)
    {
        const std::uint32_t voxel = CleanVoxel(cells[start]);
        for (end = start + 1; end < cells.size() && CleanVoxel(cells[end]) == voxel;)
            end++;
        const auto length = static_cast<std::uint32_t>(end - start);
        // A cleaned voxel has its low 6 bits free for the length. Five cells of 0xFF000040 become
        // 0xFF000044; 64 cells become 0xFF00007F followed by 64.
        runs.push_back(voxel | std::min(length - 1, LongRunMarker));
        if (length > LengthMask) runs.push_back(length);
    }
    runs.shrink_to_fit();
    return runs;
}

/// The number of cells written, or -1 for runs that make no sense.
int DecodeRuns(std::span<const std::uint32_t> runs, std::span<std::uint32_t> cells)
{
    std::size_t written = 0;
    for (std::size_t i = 0; i < runs.size(); i++)
    {
        const std::uint32_t voxel = CleanVoxel(runs[i]);
        std::size_t length = (runs[i] & LengthMask) + 1;
        if (length > LongRunMarker)
        {
            // A marker needs a length after it; a length of 0 is refused as well.
            if (++i == runs.size() || runs[i] == 0) return -1;
            length = runs[i];
        }
        // `written` never passes cells.size(), so the subtraction can't wrap.
        if (length > cells.size() - written) return -1;
        std::ranges::fill(cells.subspan(written, length), voxel);
        written += length;
    }
    return static_cast<int>(written);
}

} // namespace

RuntimeVoxelBaseline RuntimeVoxelBaseline::Capture(const VoxelGrid& grid)
{
    if (!grid.IsCreated()) throw ArgumentError("Voxel data must be created before its baseline is captured.", "data");
    return {grid.SizeX, grid.SizeY, grid.SizeZ, EncodeRuns(grid.NativeArray)};
}

VoxelGrid RuntimeVoxelBaseline::Restore() const
{
    const int expected = SizeX * SizeY * SizeZ;
    const NativeArray<std::uint32_t> cells(expected, Fill::None);
    const int written = DecodeRuns(runs, cells);
    // A short decode would leave the last cells unwritten.
    if (written != expected)
        throw InvalidOperationError(
            fmt::format("The runtime voxel baseline restored {0} values instead of {1}.", written, expected));
    return {SizeX, SizeY, SizeZ, cells};
}

} // namespace Cindrel
