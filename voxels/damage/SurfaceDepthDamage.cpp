/*
 * Removes cells from the surface inwards, one layer at a time, and then tints what is left around
 * the hole. The cells of a sheet, which may come from several grids, become sets of bits, so that
 * a layer grows by shifting and masking whole words. A run joins the sheets at their contacts,
 * finds solid and surface cells, marks layers as taken, empties them in the grids and at last
 * spreads the colour with the same growing step. The sets share one scratch buffer and swap roles
 * by swapping pointers, so the order of the steps matters: the solid set is read once and isn't
 * updated when cells go.
 */
#include "voxels/damage/DamageKernels.h"
#include "voxels/damage/DamageTools.h"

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
    // A row's range is cut to the 64 bits of this word. From 60 to 70, word 0 gets bits 60 to 63
    // and word 1 bits 0 to 6. The test for an empty range also keeps the shifts below 64.
    first = std::max(first - 64 * word, 0);
    last = std::min(last - 64 * word, 63);
    return first > last ? 0 : ~std::uint64_t(0) << first & ~std::uint64_t(0) >> (63 - last);
}

// Faces go in pairs by axis, the negative side first: 0 is -x, 1 is +x, 5 is +z. The bits
// collected in TakeCoveredOut rely on this order.
IVec3 StepTo(int face)
{
    IVec3 step(0);
    step[face / 2] = face % 2 ? 1 : -1;
    return step;
}

/// The damage to one sheet. It works on sets of cells, each cell a bit in a row along x, and so takes whole layers at a
/// time. The sets cover the region with a border around it: every cell inside has neighbours.
class SheetDamage
{
public:
    // Lengths are turned into cells here. The members are set in the order they are declared, so
    // `size` has to stay before `words`, and `words` before `plane`.
    SheetDamage(const SurfaceDepthDamage& damage, DamageSheet& sheet)
        : damage(damage), sheet(sheet), origin(sheet.RoiMin - IVec3(1)), size(sheet.RoiSize + IVec3(2)),
          words(GetBitWordCount(size.x)), plane(words * size.y),
          radius(static_cast<float>(damage.Radius) / sheet.CellSize)
    {}

    // This must match the number of sets that UseMemory hands out, or sheets would write into each
    // other's words.
    static constexpr std::size_t SetCount = 6;

    /// Words of each set.
    std::size_t Length() const { return static_cast<std::size_t>(plane) * static_cast<std::size_t>(size.z); }

    // The memory must be zeroed: FindSolid and TakeLayer only add bits, and the border is read
    // without having been written where no member reaches.
    void UseMemory(std::uint64_t* next)
    {
        for (std::uint64_t** set : {&solid, &surface, &open, &layer, &grown, &taken})
            *set = std::exchange(next, next + Length());
    }

    // ---- Single cells, for what crosses from one sheet to another

    struct Bit
    {
        std::size_t Word;
        std::uint64_t Mask;
    };

    // The border doesn't count as inside, though BitOf can address it. The two comparisons test
    // all axes at once: none below 0, none above the last cell.
    bool Contains(IVec3 cell) const
    {
        const IVec3 at = cell - sheet.RoiMin;
        return Min(at, IVec3(0)) == IVec3(0) && Max(at, sheet.RoiSize - IVec3(1)) == sheet.RoiSize - IVec3(1);
    }

    // Places count from the border's corner. With RoiMin at 0, cell (0, 0, 0) is bit 1 of word
    // `plane + words`. A cell further out than the border would give a wrong word, so callers
    // check first or step only one cell from inside.
    Bit BitOf(IVec3 cell) const
    {
        const IVec3 at = cell - origin;
        return {static_cast<std::size_t>(at.z * plane + at.y * words + at.x / 64), std::uint64_t(1) << at.x % 64};
    }

    // All covers have to be in before FindSurface, which is where they are used.
    void CoverFace(IVec3 cell, int face) { covered.emplace_back(cell, face); }

