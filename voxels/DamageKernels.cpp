/*
 * Takes solid cells out of a voxel grid and tints those that remain around the hole. Two jobs work
 * on a sphere about a cell, one of them with a coloured shell; the third follows the surface
 * inwards from layer to layer. Each appends the removed cells with their old values to Result and
 * sets them to zero, which means empty, before any colour is applied. The bounds that come back
 * concern the colour alone, so the removed cells must be learnt from Result. A mask of protected
 * cells is turned into a filter type once for each run.
 */
#include "voxels/DamageKernels.h"

#include "voxels/Voxel.h"
#include "voxels/VoxelBitMask.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

constexpr float PerChannel = 0.003921569f; // 1 / 255

struct NoVoxelProtectionFilter
{
    static bool IsProtected(std::int64_t) { return false; }
};

struct VoxelSupportMaskFilter
{
    std::span<const std::uint64_t> mask;

    // One bit for each cell, in the order of the grid's own index.
    bool IsProtected(std::int64_t cell) const { return IsBitSet(mask, static_cast<int>(cell)); }
};

/// Calls work(filter) with the filter that the mask asks for, so that unprotected grids pay nothing.
template <class Work>
auto WithFilter(std::span<const std::uint64_t> mask, Work work)
{
    // Both branches must return the same type, since they are one expression. An empty mask means
    // that nothing is protected.
    return mask.empty() ? work(NoVoxelProtectionFilter{}) : work(VoxelSupportMaskFilter{mask});
}

/// The largest integer whose square isn't above the value.
std::int64_t RootOf(std::int64_t value)
{
    // The root in double can be off by one for large values, so the loops below set it right in
    // whole numbers: 24 gives 4, 25 gives 5. The value mustn't be negative.
    auto root = static_cast<std::int64_t>(std::sqrt(static_cast<double>(value)));
    while (root * root > value)
        root--;
    while ((root + 1) * (root + 1) <= value)
        root++;
    return root;
}

// Both ends belong to it; First above Last means that it is empty.
struct Span
{
    std::int64_t First, Last;
};

// In 64 bits, so that the sum can't overflow. Centre -2 with extent 5 in 16 cells gives 0 to 3;
// centre 20 with extent 3 gives 17 to 15, which is empty.
Span Clip(std::int64_t center, std::int64_t extent, int size)
{
    return {std::max<std::int64_t>(center - extent, 0), std::min<std::int64_t>(center + extent, size - 1)};
}

template <class Filter>
void RemoveSphere(int radius, IVec3 point, const VoxelGrid& grid, const NativeList<RemovedVoxel>& result, Filter filter)
{
    // A radius of 0 still takes the cell at the point itself.
    if (radius < 0) return;
    const std::int64_t r = radius, r2 = r * r;
    const Span zs = Clip(point.z, r, grid.SizeZ), ys = Clip(point.y, r, grid.SizeY);
    for (std::int64_t z = zs.First; z <= zs.Last; z++)
        for (std::int64_t y = ys.First; y <= ys.Last; y++)
        {
            // What the square of the radius leaves for x. With radius 5 and a row 3 away in z, 16
            // is left, so x reaches 4 to each side. Whole numbers keep this exact, and cells right
            // at the radius go too.
            const std::int64_t rest = r2 - (z - point.z) * (z - point.z) - (y - point.y) * (y - point.y);
            if (rest < 0) continue;
            const Span xs = Clip(point.x, RootOf(rest), grid.SizeX);
            if (xs.First > xs.Last) continue;
            // Room for the whole row; a cell that doesn't count is overwritten by the next.
            const int start = result.Length();
            result.Resize(start + static_cast<int>(xs.Last - xs.First) + 1);
            // Fetched after Resize, which can move the list in memory.
            RemovedVoxel* removed = result.begin() + start;
            const std::int64_t row = grid.SizeX * (y + grid.SizeY * z);
            std::uint32_t* cells = grid.NativeArray.Data() + row;
            for (std::int64_t x = xs.First; x <= xs.Last; x++)
            {
                const std::uint32_t voxel = cells[x];
                const bool goes = voxel != 0 && !filter.IsProtected(row + x);
                *removed = {static_cast<int>(x), static_cast<int>(y), static_cast<int>(z), voxel};
                // Moves on by one or not at all, which spares a branch in the innermost loop.
                removed += goes;
                cells[x] = goes ? 0 : voxel;
            }
            // Cuts off the room that protected and empty cells didn't use.
            result.Resize(static_cast<int>(removed - result.begin()));
        }
}

