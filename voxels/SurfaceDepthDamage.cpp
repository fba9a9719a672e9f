#include "voxels/DamageKernels.h"
#include "voxels/DamageTools.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

/// Bits from `first` to `last`, as far as they lie in this word of their row.
std::uint64_t RangeBits(int first, int last, int word)
{
    first = std::max(first - 64 * word, 0);
    last = std::min(last - 64 * word, 63);
    return first > last ? 0 : ~std::uint64_t(0) << first & ~std::uint64_t(0) >> (63 - last);
}

/// One run of surface damage. It works on sets of cells, each cell a bit in a row along x, and so takes whole layers at
/// a time. The sets cover the region with a border around it: every cell inside has neighbours.
template <class Filter>
class SurfaceDamage
{
public:
    SurfaceDamage(const SurfaceDepthDamageVoxelsJob& job, std::vector<std::uint64_t>& memory, Filter filter)
        : job(job), grid(job.Voxels), filter(filter), origin(job.RoiMin - IVec3(1)), size(job.RoiSize + IVec3(2)),
          words(GetBitWordCount(size.x)), plane(words * size.y),
          radius2(static_cast<float>(job.Radius) * static_cast<float>(job.Radius))
    {
        const std::size_t count = static_cast<std::size_t>(plane) * static_cast<std::size_t>(size.z);
        memory.assign(6 * count, 0);
        std::uint64_t* next = memory.data();
        for (std::uint64_t** set : {&solid, &surface, &open, &layer, &grown, &taken})
            *set = std::exchange(next, next + count);
    }

    DamageMutationBounds Run()
    {
        FindSolid();
        if (FindSurface())
            TakeLayers();
        else if (job.PenetrationDepth > 0)
            TakeBall();
        const bool hasHole = Remove();
        if (!job.ApplyColorFill) return {};
        // The colour starts around the hole, or on a surface that was too hard.
        std::copy_n(hasHole ? taken : surface, static_cast<std::size_t>(plane) * size.z, layer);
        OpenForColor();
        if (hasHole) Spread();
        return PaintLayers();
    }

private:
    struct Span
    {
        int First, Last;
    };

    /// visit(the row's first word, y, z), in the order z, y.
    template <class Visit>
    void ForRows(IVec3 min, IVec3 extent, Visit visit) const
    {
        for (int z = min.z; z < min.z + extent.z; z++)
            for (int y = min.y; y < min.y + extent.y; y++)
                visit((z - origin.z) * plane + (y - origin.y) * words, y, z);
    }

    /// visit(x) for the bits of one word of a row.
    template <class Visit>
    void ForBits(std::uint64_t bits, int word, Visit visit) const
    {
        for (; bits; bits &= bits - 1)
            visit(origin.x + 64 * word + std::countr_zero(bits));
    }

    std::uint64_t BitsOf(Span xs, int word) const { return RangeBits(xs.First - origin.x, xs.Last - origin.x, word); }

    Span DamageSpan() const { return {job.DamageRoiMin.x, job.DamageRoiMin.x + job.DamageRoiSize.x - 1}; }

    float DistanceTo(int x, int y, int z) const
    {
        const Vec3 away = Vec3(IVec3(x, y, z)) + Vec3(0.5f) - job.LocalCenter;
        return away.x * away.x + away.y * away.y + away.z * away.z;
    }