    bool IsInLayer(Bit bit) const { return layer[bit.Word] & bit.Mask; }

    /// The next layer of another sheet reaches this cell. False when it isn't open to it.
    bool TakeOver(Bit bit)
    {
        // Taking the cell out of the open set keeps it from joining a second layer. It goes to the
        // grown set, not the present layer, so that it can't spread further in the same step.
        if (!(open[bit.Word] & bit.Mask)) return false;
        open[bit.Word] &= ~bit.Mask;
        grown[bit.Word] |= bit.Mask;
        return true;
    }

    // ---- Which cells go

    /// Outside the grids nothing is solid, so their faces are surface.
    void FindSolid()
    {
        // The box includes the border, so a cell at the edge of the region sees its real
        // neighbours instead of seeming exposed.
        for (const DamageSheet::Member& member : sheet.Members)
            ForRowsOf(member, origin, size, [&](int row, Span xs, std::uint32_t* cells, std::ptrdiff_t step) {
                for (int word = (xs.First - origin.x) / 64; word <= (xs.Last - origin.x) / 64; word++)
                {
                    // A word may begin before the member does. With the origin at -1 and a member
                    // from 0 to 99, word 0 takes 63 cells shifted by 1, and word 1 takes the 37
                    // from 63 on.
                    const int start = origin.x + 64 * word, first = std::max(start, xs.First);
                    const int count = std::min(start + 63, xs.Last) + 1 - first;
                    const std::uint32_t* const from = cells + step * (first - xs.First);
                    std::uint64_t bits = 0;
                    // Only cells that are neighbours in memory can be read as one run. In a turned
                    // member the next cell along x lies `step` away.
                    if (step == 1)
                        bits = OccupiedBits(from, count);
                    else
                        for (int i = 0; i < count; i++)
                            bits |= std::uint64_t(from[step * i] != 0) << i;
                    // Members may share a word, so their bits are added.
                    solid[row + word] |= bits << (first - start);
                }
            });
    }

    /// False when no exposed cell lies within the radius. Solid ones behind the surface are open to the damage.
    bool FindSurface()
    {
        const float radius2 = radius * radius;
        ForRows(sheet.DamageRoiMin, sheet.DamageRoiSize, [&](int row, int y, int z) {
            const Span ball = Within(y, z, radius2, [=](float distance2) { return distance2 <= radius2; });
            for (int word = 0; word < words; word++)
            {
                const std::uint64_t* const at = solid + row + word;
                // A cell is inner when all six neighbours are solid. Along x the rows are shifted
                // by one, with the bit that falls off fetched from the next word. At a row's ends
                // that word belongs to another row, but its bit only lands on the border, which
                // the ball masks out.
                const std::uint64_t inner = (at[0] << 1 | at[-1] >> 63) & (at[0] >> 1 | at[1] << 63) & at[-words] &
                                            at[words] & at[-plane] & at[plane];
                const std::uint64_t reached = at[0] & BitsOf(ball, word);
                surface[row + word] = reached & ~inner;
                // Solid cells out of reach are not opened, so layers can't grow beyond the radius
                // or the damage region.
                open[row + word] = reached & inner;
            }
        });
        TakeCoveredOut();
        // The surface is the first layer. It is copied because the colour may have to start from
        // it later.
        std::copy_n(surface, Length(), layer);
        return std::any_of(surface, surface + Length(), [](std::uint64_t bits) { return bits != 0; });
    }