/// Rounds to the nearest integer, halves to the even one. Right for the small numbers that channels are.
std::uint32_t RoundChannel(float value)
{
    constexpr float magic = 12582912; // 1.5 * 2^23: what follows the point drops out of the mantissa
    // Between 2^23 and 2^24 floats are whole numbers, so 99.6 + 12582912 becomes 12583012, whose
    // lowest byte is 100. The value must lie within 0 to 255, for 256 would come out as 0.
    return __builtin_bit_cast(std::uint32_t, value + magic) & 0xFF;
}

struct Tint
{
    // Stored less one, so that weight 0 gives the factor 1 and weight 1 the full fill colour. A
    // fill of 51 is kept as -0.8; at weight 0.5 the factor is 0.6, and a channel of 200 becomes
    // 120.
    explicit Tint(Color32 fill)
        : red(static_cast<float>(fill.r) * PerChannel - 1), green(static_cast<float>(fill.g) * PerChannel - 1),
          blue(static_cast<float>(fill.b) * PerChannel - 1)
    {}

    std::uint32_t Apply(std::uint32_t voxel, float weight) const
    {
        const std::uint32_t r = RoundChannel((red * weight + 1) * static_cast<float>(static_cast<int>(voxel >> 24)));
        const std::uint32_t g =
            RoundChannel((green * weight + 1) * static_cast<float>(static_cast<int>(voxel >> 16 & 255)));
        const std::uint32_t b =
            RoundChannel((blue * weight + 1) * static_cast<float>(static_cast<int>(voxel >> 8 & 255)));
        const std::uint32_t color = r << 24 | g << 16 | b << 8;
        // The lowest byte is kept. If the colour turns black, 64 is set in it, so that a solid
        // cell can't become 0 and vanish. For the same reason an empty voxel would come out as 64,
        // so callers must leave empty cells alone.
        return color | (voxel & 255) | (color == 0 ? 64 : 0);
    }

    float red, green, blue;
};

bool IsWhite(Color32 color)
{
    return color.r == 255 && color.g == 255 && color.b == 255;
}

/// Cells that `extent` reaches from `center`, at least one at the grid's nearer end.
Span ShellSpan(int center, float extent, int size)
{
    // Limits the float before the cast, as one beyond the range of the integer has no defined
    // result. Unlike Clip this gives no empty span: centre 20 with extent 2 in 16 cells is 15 to
    // 15.
    const auto at = [size](float cell) -> std::int64_t {
        if (cell <= 0) return 0;
        if (cell >= static_cast<float>(size - 1)) return size - 1;
        return static_cast<std::int64_t>(cell);
    };
    return {at(static_cast<float>(center) - extent), at(static_cast<float>(center) + extent)};
}

} // namespace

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
    // Result may already hold cells of earlier jobs, so only growth shows that this one removed
    // something.
    const int start = Result.Length();
    WithFilter(SupportMask, [this](auto filter) { RemoveSphere(Radius, LocalPoint, Voxels, Result, filter); });
    // White multiplies by one and would change nothing. A FillDistance that is no number fails the
    // first comparison.
    const bool fills = FillDistance > 0 && std::isfinite(FillDistance) && !IsWhite(FillColor);
    return fills && Result.Length() > start ? FillShell() : DamageMutationBounds();
}

