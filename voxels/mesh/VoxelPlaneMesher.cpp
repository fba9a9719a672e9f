/*
 * Finds the visible faces of one plane with bit operations on whole words of cells and merges them
 * into quads. Mesh picks a one-word or a general Merge by the width of the plane. Run copies the
 * solid bits of both layers into the free masks, walks the rows in rising order and hands words
 * with faces to MergeWord. There a rectangle grows in width, then in height, and clears its cells
 * from the mask that later rectangles read. The mask buffer belongs to the mesher, but its
 * contents matter for one plane.
 */
#include "voxels/mesh/VoxelPlaneMesher.h"

#include "voxels/grid/Voxel.h"
#include "voxels/grid/VoxelBitMask.h"

#include <algorithm>
#include <bit>

namespace Cindrel
{

using namespace Engine;

namespace
{

/// `count` bits from `start` on.
std::uint64_t Span(int start, int count)
{
    // Shifting a 64-bit word by 64 is undefined, so a full word is a case of its own. Span(3, 2)
    // gives bits 3 and 4. A count of 0 gives no bits, so HasAll holds for it, as Joins needs when
    // a rectangle is one cell wide.
    return (count == 64 ? ~std::uint64_t(0) : (std::uint64_t(1) << count) - 1) << start;
}

/// The faces of the plane that look one way: the cells of the owner's layer that no rectangle covers yet.
struct Side
{
    std::uint64_t* Free;
    VoxelLayer Owner;
    const std::uint32_t* Cells;
};

/// The merge of one plane. Rows of up to 64 cells are one word each, which is then known at compile time.
template <int FixedWords>
class Merge
{
public:
    Merge(const VoxelGrid& grid, int axis, int plane, bool ignoreColor, std::vector<VoxelQuad>& quads)
        : axis(axis), plane(plane), ignoreColor(ignoreColor), quads(quads)
    {
        const int sizes[3] = {grid.SizeX, grid.SizeY, grid.SizeZ};
        const std::ptrdiff_t strides[3] = {1, sizes[0], static_cast<std::ptrdiff_t>(sizes[0]) * sizes[1]};
        height = sizes[axis == 2 ? 1 : 2];
        words = FixedWords ? FixedWords : GetBitWordCount(sizes[axis == 0 ? 1 : 0]);
        // In a grid of 10 x 20 x 30 cells, a y plane has its width along x and its height along z:
        // stepWidth is 1, stepHeight is 200, and one layer lies 10 cells after the other.
        stepWidth = strides[axis == 0 ? 1 : 0];
        stepHeight = strides[axis == 2 ? 1 : 2];
        sides[0].Cells = grid.NativeArray.Data() + plane * strides[axis];
        // Plane 0 has no layer before it. `below` must be empty there, or ColorAt would read
        // through null.
        sides[1].Cells = plane > 0 ? sides[0].Cells - strides[axis] : nullptr;
    }

    void Run(VoxelLayer below, VoxelLayer above, std::vector<std::uint64_t>& free)
    {
        free.resize(2 * static_cast<std::size_t>(words) * height);
        sides[0].Free = free.data();
        sides[1].Free = free.data() + free.size() / 2;
        sides[0].Owner = above;
        sides[1].Owner = below;
        // The masks start from the solid cells, not from the visible faces; that lets a rectangle
        // run on where a face is hidden. Both halves are written in full, so nothing stays from
        // the plane before.
        for (const Side& side : sides)
            for (int h = 0; h < height; h++)
                for (int w = 0; w < words; w++)
                    side.Free[h * words + w] = side.Owner ? side.Owner.Solid[h * side.Owner.RowStride + w] : 0;

        for (int h = 0; h < height; h++)
            for (int w = 0; w < words; w++)
            {
                const std::uint64_t under = below ? below.Solid[h * below.RowStride + w] : 0;
                const std::uint64_t over = above ? above.Solid[h * above.RowStride + w] : 0;
                // A face is where just one of the two cells is solid. Solid below and empty above
                // looks along the axis, the reverse looks back, so the two masks share no bit.
                if (under != over) MergeWord(h, w, under & ~over, over & ~under);
            }
    }

private:
    /// Both directions together, from the lowest bit on: that is the order of the rectangles.
    void MergeWord(int h, int w, std::uint64_t positive, std::uint64_t negative)
    {
        // These must be references: Cover clears bits in the same words while the loop runs. It
        // ends because a rectangle covers at least the cell it starts from.
        const std::uint64_t &freeNegative = sides[0].Free[h * words + w], &freePositive = sides[1].Free[h * words + w];
        while (const std::uint64_t faces = (positive & freePositive) | (negative & freeNegative))
        {
            const int bit = std::countr_zero(faces);
            const bool isPositive = positive >> bit & 1;
            const Side& side = sides[isPositive];
            const int start = 64 * w + bit;
            const std::uint32_t key = ignoreColor ? 0 : ColorAt(side, start, h);
            const int wide = GrowWidth(side, start, h), high = GrowHeight(side, start, h, wide, key);
            const IVec3 origin = axis == 0   ? IVec3(plane, start, h)
                                 : axis == 1 ? IVec3(start, plane, h)
                                             : IVec3(start, h, plane);
            quads.push_back(VoxelQuad::Create(axis, isPositive, origin, wide, high, key));
        }
    }