    /// Within an ellipsoid that gets narrower with the depth.
    void TakeLayer(double materialDepth)
    {
        const double deep = damage.PenetrationDepth / sheet.CellSize, depth2 = deep * deep;
        const double wide2 = static_cast<double>(radius) * radius, at = materialDepth / sheet.CellSize;
        // The ellipsoid test is multiplied out to avoid a division for each cell. With radius 4,
        // depth 2 and cells of size 1, the squared distance may be up to 15.25 at depth 0.5, but
        // only 9.25 at 1.5.
        const double lost = (wide2 - depth2) * (at * at);
        const auto isReached = [=](float distance2) { return depth2 * wide2 >= distance2 * depth2 + lost; };
        ForRows(sheet.DamageRoiMin, sheet.DamageRoiSize, [&](int row, int y, int z) {
            // Most of the cost is in finding the span, so rows without a cell of this layer are
            // skipped.
            if (std::all_of(layer + row, layer + row + words, [](std::uint64_t bits) { return bits == 0; })) return;
            const Span reached = Within(y, z, wide2 - lost / depth2, isReached);
            for (int word = 0; word < words; word++)
                taken[row + word] |= layer[row + word] & BitsOf(reached, word);
        });
    }

    // With no surface to start from, the penetration depth serves as the radius of a ball around
    // the centre, and solid cells in it go regardless of layers.
    void TakeBall()
    {
        const float deep = damage.PenetrationDepth / sheet.CellSize, deep2 = deep * deep;
        ForRows(sheet.DamageRoiMin, sheet.DamageRoiSize, [&](int row, int y, int z) {
            const Span ball = Within(y, z, deep2, [=](float distance2) { return distance2 <= deep2; });
            for (int word = 0; word < words; word++)
                taken[row + word] = solid[row + word] & BitsOf(ball, word);
        });
    }

    /// The next layer: open cells that have a face in common with this one. False when there are none.
    bool Grow()
    {
        std::uint64_t any = 0;
        ForRows(sheet.RoiMin, sheet.RoiSize, [&](int row, int, int) {
            for (int i = row; i < row + words; i++)
            {
                // Reading one set and writing another keeps the growth to a single cell. Done in
                // place, it would run on along the rows.
                const std::uint64_t* const at = layer + i;
                const std::uint64_t around = at[0] << 1 | at[-1] >> 63 | at[0] >> 1 | at[1] << 63 | at[-words] |
                                             at[words] | at[-plane] | at[plane];
                grown[i] = around & open[i];
                // Cells reached now are closed, so layers never overlap and the growth comes to an
                // end.
                open[i] &= ~around;
                any |= grown[i];
            }
        });
        return any;
    }

    // The old layer becomes room for the next one. Crossings still need the old layer, so this has
    // to wait for them.
    void UseGrown() { std::swap(layer, grown); }

    /// Empties the taken cells, but for protected ones. After that, only those that some member has lost count as
    /// taken. False when there are none.
    bool Remove()
    {
        // No more layers are needed for the damage, so their spare set is used again. It holds old
        // bits and must be cleared.
        std::uint64_t* const lost = grown;
        std::fill_n(lost, Length(), 0);
        bool any = false;
        for (DamageSheet::Member& member : sheet.Members)
        {
            // The result may hold cells from before. Only those added from here on are counted and
            // sorted.
            const int start = member.Result.Length();
            ForCells(member, taken, sheet.DamageRoiMin, sheet.DamageRoiSize, [&](Bit bit, IVec3 cell, int index) {
                std::uint32_t& voxel = member.Voxels.NativeArray.Data()[index];
                // The solid set joins all members, so this one may be empty here. The mask goes by
                // the member's own index.
                if (voxel == 0 || (!member.SupportMask.empty() && IsBitSet(member.SupportMask, index))) return;
                lost[bit.Word] |= bit.Mask;
                // The colour has to be recorded before the cell is emptied.
                member.Result.Add({cell.x, cell.y, cell.z, voxel});
                voxel = 0;
            });
            any |= member.Result.Length() > start;
            // Rows follow the sheet's axes. In a turned member that isn't the z, y, x order of its
            // own cells, so it is restored.
            if (member.Place.IsTurned())
                std::ranges::sort(
                    member.Result.Span().subspan(static_cast<std::size_t>(start)), {},
                    [](const RemovedVoxel& removed) { return std::tuple(removed.Z, removed.Y, removed.X); });
        }
        std::swap(taken, grown);
        return any;
    }

