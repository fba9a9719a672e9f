/*
 * Finds the faces between two neighbouring layers by comparing their solid bits, and keeps for
 * each direction a set of free cells that rectangles use up. Mesh picks a variant for rows of one
 * word or of several; both then let GrowWidth measure the first row, GrowHeight add rows and clear
 * the free bits, and `add` receive the quad. The free bits and steps are set anew for each plane,
 * so planes don't depend on each other, but one mesher can't serve two threads at once.
 */
#pragma once

#include "voxels/VoxelBitRows.h"
#include "voxels/VoxelQuad.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <vector>

namespace Cindrel
{

/// Merges the visible faces of one plane into rectangles. A rectangle starts at the first face that none covers yet,
/// row by row, grows in width while the cells behind it are solid and of one colour, then in height by whole rows; it
/// may run on where the face is hidden. What it covers is free no more. Keeps memory from plane to plane.
class VoxelPlaneMesher
{
public:
    // Keeps only the pointer, so the cells must outlive the mesher. The layers given to Mesh must
    // be filled with the same ignoreColor, because GrowWidth reads SameNext even when colours
    // don't count.
    VoxelPlaneMesher(const std::uint32_t* voxels, int sizeX, int sizeY, int sizeZ, bool ignoreColor)
        : voxels(voxels), sizes{sizeX, sizeY, sizeZ}, ignoreColor(ignoreColor)
    {}

    /// `below` is layer plane - 1 of the axis, `above` layer plane; `add` takes each quad.
    template <class Add>
    void Mesh(int axis, int plane, VoxelLayer below, VoxelLayer above, Add&& add)
    {
        // Width and height are y and z for axis 0, x and z for axis 1, x and y for axis 2. The bit
        // rows must run along that same width.
        const int width = axis == 0 ? sizes[1] : sizes[0], height = axis == 2 ? sizes[1] : sizes[2];
        if (width <= 64)
            MeshRows<1>(axis, plane, below, above, 1, height, add);
        else
            MeshRows<0>(axis, plane, below, above, (width + 63) / 64, height, add);
    }

private:
    /// The free cells of one direction, and the layer that owns its faces.
    struct Side
    {
        // Rows are packed here, `words` apart, while the owner's rows are RowStride apart; the two
        // must not be mixed.
        std::uint64_t* Free;
        VoxelLayer Owner;
        const std::uint32_t* Cells;
    };

    template <int FixedWords, class Add>
    void MeshRows(int axis, int plane, VoxelLayer below, VoxelLayer above, int dynamicWords, int height, Add& add)
    {
        // With FixedWords 1 the count is a compile-time constant; 0 means that it comes from
        // dynamicWords.
        const int words = FixedWords ? FixedWords : dynamicWords;
        const std::size_t area = static_cast<std::size_t>(words) * height;
        const std::ptrdiff_t strides[3] = {1, sizes[0], static_cast<std::ptrdiff_t>(sizes[0]) * sizes[1]};
        // How far apart in the voxel array neighbours along the width and the height lie; x runs
        // fastest, then y, then z.
        stepWidth = strides[axis == 0 ? 1 : 0];
        stepHeight = strides[axis == 2 ? 1 : 2];
        free.resize(2 * area);
        // Indexed by `positive`: side 0 has the faces that look down the axis, owned by the layer
        // above, side 1 those that look up, owned by the layer below.
        Side sides[2] = {{free.data(), above, voxels + plane * strides[axis]},
                         {free.data() + area, below, voxels + (plane - 1) * strides[axis]}};
        // All solid cells of the owner start out free, not just those with a visible face; that is
        // what lets a rectangle run on behind hidden faces. A layer outside the grid gives no free
        // cells.
        for (Side& side : sides)
            for (int h = 0; h < height; h++)
                for (int w = 0; w < words; w++)
                    side.Free[h * words + w] = side.Owner ? side.Owner.Solid[h * side.Owner.RowStride + w] : 0;

        for (int h = 0; h < height; h++)
            for (int w = 0; w < words; w++)
            {
                const std::uint64_t under = below ? below.Solid[h * below.RowStride + w] : 0;
                const std::uint64_t over = above ? above.Solid[h * above.RowStride + w] : 0;
                // A face lies where exactly one of the two cells is solid; two solid or two empty
                // cells cancel out.
                std::uint64_t faces = under ^ over;
                // What earlier rectangles cover drops out at once; the rest is looked at bit by bit.
                faces &= (sides[1].Free[h * words + w] & under) | (sides[0].Free[h * words + w] & over);
                while (faces)
                {
                    const int bit = std::countr_zero(faces);
                    const bool positive = under >> bit & 1;
                    Side& side = sides[positive];
                    const int start = 64 * w + bit;
                    // The low byte is masked off, so cells that differ only there have the same
                    // key.
                    const std::uint32_t key = ignoreColor ? 0 : CellAt(side, start, h) & 0xFFFFFF00;
                    const int wide = FixedWords == 1 ? GrowWidth(side, h, bit) : GrowWidth(side, words, h, start);
                    const int high = FixedWords == 1 ? GrowHeight(side, h, height, start, wide, key)
                                                     : GrowHeight(side, words, h, height, start, wide, key);
                    add(VoxelQuad::Create(axis, positive, OriginOf(axis, plane, start, h), wide, high, key));
                    faces &= faces - 1;
                    // GrowHeight has just cleared what the new rectangle covers, perhaps several
                    // bits of this word. Without this step its other cells would start rectangles
                    // of their own.
                    faces &= (sides[1].Free[h * words + w] & under) | (sides[0].Free[h * words + w] & over);
                }
            }
    }