DamageMutationBounds DamageAndFillVoxelsJob::FillShell() const
{
    const float inner = static_cast<float>(Radius), outer = FillDistance + inner;
    // A finite outer radius can still have an infinite square; the shell is then treated as
    // endless.
    const float inner2 = inner * inner, outer2 = outer * outer;
    const bool isEndless = std::isinf(outer2);
    // A small distance on a large radius can be lost in rounding, which would lead to a division
    // by zero below.
    if (!isEndless && !(outer2 - inner2 > 0)) return {};
    const float perSquare = 1 / (outer2 - inner2);
    // For the endless shell: dividing twice by outer keeps a small number where one division by
    // its infinite square would give zero. The scale brings the weight to 1 at the edge of the
    // hole.
    const float reciprocal2 = 1 / outer * (1 / outer), endlessScale = 1 / (1 - inner2 * reciprocal2);
    const Tint tint(FillColor);

    // The squared distance to the corner of the grid that lies farthest from the point. If the
    // shell reaches that, rows needn't be cut to its curve.
    float farthest2 = 0;
    for (int axis = 0; axis < 3; axis++)
    {
        const int size = axis == 0 ? Voxels.SizeX : axis == 1 ? Voxels.SizeY : Voxels.SizeZ;
        const float away = std::max(std::abs(static_cast<float>(LocalPoint[axis])),
                                    std::abs(static_cast<float>(size - 1) - static_cast<float>(LocalPoint[axis])));
        farthest2 += away * away;
    }
    const bool coversGrid = outer2 >= farthest2;
    // The largest whole step that stays short of outer: 4 for 5, but 5 for 5.2. Cells exactly at
    // outer would have weight 0.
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
            // What lies within the inner radius isn't coloured, so protected cells that survived
            // there keep their colour.
            const bool counts = voxel != 0 && distance2 > inner2 && (isEndless || distance2 < outer2);
            // Falls with the square of the distance. Radius 3 and FillDistance 2 give the squares
            // 9 and 25; a cell at squared distance 16 gets 9 / 16, about 0.56.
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
                if (!(outer2 - height2 > 0)) continue;
                const float half = std::ceil(std::sqrt(outer2 - height2)) - 1;
                // Up to 2^31 the reach fits the whole numbers of Clip; beyond that ShellSpan
                // limits it as a float.
                xs = outer <= 2147483648.f ? Clip(LocalPoint.x, static_cast<std::int64_t>(half), Voxels.SizeX)
                                           : ShellSpan(LocalPoint.x, std::max(0.f, half), Voxels.SizeX);
            }
            std::uint32_t* cells = Voxels.NativeArray.Data() + Voxels.SizeX * (y + Voxels.SizeY * z);
            if (inner2 - height2 >= 0)
            {
                // The row crosses the hole: one side of it, then the other.
                const auto hole = static_cast<std::int64_t>(std::floor(std::sqrt(inner2 - height2)));
                fill(cells, xs.First, std::min(xs.Last, LocalPoint.x - hole - 1), height2);
                // The fill after this block then does the far side, or the whole row if there was
                // no hole in it.
                xs.First = std::max(xs.First, LocalPoint.x + hole + 1);
            }
            fill(cells, xs.First, xs.Last, height2);
        }
    const auto corner = [](std::int64_t x, std::int64_t y, std::int64_t z) {
        return IVec3(static_cast<int>(x), static_cast<int>(y), static_cast<int>(z));
    };
    // The box of the whole shell, hole included, both corners belonging to it. It isn't narrowed
    // to cells that changed.
    return {corner(around.First, ys.First, zs.First), corner(around.Last, ys.Last, zs.Last)};
}