    // ---- Which cells change their colour

    /// The colour starts around the hole, or on a surface that was too hard.
    void OpenForColor(bool hasHole)
    {
        std::copy_n(hasHole ? taken : surface, Length(), layer);
        // Without this mask, solid cells in the border would be open too and the colour would
        // leave the region.
        const Span region{sheet.RoiMin.x, sheet.RoiMin.x + sheet.RoiSize.x - 1};
        ForRows(sheet.RoiMin, sheet.RoiSize, [&](int row, int, int) {
            // The solid set still has the removed cells, but they are the starting layer here and
            // so are left out.
            for (int word = 0; word < words; word++)
                open[row + word] = solid[row + word] & ~layer[row + word] & BitsOf(region, word);
        });
    }

    void Paint(const Tint& tint, float weight)
    {
        for (DamageSheet::Member& member : sheet.Members)
            ForCells(member, layer, sheet.RoiMin, sheet.RoiSize, [&](Bit, IVec3 cell, int index) {
                std::uint32_t& voxel = member.Voxels.NativeArray.Data()[index];
                // Empty cells must stay 0, or the tint would make new voxels.
                const std::uint32_t tinted = voxel ? tint.Apply(voxel, weight) : 0;
                // Cells that keep their colour don't widen the bounds, which are in the member's
                // own cells.
                if (tinted == voxel) return;
                voxel = tinted;
                DamageMutationBounds& changed = member.Recolored;
                changed = changed.IsValid() ? DamageMutationBounds{Min(changed.Min, cell), Max(changed.Max, cell)}
                                            : DamageMutationBounds{cell, cell};
            });
    }

private:
    // Both ends belong to it. An empty one has First above Last, for which RangeBits gives no
    // bits.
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

    /// visit(the row's first word, the part of it that is the member's, the first cell there, cells from one to the
    /// next), as far as the member lies in the box.
    template <class Visit>
    void ForRowsOf(const DamageSheet::Member& member, IVec3 min, IVec3 extent, Visit visit) const
    {
        const VoxelGrid& grid = member.Voxels;
        const LatticeMap& place = member.Place;
        // In a turned member the grid's first cell may have the higher coordinates, so the two
        // corners are sorted below.
        const IVec3 corner = place.FromGrid(IVec3(0)), opposite = place.FromGrid(grid.Size() - IVec3(1));
        const IVec3 end = Min(min + extent, Max(corner, opposite) + IVec3(1));
        min = Max(min, Min(corner, opposite));
        if (min.x >= end.x) return;
        const IVec3 along = place.ToGrid(place.Offset + IVec3(1, 0, 0));
        // The index grows evenly along each axis, so the index of a direction is the distance in
        // memory. In a grid 10 cells wide, going along its -y gives -10.
        const std::ptrdiff_t step = grid.CoordToIndex(along.x, along.y, along.z);
        ForRows(min, end - min, [&](int row, int y, int z) {
            const IVec3 first = place.ToGrid({min.x, y, z});
            visit(row, Span{min.x, end.x - 1}, &grid(first.x, first.y, first.z), step);
        });
    }

