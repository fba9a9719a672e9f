/*
 * Splits removed cells into random connected lumps by a flood fill over a box of cell numbers.
 * Index enters the numbers; Split then walks the cells in order, starts a lump at each one still
 * free and lets Grow add neighbours through Take, which clears their numbers. The lumps are views
 * into `taken`, so the next Split on the shared instance overwrites them.
 */
#include "voxels/effects/FragmentClustering.h"

#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "voxels/grid/VoxelQueries.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

/// A box beyond that isn't kept for the next time.
constexpr std::size_t MostKept = 4'000'000;

} // namespace

FragmentClustering& FragmentClustering::Current()
{
    return Application::Current().Shared<FragmentClustering>();
}

const std::vector<RemovedVoxelBuffer>& FragmentClustering::Split(RemovedVoxelBuffer cells, int least, int most,
                                                                 std::uint32_t seed)
{
    taken.clear();
    // Room for all cells at once: the lumps point into this memory, and a reallocation would leave
    // them dangling.
    taken.reserve(cells.size());
    lumps.clear();
    if (cells.empty()) return lumps;
    Index(cells);
    least = std::max(least, 1);
    // `most` wins over `least`, and neither exceeds the number of cells: 4 to 9 asked of 6 cells
    // aims at sizes from 4 to 6.
    const int upper = std::min(std::max(most, 1), static_cast<int>(cells.size())), lower = std::min(least, upper);
    random = seed;
    Draw();
    for (const RemovedVoxel& cell : cells)
    {
        const std::size_t start = taken.size();
        if (numbers[static_cast<std::size_t>(PlaceOf(cell))] == 0) continue;
        int size = lower;
        if (upper > least)
        {
            size += static_cast<int>(Choose(static_cast<unsigned>(upper - lower + 1)));
            Draw();
        }
        Take(cells, PlaceOf(cell));
        Grow(cells, start + static_cast<std::size_t>(size));
        lumps.emplace_back(taken.data() + start, taken.size() - start);
    }
    if (numbers.size() > MostKept) numbers = {};
    return lumps;
}

void FragmentClustering::Index(RemovedVoxelBuffer cells)
{
    const RemovedVoxelSummary summary = RemovedVoxelReductions::Summarize(cells);
    const IVec3 size = summary.BoundsSize;
    const double places = (size.x + 2.0) * (size.y + 2.0) * (size.z + 2.0);
    if (places > std::numeric_limits<int>::max())
        throw InvalidOperationError(fmt::format("Fragment bounds are too large: {}x{}x{}.", size.x, size.y, size.z));
    // The rim lets Grow look at the neighbours of an edge cell without a bounds test. Bounds of
    // 4x3x2 give rows of 6, layers of 30 and 120 places; a cell at BoundsMin has place 37.
    origin = summary.BoundsMin - IVec3(1);
    rowLength = size.x + 2;
    layerLength = rowLength * (size.y + 2);
    numbers.assign(static_cast<std::size_t>(places), 0);
    int number = 0;
    for (const RemovedVoxel& cell : cells)
        numbers[static_cast<std::size_t>(PlaceOf(cell))] = ++number;
}

int FragmentClustering::PlaceOf(const RemovedVoxel& cell) const
{
    return (cell.X - origin.x) + (cell.Y - origin.y) * rowLength + (cell.Z - origin.z) * layerLength;
}

/// Takes the neighbours of what was taken first, each time beginning on another side, until so many are taken.
void FragmentClustering::Grow(RemovedVoxelBuffer cells, std::size_t size)
{
    const std::array sides{1, -1, rowLength, -rowLength, layerLength, -layerLength};
    // `taken` is also the queue. It starts at the lump's first cell, which Split has just added,
    // and runs out early when no free neighbours are left.
    for (std::size_t next = taken.size() - 1; taken.size() < size && next < taken.size(); next++)
    {
        const int place = PlaceOf(taken[next]);
        const unsigned first = Choose(6);
        for (unsigned i = 0; i < 6 && taken.size() < size; i++)
            Take(cells, place + sides[(first + i) % 6]);
        Draw();
    }
}

void FragmentClustering::Take(RemovedVoxelBuffer cells, int place)
{
    if (const int number = std::exchange(numbers[static_cast<std::size_t>(place)], 0); number > 0)
        taken.push_back(cells[static_cast<std::size_t>(number) - 1]);
}

unsigned FragmentClustering::Choose(unsigned count) const
{
    // Scales the state to 0 up to count - 1: a state of 2^31 and a count of 6 give 3.
    return static_cast<unsigned>(static_cast<std::uint64_t>(random) * count >> 32);
}

void FragmentClustering::Draw()
{
    // A xorshift step. It can't leave 0, so a seed of 0 would make each choice 0.
    random ^= random << 13;
    random ^= random >> 17;
    random ^= random << 5;
}

} // namespace Cindrel