namespace
{

/// One run of surface damage: the job, its scratch memory and its protection.
template <class Filter>
class SurfaceDamage
{
public:
    // The scratch vectors are borrowed, so their memory serves the next run. Depth holds 0 for an
    // unvisited cell and layer + 1 otherwise. Frontier is both the queue and the list of visited
    // cells. Steps lead to the next cell along an axis: 1, 10 and 80 for a region of 10 by 8 by 6.
    SurfaceDamage(const SurfaceDepthDamageVoxelsJob& job, SurfaceDepthDamageVoxelsJob::Scratch& scratch, Filter filter)
        : job(job), grid(job.Voxels), depth(scratch.Depth), frontier(scratch.Frontier), filter(filter),
          radius2(static_cast<float>(job.Radius) * static_cast<float>(job.Radius)),
          steps{1, job.RoiSize.x, job.RoiSize.x * job.RoiSize.y}
    {}

    DamageMutationBounds Run()
    {
        const int start = job.Result.Length();
        const bool surfaceOnly = job.PenetrationDepth < 1.5f; // deeper layers begin there
        FindSurface(surfaceOnly);
        const std::size_t seeds = frontier.size();
        // A layer n has its middle n + 0.5 below the surface. With a PenetrationDepth of 2.6 the
        // walk takes in layers 0, 1 and 2, and stops as 3.5 is too deep.
        if (seeds > 0 && !surfaceOnly)
            Spread(
                job.DamageRoiMin, job.DamageRoiSize,
                [&](int next) { return static_cast<float>(next) + 0.5f <= job.PenetrationDepth; },
                [&](IVec3 cell) { return DistanceTo(cell) <= radius2; });
        // If only the surface is concerned, FindSurface has already taken its cells. Without any
        // surface in reach, Select falls back to a ball around the centre.
        if (seeds > 0 ? !surfaceOnly : job.PenetrationDepth > 0) Select(seeds > 0);

        // Made once nothing more is added to Result, as growth could move its memory.
        const std::span<const RemovedVoxel> selected =
            std::span<const RemovedVoxel>(job.Result).subspan(static_cast<std::size_t>(start));
        if (!job.ApplyColorFill)
        {
            Clear(selected);
            return {};
        }
        if (selected.empty())
        {
            // The colour starts from the surface that was too hard.
            for (std::size_t i = seeds; i < frontier.size(); i++)
                depth[frontier[i]] = 0;
            // The surface cells came first into the frontier, so cutting it to their number leaves
            // just them, still marked as layer 0.
            frontier.resize(seeds);
        }
        else
        {
            // A mark is set together with an entry in the frontier, so this clears them all
            // without going over the region.
            for (const int cell : frontier)
                depth[cell] = 0;
            frontier.clear();
            // Before the neighbours are visited: Visit passes over empty cells, so the colour
            // starts from those left around the hole.
            Clear(selected);
            for (const RemovedVoxel& removed : selected)
                ForNeighbours(removed.Position(), job.RoiMin, job.RoiSize,
                              [&](IVec3 cell, int index) { Visit(cell, index, 0); });
        }
        // A FillDistance of 3 colours layers 0, 1 and 2. The walk goes through solid cells only,
        // so colour doesn't leap over a gap.
        Spread(
            job.RoiMin, job.RoiSize, [&](int next) { return job.FillDistance > static_cast<float>(next); },
            [](IVec3) { return true; });
        return Paint();
    }

private:
    int IndexOf(IVec3 cell) const
    {
        const IVec3 local = cell - job.RoiMin;
        return local.x + job.RoiSize.x * (local.y + job.RoiSize.y * local.z);
    }

    // Undoes IndexOf. In a region of 10 by 8 by 6, index 237 is row 23 with x 7, thus y 7 and z 2,
    // counted from RoiMin.
    IVec3 CellAt(int index) const
    {
        const int row = index / job.RoiSize.x;
        return job.RoiMin + IVec3(index % job.RoiSize.x, row % job.RoiSize.y, row / job.RoiSize.y);
    }

    std::uint32_t& VoxelAt(IVec3 cell) const { return grid(cell.x, cell.y, cell.z); }