    /// visit(bit, cell of the member, its index) for the cells of a set that lie in the member's grid.
    template <class Visit>
    void ForCells(const DamageSheet::Member& member, const std::uint64_t* set, IVec3 min, IVec3 extent,
                  Visit visit) const
    {
        const IVec3 along = member.Place.ToGrid(member.Place.Offset + IVec3(1, 0, 0));
        std::uint32_t* const begin = member.Voxels.NativeArray.Data();
        ForRowsOf(member, min, extent, [&](int row, Span xs, std::uint32_t* cells, std::ptrdiff_t step) {
            // The row's first cell is only worked out once a bit is found, which saves the
            // divisions for rows without any.
            IVec3 first(-1);
            for (int word = (xs.First - origin.x) / 64; word <= (xs.Last - origin.x) / 64; word++)
                for (std::uint64_t bits = set[row + word] & BitsOf(xs, word); bits; bits &= bits - 1)
                {
                    const int index = static_cast<int>(cells - begin);
                    if (first.x < 0)
                    {
                        const int rows = index / member.Voxels.SizeX;
                        // With SizeX 10 and SizeY 5, index 73 gives 7 rows and so the cell (3, 2,
                        // 1).
                        first = {index % member.Voxels.SizeX, rows % member.Voxels.SizeY, rows / member.Voxels.SizeY};
                    }
                    const int steps = origin.x + 64 * word + std::countr_zero(bits) - xs.First;
                    // `bits & -bits` leaves the lowest set bit, the same one that was counted for
                    // the steps and that the loop clears next.
                    visit(Bit{static_cast<std::size_t>(row + word), bits & -bits}, first + steps * along,
                          index + steps * static_cast<int>(step));
                }
        });
    }

    std::uint64_t BitsOf(Span xs, int word) const { return RangeBits(xs.First - origin.x, xs.Last - origin.x, word); }

    // Measured to the cell's centre. Tests for a span's ends go through this one formula, so
    // rounding is the same for them all.
    float DistanceTo(int x, int y, int z) const
    {
        const Vec3 away = Vec3(IVec3(x, y, z)) + Vec3(0.5f) - sheet.LocalCenter;
        return away.x * away.x + away.y * away.y + away.z * away.z;
    }

    /// The cells of a row in the damage region whose squared distance suits, as all nearer ones do. They end about
    /// where it is `limit2`.
    template <class Suits>
    Span Within(int y, int z, double limit2, Suits suits) const
    {
        const int first = sheet.DamageRoiMin.x, last = first + sheet.DamageRoiSize.x - 1;
        const Vec3 center = sheet.LocalCenter;
        const auto clamp = [](double x, int low, int high) {
            return static_cast<int>(std::clamp<double>(x, low, high));
        };
        // If even the cell closest to the centre doesn't suit, none in the row does.
        const int nearest = clamp(std::floor(center.x), first, last);
        if (!suits(DistanceTo(nearest, y, z))) return {0, -1};
        const double dy = y + 0.5 - center.y, dz = z + 0.5 - center.z;
        // This is a first guess from the circle's equation. With the centre at x 5.5, a limit of 9
        // and no distance in y and z, half is 3 and the span goes from 2 to 8.
        const double half = std::sqrt(std::max(0.0, limit2 - dy * dy - dz * dz));
        Span found{clamp(center.x - half, first, nearest), clamp(center.x + half, nearest, last)};
        // The guess may be off by rounding, so the ends are moved until the test itself agrees.
        // Moving inwards stops at the nearest cell at the latest, because that one suits.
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

    /// Cells whose open faces are all covered by other sheets are no surface.
    void TakeCoveredOut()
    {
        const auto order = [](const auto& cover) { return std::tuple(cover.first.z, cover.first.y, cover.first.x); };
        // Sorting brings all covers of a cell together, so its faces can be gathered in one pass.
        std::ranges::sort(covered, {}, order);
        for (std::size_t i = 0, next; i < covered.size(); i = next)
        {
            const IVec3 cell = covered[i].first;
            const Bit bit = BitOf(cell);
            int faces = 0;
            for (next = i; next < covered.size() && covered[next].first == cell; next++)
                faces |= 1 << covered[next].second;
            if (!(surface[bit.Word] & bit.Mask)) continue;
            bool isOpen = false;
            for (int face = 0; face < 6; face++)
            {
                const Bit beside = BitOf(cell + StepTo(face));
                // One face that is neither covered nor against a solid cell is enough to stay
                // surface.
                isOpen |= !(faces >> face & 1) && !(solid[beside.Word] & beside.Mask);
            }
            if (isOpen) continue;
            surface[bit.Word] &= ~bit.Mask;
            // The cell can still go, but only when a layer reaches it from a neighbour or across a
            // contact.
            open[bit.Word] |= bit.Mask;
        }
    }

    const SurfaceDepthDamage& damage;
    DamageSheet& sheet;
    const IVec3 origin, size; // with the border
    const int words, plane;   // of a row; words of all rows with the same z
    const float radius;
    std::vector<std::pair<IVec3, int>> covered;
    // The sets point into memory that the caller of UseMemory owns.
    std::uint64_t *solid = nullptr, *surface = nullptr;
    std::uint64_t* open = nullptr;                    // where the next layers may go
    std::uint64_t *layer = nullptr, *grown = nullptr; // the present one, and room for the next
    // Marked to go at first. After Remove, the cells that really went.
    std::uint64_t* taken = nullptr;
};

/// The damage to all sheets, layer by layer.
class SurfaceDamage
{
public:
    SurfaceDamage(const SurfaceDepthDamage& damage, std::vector<std::uint64_t>& memory) : damage(damage)
    {
        // Crossings keep pointers to these sheets, so none may be added after the constructor.
        sheets.reserve(damage.Sheets.size());
        std::size_t length = 0;
        for (DamageSheet& sheet : damage.Sheets)
            length += SheetDamage::SetCount * sheets.emplace_back(damage, sheet).Length();
        // The size must be final before pointers are given out, since growing could move the
        // memory. A region of 8 by 8 by 8 becomes 10 by 10 by 10 with its border: 100 words a set,
        // 600 for the sheet.
        memory.assign(length, 0);
        std::uint64_t* next = memory.data();
        for (SheetDamage& sheet : sheets)
            sheet.UseMemory(std::exchange(next, next + SheetDamage::SetCount * sheet.Length()));
    }

