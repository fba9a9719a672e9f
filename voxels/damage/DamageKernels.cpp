/*
 * Cuts a ball of cells out of a grid and tints the solid cells around it. Both jobs choose a
 * filter from the support mask and go through RemoveSphere, which clips the ball to the grid and
 * takes it row by row, on several workers if it is large. DamageAndFillVoxelsJob then runs
 * FillShell, but only if cells were removed. FillShell reads the grid after the removal, so
 * emptied cells are already 0 and stay so.
 */
#include "voxels/damage/DamageKernels.h"

#include "engine/jobs/Jobs.h"
#include "voxels/damage/DamageTools.h"

#include <algorithm>
#include <cmath>

namespace Cindrel
{

using namespace Engine;

namespace
{

/// The largest integer whose square isn't above the value.
std::int64_t RootOf(std::int64_t value)
{
    // The root of a double may be off by rounding for large values, so the loops correct it: 24
    // gives 4 and 25 gives 5. The value mustn't be negative; RemoveLayers skips such rows before
    // it asks.
    auto root = static_cast<std::int64_t>(std::sqrt(static_cast<double>(value)));
    while (root * root > value)
        root--;
    while ((root + 1) * (root + 1) <= value)
        root++;
    return root;
}

// Both ends belong to it, and a First above Last means that it is empty.
struct Span
{
    std::int64_t First, Last;
};

Span Clip(std::int64_t center, std::int64_t extent, int size)
{
    // A range wholly outside comes out empty: center -5 with extent 3 in 10 cells gives 0 to -2.
    // The sums are 64-bit, so a huge radius doesn't overflow them.
    return {std::max<std::int64_t>(center - extent, 0), std::min<std::int64_t>(center + extent, size - 1)};
}

/// The part of a ball that lies in some layers.
template <class Filter>
void RemoveLayers(Span zs, int radius, IVec3 point, const VoxelGrid& grid, const NativeList<RemovedVoxel>& result,
                  Filter filter)
{
    // In 64 bits, since the square of a radius of 50,000 is already too large for an int.
    const std::int64_t r = radius, r2 = r * r;
    const Span ys = Clip(point.y, r, grid.SizeY);
    for (std::int64_t z = zs.First; z <= zs.Last; z++)
        for (std::int64_t y = ys.First; y <= ys.Last; y++)
        {
            // What is left of the squared radius for x. With radius 5 and a row 3 cells away, 25 -
            // 9 = 16, so the row reaches 4 cells to each side.
            const std::int64_t rest = r2 - (z - point.z) * (z - point.z) - (y - point.y) * (y - point.y);
            if (rest < 0) continue;
            const Span xs = Clip(point.x, RootOf(rest), grid.SizeX);
            if (xs.First > xs.Last) continue;
            TakeFromRow(grid, static_cast<int>(xs.First), static_cast<int>(xs.Last), static_cast<int>(y),
                        static_cast<int>(z), result, filter);
        }
}

template <class Filter>
struct RemoveSliceJob
{
    static constexpr int Layers = 4;

    void Execute(int slice) const
    {
        // The last slice may be thinner: layers 10 to 20 give 10 to 13, 14 to 17 and 18 to 20.
        const std::int64_t first = Zs.First + Layers * slice;
        RemoveLayers({first, std::min(first + Layers - 1, Zs.Last)}, Radius, Point, Voxels, Results[slice], Protection);
    }