    // Squared, and measured to the middle of the cell.
    float DistanceTo(IVec3 cell) const
    {
        const Vec3 away = Vec3(cell) + Vec3(0.5f) - job.LocalCenter;
        return away.x * away.x + away.y * away.y + away.z * away.z;
    }

    static bool IsInside(IVec3 cell, IVec3 min, IVec3 size)
    {
        const IVec3 local = cell - min;
        return local.x >= 0 && local.y >= 0 && local.z >= 0 && local.x < size.x && local.y < size.y && local.z < size.z;
    }

    /// visit(cell, scratch index) for those of the six that lie in the region.
    template <class Each>
    void ForNeighbours(IVec3 cell, IVec3 min, IVec3 size, Each visit) const
    {
        const int index = IndexOf(cell);
        for (int axis = 0; axis < 3; axis++)
            for (const int direction : {-1, 1})
            {
                IVec3 next = cell;
                next[axis] += direction;
                if (IsInside(next, min, size)) visit(next, index + direction * steps[axis]);
            }
    }

    bool IsSurface(IVec3 cell) const
    {
        const IVec3 last(grid.SizeX - 1, grid.SizeY - 1, grid.SizeZ - 1);
        // The border of the grid counts as surface. Leaving here also keeps the six reads below
        // within the grid.
        if (cell.x == 0 || cell.y == 0 || cell.z == 0 || cell.x == last.x || cell.y == last.y || cell.z == last.z)
            return true;
        const std::uint32_t* voxel = &VoxelAt(cell);
        const std::ptrdiff_t row = grid.SizeX, layer = row * grid.SizeY;
        return !voxel[-1] || !voxel[1] || !voxel[-row] || !voxel[row] || !voxel[-layer] || !voxel[layer];
    }

    /// Inside the ellipsoid that the damage hollows out, at this depth below the surface.
    bool IsReached(float distance2, double materialDepth2) const
    {
        const double depth2 = static_cast<double>(job.PenetrationDepth) * job.PenetrationDepth;
        const double wide2 = static_cast<double>(job.Radius) * job.Radius;
        // An ellipsoid without its divisions, so zeros do no harm. On flat ground with the centre
        // at the surface it reaches Radius sideways and PenetrationDepth down. For 5 and 2 at
        // depth 1.5 it asks 100 >= 4 * distance2 + 47.25, so distance2 may be up to about 13.2.
        return depth2 * wide2 >= distance2 * depth2 + (wide2 - depth2) * materialDepth2;
    }

    // Only notes the cell. It stays in the grid until Clear, so IsSurface sees unbroken material
    // for the whole pass. Protected cells aren't noted, yet the walk still leads through them.
    void Take(IVec3 cell) const
    {
        if (!filter.IsProtected(grid.CoordToIndex(cell.x, cell.y, cell.z)))
            job.Result.Add({cell.x, cell.y, cell.z, VoxelAt(cell)});
    }

    void Clear(std::span<const RemovedVoxel> removed) const
    {
        for (const RemovedVoxel& voxel : removed)
            VoxelAt(voxel.Position()) = 0;
    }

    void Visit(IVec3 cell, int index, int layer)
    {
        // Marking a cell as it enters keeps it from entering twice.
        if (depth[index] || !VoxelAt(cell)) return;
        depth[index] = layer + 1;
        frontier.push_back(index);
    }

    template <class Each>
    void ForRegion(IVec3 min, IVec3 size, Each visit) const
    {
        for (int z = min.z; z < min.z + size.z; z++)
            for (int y = min.y; y < min.y + size.y; y++)
            {
                // Indices count from RoiMin, so the damage region must lie within the larger one,
                // and each row needs its own start.
                int index = IndexOf({min.x, y, z});
                for (int x = min.x; x < min.x + size.x; x++, index++)
                    visit(IVec3(x, y, z), index);
            }
    }