    /// The cells of a row in the damage region whose squared distance suits, as all nearer ones do. They end about
    /// where it is `limit2`.
    template <class Suits>
    Span Within(int y, int z, double limit2, Suits suits) const
    {
        const auto [first, last] = DamageSpan();
        const Vec3 center = job.LocalCenter;
        const auto clamp = [](double x, int low, int high) {
            return static_cast<int>(std::clamp<double>(x, low, high));
        };
        const int nearest = clamp(std::floor(center.x), first, last);
        if (!suits(DistanceTo(nearest, y, z))) return {0, -1};
        const double dy = y + 0.5 - center.y, dz = z + 0.5 - center.z;
        const double half = std::sqrt(std::max(0.0, limit2 - dy * dy - dz * dz));
        Span found{clamp(center.x - half, first, nearest), clamp(center.x + half, nearest, last)};
        while (found.First > first && suits(DistanceTo(found.First - 1, y, z)))
            found.First--;
        while (!suits(DistanceTo(found.First, y, z)))
            found.First++;
        while (found.Last < last && suits(DistanceTo(found.Last + 1, y, z)))
            found.Last++;
        while (!suits(DistanceTo(found.Last, y, z)))
            found.Last--;
        return found;
    }

    // ---- Which cells go

    /// Outside the grid nothing is solid, so its faces are surface.
    void FindSolid()
    {
        const IVec3 min = Max(origin, IVec3(0));
        const IVec3 end = Min(origin + size, grid.Size());
        ForRows(min, end - min, [&](int row, int y, int z) {
            const std::uint32_t* const cells = &grid(0, y, z);
            for (int word = 0; word < words; word++)
            {
                const int start = origin.x + 64 * word, first = std::max(start, 0);
                const int count = std::min(start + 64, grid.SizeX) - first;
                if (count > 0) solid[row + word] = OccupiedBits(cells + first, count) << (first - start);
            }
        });
    }

    /// False when no exposed cell lies within the radius. Solid ones behind the surface are open to the damage.
    bool FindSurface()
    {
        std::uint64_t any = 0;
        ForRows(job.DamageRoiMin, job.DamageRoiSize, [&](int row, int y, int z) {
            const Span ball = Within(y, z, radius2, [this](float distance2) { return distance2 <= radius2; });
            for (int word = 0; word < words; word++)
            {
                const std::uint64_t* const at = solid + row + word;
                const std::uint64_t inner = (at[0] << 1 | at[-1] >> 63) & (at[0] >> 1 | at[1] << 63) & at[-words] &
                                            at[words] & at[-plane] & at[plane];
                const std::uint64_t reached = at[0] & BitsOf(ball, word);
                surface[row + word] = layer[row + word] = reached & ~inner;
                open[row + word] = reached & inner;
                any |= reached & ~inner;
            }
        });
        return any;
    }

    void TakeLayers()
    {
        const double depth2 = static_cast<double>(job.PenetrationDepth) * job.PenetrationDepth;
        const double wide2 = static_cast<double>(job.Radius) * job.Radius;
        bool goesOn = true;
        for (double materialDepth = 0.5; goesOn && materialDepth <= job.PenetrationDepth; materialDepth++)
        {
            // The damage hollows out an ellipsoid.
            const double lost = (wide2 - depth2) * (materialDepth * materialDepth);
            const auto isReached = [=](float distance2) { return depth2 * wide2 >= distance2 * depth2 + lost; };
            ForRows(job.DamageRoiMin, job.DamageRoiSize, [&](int row, int y, int z) {
                if (std::all_of(layer + row, layer + row + words, [](std::uint64_t bits) { return bits == 0; })) return;
                const Span reached = Within(y, z, wide2 - lost / depth2, isReached);
                for (int word = 0; word < words; word++)
                    taken[row + word] |= layer[row + word] & BitsOf(reached, word);
            });
            if (materialDepth + 1 <= job.PenetrationDepth) goesOn = Spread();
        }
    }

    void TakeBall()
    {
        const float deep2 = job.PenetrationDepth * job.PenetrationDepth;
        ForRows(job.DamageRoiMin, job.DamageRoiSize, [&](int row, int y, int z) {
            const Span ball = Within(y, z, deep2, [=](float distance2) { return distance2 <= deep2; });
            for (int word = 0; word < words; word++)
                taken[row + word] = solid[row + word] & BitsOf(ball, word);
        });
    }