    Span Zs;
    int Radius;
    IVec3 Point;
    VoxelGrid Voxels;
    std::span<const NativeList<RemovedVoxel>> Results;
    Filter Protection;
};

/// Workers share large balls among them, and their lists are joined in order.
template <class Filter>
void RemoveSphere(int radius, IVec3 point, const VoxelGrid& grid, const NativeList<RemovedVoxel>& result, Filter filter)
{
    constexpr int largeRadius = 64;
    // The point may lie outside the grid. Then this span can be empty, and nothing is removed.
    const Span zs = Clip(point.z, radius, grid.SizeZ);
    if (radius < 0 || zs.First > zs.Last) return;
    if (radius <= largeRadius) return RemoveLayers(zs, radius, point, grid, result, filter);

    using Job = RemoveSliceJob<Filter>;
    // Each slice has a list of its own, so workers don't append to the same one. Joined by index,
    // they keep the order z, y, x whichever worker ends first. A whole ball of radius 65 has 131
    // layers and so 33 lists.
    std::vector<NativeList<RemovedVoxel>> parts;
    for (std::int64_t z = zs.First; z <= zs.Last; z += Job::Layers)
        parts.emplace_back(0);
    Jobs::ScheduleFor(Job{zs, radius, point, grid, parts, filter}, static_cast<int>(parts.size()), 1).Complete();
    for (const NativeList<RemovedVoxel>& part : parts)
        result.AddRange(part);
}

/// Cells that `extent` reaches from `center`, at least one at the grid's nearer end.
Span ShellSpan(int center, float extent, int size)
{
    // Limits are tested before the cast, because a float outside the integer's range can't be
    // converted. Center 20 with extent 3 in 10 cells gives 9 to 9, not an empty span.
    const auto at = [size](float cell) -> std::int64_t {
        if (cell <= 0) return 0;
        if (cell >= static_cast<float>(size - 1)) return size - 1;
        return static_cast<std::int64_t>(cell);
    };
    return {at(static_cast<float>(center) - extent), at(static_cast<float>(center) + extent)};
}

} // namespace

bool HasFill(Color32 color, float distance)
{
    // Alpha isn't looked at. A distance that is no number already fails the first comparison.
    const bool isWhite = color.r == 255 && color.g == 255 && color.b == 255;
    return distance > 0 && std::isfinite(distance) && !isWhite;
}

std::uint32_t TintVoxel(std::uint32_t voxel, Color32 fill, float weight)
{
    return Tint(fill).Apply(voxel, weight);
}

void DamageVoxelsJob::Execute() const
{
    WithFilter(SupportMask, [this](auto filter) { RemoveSphere(Radius, LocalPoint, Voxels, Result, filter); });
}

DamageMutationBounds DamageAndFillVoxelsJob::Execute() const
{
    // The list may already hold cells from before, so growth is what counts, not whether it is
    // empty.
    const int start = Result.Length();
    WithFilter(SupportMask, [this](auto filter) { RemoveSphere(Radius, LocalPoint, Voxels, Result, filter); });
    return HasFill(FillColor, FillDistance) && Result.Length() > start ? FillShell() : DamageMutationBounds();
}

DamageMutationBounds DamageAndFillVoxelsJob::FillShell() const
{
    // The weight falls linearly with the squared distance, from 1 at the hole's wall to 0 at the
    // outer radius. Radius 3 and FillDistance 2 give squares 9 and 25, so a cell 4 away gets (25 -
    // 16) / 16 = 0.5625.
    const float inner = static_cast<float>(Radius), outer = FillDistance + inner;
    const float inner2 = inner * inner, outer2 = outer * outer;
    // The square of a very large radius overflows to infinity. The same slope is then worked out
    // from reciprocals, with both parts divided by the outer square.
    const bool isEndless = std::isinf(outer2);
    // With a huge radius a small distance is lost in rounding: 20,000,000 + 0.5 is 20,000,000 as a
    // float. There is no shell then, and the division below would be by zero.
    if (!isEndless && !(outer2 - inner2 > 0)) return {};
    const float perSquare = 1 / (outer2 - inner2);
    const float reciprocal2 = 1 / outer * (1 / outer), endlessScale = 1 / (1 - inner2 * reciprocal2);
    const Tint tint(FillColor);

    float farthest2 = 0;
    for (int axis = 0; axis < 3; axis++)
    {
        const int size = axis == 0 ? Voxels.SizeX : axis == 1 ? Voxels.SizeY : Voxels.SizeZ;
        // The distance to the farther end of the axis: point 2 in 10 cells gives 7. Their squares
        // add up to the farthest corner, and if even that is in reach, no row needs its own
        // limits.
        const float away = std::max(std::abs(static_cast<float>(LocalPoint[axis])),
                                    std::abs(static_cast<float>(size - 1) - static_cast<float>(LocalPoint[axis])));
        farthest2 += away * away;
    }
    const bool coversGrid = outer2 >= farthest2;
    // A cell exactly at the outer radius would weigh 0, so it is left out: radii 4.5 and 5 both
    // give 4.
    const float extent = std::max(0.f, std::ceil(outer) - 1);
    const Span zs = coversGrid ? Span{0, Voxels.SizeZ - 1} : ShellSpan(LocalPoint.z, extent, Voxels.SizeZ);
    const Span ys = coversGrid ? Span{0, Voxels.SizeY - 1} : ShellSpan(LocalPoint.y, extent, Voxels.SizeY);
    const Span around = coversGrid ? Span{0, Voxels.SizeX - 1} : ShellSpan(LocalPoint.x, extent, Voxels.SizeX);

    const auto fill = [&](std::uint32_t* cells, std::int64_t first, std::int64_t last, float height2) {
        for (std::int64_t x = first; x <= last; x++)
        {
            const float dx = static_cast<float>(static_cast<int>(x)) - static_cast<float>(LocalPoint.x);
            const float distance2 = dx * dx + height2;
            const std::uint32_t voxel = cells[x];
            // Cells inside the ball that the support mask kept keep their colour as well, because
            // they aren't beyond the inner radius.
            const bool counts = voxel != 0 && distance2 > inner2 && (isEndless || distance2 < outer2);
            float weight = isEndless ? (1 - distance2 * reciprocal2) * endlessScale : (outer2 - distance2) * perSquare;
            weight = weight < 1 ? weight : 1; // also when it is no number
            weight = weight > 0 ? weight : 0;
            const std::uint32_t tinted = tint.Apply(voxel, weight);
            cells[x] = counts ? tinted : voxel;
        }
    };
    for (std::int64_t z = zs.First; z <= zs.Last; z++)
        for (std::int64_t y = ys.First; y <= ys.Last; y++)
        {
            const float dz = static_cast<float>(static_cast<int>(z)) - static_cast<float>(LocalPoint.z);
            const float dy = static_cast<float>(static_cast<int>(y)) - static_cast<float>(LocalPoint.y);
            const float height2 = dz * dz + dy * dy;
            Span xs{0, Voxels.SizeX - 1};
            if (!coversGrid)
            {
                // The row passes outside the ball, and the root below would be of a negative
                // number.
                if (!(outer2 - height2 > 0)) continue;
                const float half = std::ceil(std::sqrt(outer2 - height2)) - 1;
                // Clip may leave the row empty. ShellSpan gives at least one cell, which the
                // distance test in `fill` then judges.
                xs = outer <= 2147483648.f ? Clip(LocalPoint.x, static_cast<std::int64_t>(half), Voxels.SizeX)
                                           : ShellSpan(LocalPoint.x, std::max(0.f, half), Voxels.SizeX);
            }
            // Cells lie with x fastest, then y, then z. As y and z are 64-bit, so is the whole
            // index.
            std::uint32_t* cells = Voxels.NativeArray.Data() + Voxels.SizeX * (y + Voxels.SizeY * z);
            if (inner2 - height2 >= 0)
            {
                // The row crosses the hole: one side of it, then the other.
                const auto hole = static_cast<std::int64_t>(std::floor(std::sqrt(inner2 - height2)));
                // With radius 3 and a row 1 away, the root of 8 gives a hole of 2: the left side
                // ends 3 cells before the centre, and the right one starts 3 after it.
                fill(cells, xs.First, std::min(xs.Last, LocalPoint.x - hole - 1), height2);
                xs.First = std::max(xs.First, LocalPoint.x + hole + 1);
            }
            fill(cells, xs.First, xs.Last, height2);
        }
    const auto corner = [](std::int64_t x, std::int64_t y, std::int64_t z) {
        return IVec3(static_cast<int>(x), static_cast<int>(y), static_cast<int>(z));
    };
    // This is the box that the shell can reach, not one drawn around the cells that were tinted,
    // so it may be larger than needed.
    return {corner(around.First, ys.First, zs.First), corner(around.Last, ys.Last, zs.Last)};
}

} // namespace Cindrel