    int GrowWidth(const Side& side, int start, int h) const
    {
        const std::uint64_t* same = side.Owner.SameNext + h * side.Owner.RowStride;
        const std::uint64_t* free = side.Free + static_cast<std::ptrdiff_t>(h) * words;
        int wide = 1;
        for (int word = FixedWords == 1 ? 0 : start / 64, bit = start % 64; word < words; word++, bit = 0)
        {
            // Bit n tells whether cell n + 1 is free, so that it lines up with bit n of SameNext,
            // which links the same two cells by colour. Bit 63 has to look at the first cell of
            // the next word.
            const std::uint64_t next = free[word] >> 1 | (word + 1 < words ? free[word + 1] << 63 : 0);
            const int run = std::countr_one((ignoreColor ? next : next & same[word]) >> bit);
            wide += run;
            // A run that reaches the end of the word may go on in the next. From cell 62, with the
            // cells up to 66 free and alike, word 0 adds 2 and word 1 adds 2, so the width is 5.
            if (run < 64 - bit) break;
        }
        return wide;
    }

    int GrowHeight(const Side& side, int start, int h, int wide, std::uint32_t key) const
    {
        Cover(side, start, h, wide);
        int next = h + 1;
        for (; next < height && Joins(side, start, next, wide, key); next++)
            Cover(side, start, next, wide);
        return next - h;
    }

    bool Joins(const Side& side, int start, int h, int wide, std::uint32_t key) const
    {
        const std::uint64_t* free = side.Free + static_cast<std::ptrdiff_t>(h) * words;
        if (!HasAll(free, start, wide)) return false;
        // A row of 4 cells is of one colour if its 3 links hold, and of the right colour if its
        // first cell has the key. No other cell needs a look.
        return ignoreColor || (HasAll(side.Owner.SameNext + h * side.Owner.RowStride, start, wide - 1) &&
                               ColorAt(side, start, h) == key);
    }

    void Cover(const Side& side, int start, int h, int wide) const
    {
        std::uint64_t* free = side.Free + static_cast<std::ptrdiff_t>(h) * words;
        ForWords(start, wide, [&](int word, std::uint64_t span) {
            free[word] &= ~span;
            return true;
        });
    }

    static bool HasAll(const std::uint64_t* row, int start, int count)
    {
        return ForWords(start, count, [&](int word, std::uint64_t span) { return (row[word] & span) == span; });
    }

    /// Calls visit(word, bits) for the words that hold these cells, until one call says no.
    template <class Visit>
    static bool ForWords(int start, int count, Visit visit)
    {
        if constexpr (FixedWords == 1) return visit(0, Span(start, count));
        // Cells 60 to 69 are visited as bits 60 to 63 of word 0, then bits 0 to 5 of word 1.
        for (int at = start, end = start + count; at < end;)
        {
            const int inWord = std::min(64 - at % 64, end - at);
            if (!visit(at / 64, Span(at % 64, inWord))) return false;
            at += inWord;
        }
        return true;
    }

    std::uint32_t ColorAt(const Side& side, int w, int h) const
    {
        return side.Cells[w * stepWidth + h * stepHeight] & ColorMask;
    }

    const int axis, plane;
    const bool ignoreColor;
    std::vector<VoxelQuad>& quads;
    int height, words;
    std::ptrdiff_t stepWidth, stepHeight;
    Side sides[2]; // that look back along the axis, and that look along it
};

} // namespace

void VoxelPlaneMesher::Mesh(int axis, int plane, VoxelLayer below, VoxelLayer above, std::vector<VoxelQuad>& quads)
{
    if ((axis == 0 ? grid.SizeY : grid.SizeX) <= 64)
        Merge<1>(grid, axis, plane, ignoreColor, quads).Run(below, above, free);
    else
        Merge<0>(grid, axis, plane, ignoreColor, quads).Run(below, above, free);
}

} // namespace Cindrel