    static Engine::IVec3 OriginOf(int axis, int plane, int w, int h)
    {
        return axis == 0   ? Engine::IVec3(plane, w, h)
               : axis == 1 ? Engine::IVec3(w, plane, h)
                           : Engine::IVec3(w, h, plane);
    }

    std::uint32_t CellAt(const Side& side, int w, int h) const { return side.Cells[w * stepWidth + h * stepHeight]; }

    static std::uint64_t Span(int start, int count)
    {
        // Span(2, 3) is 0b11100. A count of 64 needs its own case, as shifting a 64-bit word by 64
        // is undefined.
        return (count == 64 ? ~std::uint64_t(0) : (std::uint64_t(1) << count) - 1) << start;
    }

    // Rows of up to 64 cells: one word each.

    int GrowWidth(const Side& side, int h, int bit) const
    {
        const std::uint64_t same = side.Owner.SameNext[h * side.Owner.RowStride];
        // Bit i of SameNext speaks of cells i and i + 1, so the free bits move down by one to line
        // up. From bit 0, free 0b0111 and same 0b0001 leave a run of one, hence width 2. The shift
        // is split in two because bit + 1 may be 64.
        return 1 + std::countr_one((same >> bit) & (side.Free[h] >> bit >> 1));
    }

    // Takes the first row and then each further row that fits whole, clearing its free bits as it
    // goes, and returns the number of rows taken.
    int GrowHeight(Side& side, int h, int height, int start, int wide, std::uint32_t key) const
    {
        // `inner` lacks the last cell, whose SameNext bit looks beyond the rectangle: a span of
        // 0b11100 has the inner bits 0b01100.
        const std::uint64_t span = Span(start, wide), inner = span & span >> 1;
        side.Free[h] &= ~span;
        int high = 1;
        for (int next = h + 1; next < height; next++, high++)
        {
            if ((side.Free[next] & span) != span) break;
            if (!ignoreColor)
            {
                if ((side.Owner.SameNext[next * side.Owner.RowStride] & inner) != inner) break;
                // The row is of one colour by now, so its first cell speaks for all of it.
                if ((CellAt(side, start, next) & 0xFFFFFF00) != key) break;
            }
            side.Free[next] &= ~span;
        }
        return high;
    }

    // Longer rows: the same, word by word.

    int GrowWidth(const Side& side, int words, int h, int start) const
    {
        const std::uint64_t* same = side.Owner.SameNext + h * side.Owner.RowStride;
        const std::uint64_t* rowFree = side.Free + static_cast<std::ptrdiff_t>(h) * words;
        int wide = 1;
        for (int word = start / 64, bit = start % 64; word < words; word++, bit = 0)
        {
            // The lowest bit of the next word comes in at the top, so that cell 63 can see cell
            // 64. Starting at 62 with cells up to 65 free and alike, word 0 adds two and word 1
            // adds one: width 4.
            const std::uint64_t following = rowFree[word] >> 1 | (word + 1 < words ? rowFree[word + 1] << 63 : 0);
            const int run = std::countr_one((same[word] & following) >> bit);
            wide += std::min(run, 64 - bit);
            // A run that stops short of the word's end is over; only a full one goes on into the
            // next word.
            if (run < 64 - bit) break;
        }
        return wide;
    }

    // Cuts a range of cells into one mask per word and stops at the first that `visit` refuses.
    // Start 60 and width 10 give bits 60 to 63 of word 0, then bits 0 to 5 of word 1. An empty
    // range counts as accepted.
    template <class Visit>
    static bool ForWords(int start, int wide, Visit visit)
    {
        for (int at = start; at < start + wide;)
        {
            const int count = std::min(64 - at % 64, start + wide - at);
            if (!visit(at / 64, Span(at % 64, count))) return false;
            at += count;
        }
        return true;
    }

    int GrowHeight(Side& side, int words, int h, int height, int start, int wide, std::uint32_t key) const
    {
        const auto take = [&](int row) {
            ForWords(start, wide, [&](int word, std::uint64_t span) {
                side.Free[static_cast<std::ptrdiff_t>(row) * words + word] &= ~span;
                return true;
            });
        };
        take(h);
        int high = 1;
        for (int next = h + 1; next < height; next++, high++)
        {
            const std::uint64_t* rowFree = side.Free + static_cast<std::ptrdiff_t>(next) * words;
            if (!ForWords(start, wide, [&](int word, std::uint64_t span) { return (rowFree[word] & span) == span; }))
                break;
            if (!ignoreColor)
            {
                const std::uint64_t* same = side.Owner.SameNext + next * side.Owner.RowStride;
                // One cell less than the width, for the same reason as `inner` above. At width 1
                // nothing is tested here and the key alone decides.
                if (!ForWords(start, wide - 1,
                              [&](int word, std::uint64_t span) { return (same[word] & span) == span; }))
                    break;
                if ((CellAt(side, start, next) & 0xFFFFFF00) != key) break;
            }
            take(next);
        }
        return high;
    }

    const std::uint32_t* voxels;
    int sizes[3];
    bool ignoreColor;
    std::ptrdiff_t stepWidth = 0, stepHeight = 0;
    // Two halves of equal size, one for each side; resizing to a smaller plane keeps the capacity.
    std::vector<std::uint64_t> free;
};

} // namespace Cindrel