    void Run()
    {
        // Covers have to be known before the surface is looked for, and the solid cells as well.
        JoinSheets();
        for (SheetDamage& sheet : sheets)
            sheet.FindSolid();
        bool hasSurface = false, hasHole = false;
        for (SheetDamage& sheet : sheets)
            hasSurface |= sheet.FindSurface();
        // One exposed cell in any sheet is enough for going by layers. The ball is only for damage
        // wholly inside the material.
        if (hasSurface)
            TakeLayers();
        else if (damage.PenetrationDepth > 0)
            for (SheetDamage& sheet : sheets)
                sheet.TakeBall();
        for (SheetDamage& sheet : sheets)
            hasHole |= sheet.Remove();
        if (damage.ApplyColorFill) PaintLayers(hasHole);
    }

private:
    struct Crossing
    {
        SheetDamage *A, *B;
        SheetDamage::Bit BitA, BitB;
    };

    void JoinSheets()
    {
        for (const auto& [a, b] : damage.Contacts)
        {
            // A negative sheet means there is none on that side. Cells outside the region are left
            // out, as they have no valid bit.
            const bool hasA = a.Sheet >= 0 && sheets[a.Sheet].Contains(a.Cell);
            const bool hasB = b.Sheet >= 0 && sheets[b.Sheet].Contains(b.Cell);
            // A face counts as covered even when the cell on the other side lies outside its
            // region. Only the crossing needs both.
            if (hasA && a.Face >= 0) sheets[a.Sheet].CoverFace(a.Cell, a.Face);
            if (hasB && b.Face >= 0) sheets[b.Sheet].CoverFace(b.Cell, b.Face);
            if (hasA && hasB)
                crossings.push_back(
                    {&sheets[a.Sheet], &sheets[b.Sheet], sheets[a.Sheet].BitOf(a.Cell), sheets[b.Sheet].BitOf(b.Cell)});
        }
    }