    /// The next layer: open cells that have a face in common with this one. False when there are none.
    bool Spread()
    {
        std::uint64_t any = 0;
        ForRows(job.RoiMin, job.RoiSize, [&](int row, int, int) {
            for (int i = row; i < row + words; i++)
            {
                const std::uint64_t* const at = layer + i;
                const std::uint64_t around = at[0] << 1 | at[-1] >> 63 | at[0] >> 1 | at[1] << 63 | at[-words] |
                                             at[words] | at[-plane] | at[plane];
                grown[i] = around & open[i];
                open[i] &= ~around;
                any |= grown[i];
            }
        });
        std::swap(layer, grown);
        return any;
    }

    /// Empties the taken cells, but for protected ones. False when none was left.
    bool Remove()
    {
        const int start = job.Result.Length();
        ForRows(job.DamageRoiMin, job.DamageRoiSize, [&](int row, int y, int z) {
            const int firstCell = grid.CoordToIndex(0, y, z);
            for (int word = 0; word < words; word++)
                ForBits(taken[row + word], word, [&](int x) {
                    std::uint32_t& voxel = grid.NativeArray.Data()[firstCell + x];
                    if (filter.IsProtected(firstCell + x))
                    {
                        taken[row + word] &= ~BitsOf({x, x}, word);
                        return;
                    }
                    job.Result.Add({x, y, z, voxel});
                    voxel = 0;
                });
        });
        return job.Result.Length() > start;
    }

    // ---- Which cells change their colour

    void OpenForColor()
    {
        const Span region{job.RoiMin.x, job.RoiMin.x + job.RoiSize.x - 1};
        ForRows(job.RoiMin, job.RoiSize, [&](int row, int, int) {
            for (int word = 0; word < words; word++)
                open[row + word] = solid[row + word] & ~layer[row + word] & BitsOf(region, word);
        });
    }

    DamageMutationBounds PaintLayers()
    {
        constexpr int most = std::numeric_limits<int>::max(), least = std::numeric_limits<int>::min();
        DamageMutationBounds changed{IVec3(most), IVec3(least)};
        const Tint tint(job.FillColor);
        bool goesOn = true;
        for (float distance = 0; goesOn; distance++)
        {
            const float part = distance / job.FillDistance;
            float weight = 1 - part * part;
            weight = weight < 1 ? weight : 1; // also when it is no number
            weight = weight > 0 ? weight : 0;
            Paint(tint, weight, changed);
            goesOn = job.FillDistance > distance + 1 && Spread();
        }
        return changed;
    }

    void Paint(const Tint& tint, float weight, DamageMutationBounds& changed) const
    {
        ForRows(job.RoiMin, job.RoiSize, [&](int row, int y, int z) {
            std::uint32_t* const cells = &grid(0, y, z);
            for (int word = 0; word < words; word++)
                ForBits(layer[row + word], word, [&](int x) {
                    const std::uint32_t tinted = tint.Apply(cells[x], weight);
                    if (tinted == cells[x]) return;
                    cells[x] = tinted;
                    changed.Min = Min(changed.Min, IVec3(x, y, z));
                    changed.Max = Max(changed.Max, IVec3(x, y, z));
                });
        });
    }

    const SurfaceDepthDamageVoxelsJob& job;
    const VoxelGrid& grid;
    const Filter filter;
    const IVec3 origin, size; // with the border
    const int words, plane;   // of a row; words of all rows with the same z
    const float radius2;
    std::uint64_t *solid, *surface;
    std::uint64_t* open;          // where the next layers may go
    std::uint64_t *layer, *grown; // the present one, and room for the next
    std::uint64_t* taken;
};

} // namespace

DamageMutationBounds SurfaceDepthDamageVoxelsJob::Execute(Scratch& scratch) const
{
    return WithFilter(SupportMask, [&](auto filter) { return SurfaceDamage(*this, scratch.Bits, filter).Run(); });
}

} // namespace Cindrel