    void FindSurface(bool surfaceOnly)
    {
        frontier.clear();
        depth.assign(static_cast<std::size_t>(job.RoiSize.x) * job.RoiSize.y * job.RoiSize.z, 0);
        ForRegion(job.DamageRoiMin, job.DamageRoiSize, [&](IVec3 cell, int index) {
            if (!VoxelAt(cell)) return;
            const float distance2 = DistanceTo(cell);
            if (!(distance2 <= radius2) || !IsSurface(cell)) return;
            Visit(cell, index, 0);
            // The middle of a surface cell is 0.5 deep, hence 0.25 as the square. A smaller
            // PenetrationDepth takes nothing.
            if (surfaceOnly && job.PenetrationDepth >= 0.5f && IsReached(distance2, 0.25)) Take(cell);
        });
    }

    /// From all of the frontier at once, layer by layer, as far as both conditions allow.
    template <class GoesOn, class Holds>
    void Spread(IVec3 min, IVec3 size, GoesOn goesOn, Holds holds)
    {
        // By index, because Visit appends to the frontier during the loop. Cells come out in the
        // order they went in, so a cell gets the fewest steps that lead to it.
        for (std::size_t i = 0; i < frontier.size(); i++)
        {
            const int next = depth[frontier[i]];
            if (!goesOn(next)) continue;
            ForNeighbours(CellAt(frontier[i]), min, size, [&](IVec3 cell, int index) {
                if (!depth[index] && holds(cell)) Visit(cell, index, next);
            });
        }
    }

    void Select(bool hasSurface) const
    {
        const float deep2 = job.PenetrationDepth * job.PenetrationDepth;
        ForRegion(job.DamageRoiMin, job.DamageRoiSize, [&](IVec3 cell, int index) {
            if (!hasSurface)
            {
                // With no surface found, PenetrationDepth serves as the radius of a ball.
                if (VoxelAt(cell) && DistanceTo(cell) <= deep2) Take(cell);
                return;
            }
            if (!depth[index]) return;
            const float materialDepth = static_cast<float>(depth[index] - 1) + 0.5f;
            if (materialDepth <= job.PenetrationDepth &&
                IsReached(DistanceTo(cell), static_cast<double>(materialDepth) * materialDepth))
                Take(cell);
        });
    }

    DamageMutationBounds Paint() const
    {
        constexpr int most = std::numeric_limits<int>::max(), least = std::numeric_limits<int>::min();
        // Begins inside out, so Min stays above Max if no cell changes.
        DamageMutationBounds changed{IVec3(most), IVec3(least)};
        const Tint tint(job.FillColor);
        for (const int index : frontier)
        {
            const IVec3 cell = CellAt(index);
            std::uint32_t& voxel = VoxelAt(cell);
            if (!voxel) continue;
            // Layer 0 gets full weight. With a FillDistance of 4, layer 2 has part 0.5 and weight
            // 0.75.
            const float part = static_cast<float>(depth[index] - 1) / job.FillDistance;
            float weight = 1 - part * part;
            weight = weight < 1 ? weight : 1;
            weight = weight > 0 ? weight : 0;
            const std::uint32_t tinted = tint.Apply(voxel, weight);
            // Unlike FillShell, this widens the bounds only for cells whose value changes.
            if (tinted == voxel) continue;
            voxel = tinted;
            changed.Min = Min(changed.Min, cell);
            changed.Max = Max(changed.Max, cell);
        }
        return changed;
    }

    const SurfaceDepthDamageVoxelsJob& job;
    const VoxelGrid& grid;
    std::vector<int>& depth;
    std::vector<int>& frontier;
    Filter filter;
    float radius2;
    int steps[3];
};

} // namespace

DamageMutationBounds SurfaceDepthDamageVoxelsJob::Execute(Scratch& scratch) const
{
    // Runs at the same time need a Scratch each, since both of its vectors are written.
    return WithFilter(SupportMask, [&](auto filter) { return SurfaceDamage(*this, scratch, filter).Run(); });
}

} // namespace Cindrel