    void TakeLayers()
    {
        bool goesOn = true;
        // Depth is measured to the middle of a layer. A penetration depth of 2 takes layers at 0.5
        // and 1.5, and one below 0.5 takes none.
        for (double materialDepth = 0.5; goesOn && materialDepth <= damage.PenetrationDepth; materialDepth++)
        {
            for (SheetDamage& sheet : sheets)
                sheet.TakeLayer(materialDepth);
            // After the last layer that counts, growing would be wasted work.
            if (materialDepth + 1 <= damage.PenetrationDepth) goesOn = Spread();
        }
    }

    /// False when there is no further layer.
    bool Spread()
    {
        bool any = false;
        for (SheetDamage& sheet : sheets)
            any |= sheet.Grow();
        // All sheets have grown but none has swapped yet, so both sides still show the present
        // layer. Swapping earlier would let damage go two cells in one step.
        for (const auto& [a, b, bitA, bitB] : crossings)
        {
            if (a->IsInLayer(bitA)) any |= b->TakeOver(bitB);
            if (b->IsInLayer(bitB)) any |= a->TakeOver(bitA);
        }
        for (SheetDamage& sheet : sheets)
            sheet.UseGrown();
        return any;
    }

    void PaintLayers(bool hasHole)
    {
        for (SheetDamage& sheet : sheets)
            sheet.OpenForColor(hasHole);
        // The hole itself is the layer now and has nothing left to tint, so the colour begins one
        // step outside it.
        if (hasHole) Spread();
        const Tint tint(damage.FillColor);
        bool goesOn = true;
        for (float distance = 0; goesOn; distance++)
        {
            const float part = distance / damage.FillDistance;
            // The tint fades slowly at first. For a fill distance of 4, the four layers get 1,
            // 0.9375, 0.75 and 0.4375.
            float weight = 1 - part * part;
            // A fill distance of 0 gives 0 / 0 here. The comparison then fails and the weight
            // becomes 1, so exactly one layer is painted in full.
            weight = weight < 1 ? weight : 1; // also when it is no number
            weight = weight > 0 ? weight : 0;
            for (SheetDamage& sheet : sheets)
                sheet.Paint(tint, weight);
            goesOn = damage.FillDistance > distance + 1 && Spread();
        }
    }

    const SurfaceDepthDamage& damage;
    std::vector<SheetDamage> sheets;
    std::vector<Crossing> crossings;
};

} // namespace

IVec3 LatticeMap::ToGrid(IVec3 cell) const
{
    // Each grid coordinate is the way from the offset measured along that axis's step. With the
    // offset (10, 0, 0) and Steps[0] as (0, 1, 0), the cell (10, 3, 0) has grid x 3.
    const IVec3 away = cell - Offset;
    const auto along = [&](const IVec3& step) { return away.x * step.x + away.y * step.y + away.z * step.z; };
    return {along(Steps[0]), along(Steps[1]), along(Steps[2])};
}

void SurfaceDepthDamage::Execute(Scratch& scratch) const
{
    // The run overwrites the scratch bits, so two runs at the same time need a scratch each.
    SurfaceDamage(*this, scratch.Bits).Run();
}

DamageMutationBounds SurfaceDepthDamageVoxelsJob::Execute(Scratch& scratch) const
{
    // A single grid is treated as one sheet with one unturned member and no contacts. The sheet is
    // only referred to by the damage below, and its member collects the recoloured bounds that are
    // returned.
    DamageSheet sheet{.LocalCenter = LocalCenter,
                      .RoiMin = RoiMin,
                      .RoiSize = RoiSize,
                      .DamageRoiMin = DamageRoiMin,
                      .DamageRoiSize = DamageRoiSize,
                      .Members = {{Voxels, Result, SupportMask, {}}}};
    SurfaceDepthDamage{.Radius = Radius,
                       .PenetrationDepth = PenetrationDepth,
                       .FillDistance = FillDistance,
                       .FillColor = FillColor,
                       .ApplyColorFill = ApplyColorFill,
                       .Sheets = {&sheet, 1}}
        .Execute(scratch);
    return sheet.Members[0].Recolored;
}

} // namespace Cindrel
