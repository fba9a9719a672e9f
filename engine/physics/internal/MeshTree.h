#pragma once

#include "engine/core/Math.h"
#include "engine/jobs/MeshData.h"

#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

namespace Engine
{

struct Triangle
{
    Vec3 A, B, C;

    /// Of length twice the area; it points out of the solid.
    Vec3 Outwards() const { return Cross(B - A, C - A); }
};

/// Boxes over a mesh, for lookups. A leaf is two triangles that follow each other in the mesh: one rectangle of a voxel
/// wall. Leaves are sorted along a curve that fills space, and the boxes above them are put together from below, four
/// to a node: built in a fraction of a millisecond, and without a pointer.
class MeshTree
{
public:
    explicit MeshTree(const MeshData& data);

    bool IsEmpty() const { return triangleCount == 0; }

    const Box& Bounds() const { return bounds; }

    Triangle At(int triangle) const;

    /// visit(triangle) for each one whose leaf meets the box, until it says false.
    template <class Visit>
    void InBox(const Box& box, Visit visit) const;

    /// visit(triangle) for each one whose leaf is met by a box of half size `half` on its way from `from` by `way`,
    /// near ones first. `reach` is the part of the way that still counts, 1 at first; the visitor shortens it when it
    /// hits.
    template <class Visit>
    void Along(Vec3 from, Vec3 way, Vec3 half, float& reach, Visit visit) const;

    /// visit(triangle) for those that may lie nearer to the point than the root of `distance2`, near ones first; the
    /// visitor lowers it when it finds one.
    template <class Visit>
    void Near(Vec3 point, float& distance2, Visit visit) const;

private:
    using Four = float __attribute__((vector_size(16)));
    using FourBits = std::int32_t __attribute__((vector_size(16)));

    struct Node
    {
        Four min[3], max[3];
    };

    struct Level
    {
        int first; // index of its first node
        int items; // how many boxes its nodes hold
    };

    struct Place
    {
        int level, node;
    };

    /// Nodes that are yet to be visited.
    class Waiting
    {
    public:
        struct Entry
        {
            Place place;
            float away;
        };

        explicit Waiting(Place top) { Add(top, 0); }

        bool IsEmpty() const { return count == 0; }

        Entry Take()
        {
            bottom = --count;
            return entries[count];
        }

        /// Of those that come between two calls of Take, the nearest is taken first.
        void Add(Place place, float away)
        {
            int spot = count++;
            for (; spot > bottom && entries[spot - 1].away < away; spot--)
                entries[spot] = entries[spot - 1];
            entries[spot] = {place, away};
        }

    private:
        Entry entries[64];
        int count = 0, bottom = 0;
    };

    /// Returns their boxes along the curve.
    std::vector<Box> SortLeaves();

    /// Puts nodes over these boxes and returns those of the nodes.
    std::vector<Box> AddLevel(std::span<const Box> items);

    static int Bits(FourBits mask)
    {
        mask &= FourBits{1, 2, 4, 8};
        return mask[0] | mask[1] | mask[2] | mask[3];
    }

    int ItemsOf(const Level& level, int node) const { return std::min(4, level.items - 4 * node); }

    template <class Visit>
    bool VisitLeaf(int leaf, Visit& visit) const
    {
        const int first = static_cast<int>(leaves[leaf]) * 2;
        if (!visit(first)) return false;
        return first + 1 >= triangleCount || visit(first + 1);
    }

    Vec3 Corner(std::uint32_t index) const
    {
        Vec3 corner;
        std::memcpy(&corner, vertices + static_cast<std::size_t>(index) * stride, sizeof(corner));
        return corner;
    }

    const std::byte* vertices = nullptr; // of the sealed data, which whoever holds the tree keeps as well
    const void* indices = nullptr;
    std::size_t stride = 0;
    bool wideIndices = false;
    int triangleCount = 0;
    Box bounds;
    std::vector<std::uint32_t> leaves; // numbers of triangle pairs, along the curve
    std::vector<Node> nodes;           // level by level, from the leaves up
    std::vector<Level> levels;
};

template <class Visit>
void MeshTree::InBox(const Box& box, Visit visit) const
{
    if (levels.empty()) return;
    Place stack[64];
    int count = 0;
    stack[count++] = {static_cast<int>(levels.size()) - 1, 0};
    while (count > 0)
    {
        const Place place = stack[--count];
        const Level& level = levels[place.level];
        const Node& node = nodes[level.first + place.node];
        FourBits meets = (node.min[0] <= box.Max.x) & (node.max[0] >= box.Min.x);
        meets &= (node.min[1] <= box.Max.y) & (node.max[1] >= box.Min.y);
        meets &= (node.min[2] <= box.Max.z) & (node.max[2] >= box.Min.z);
        const int bits = Bits(meets) & ((1 << ItemsOf(level, place.node)) - 1);
        for (int i = 0; i < 4; i++)
        {
            if (!(bits >> i & 1)) continue;
            const int item = 4 * place.node + i;
            if (place.level > 0)
                stack[count++] = {place.level - 1, item};
            else if (!VisitLeaf(item, visit))
                return;
        }
    }
}

template <class Visit>
void MeshTree::Along(Vec3 from, Vec3 way, Vec3 half, float& reach, Visit visit) const
{
    if (levels.empty()) return;
    float inverse[3];
    for (int axis = 0; axis < 3; axis++)
        inverse[axis] = std::abs(way[axis]) > 1e-20f ? 1 / way[axis] : std::copysign(1e20f, way[axis]);

    Waiting waiting({static_cast<int>(levels.size()) - 1, 0});
    while (!waiting.IsEmpty())
    {
        const auto entry = waiting.Take();
        if (entry.away > reach) continue;
        const Level& level = levels[entry.place.level];
        const Node& node = nodes[level.first + entry.place.node];
        Four start = {0, 0, 0, 0}, end = {reach, reach, reach, reach};
        for (int axis = 0; axis < 3; axis++)
        {
            const Four low = (node.min[axis] - half[axis] - from[axis]) * inverse[axis];
            const Four high = (node.max[axis] + half[axis] - from[axis]) * inverse[axis];
            const Four near = inverse[axis] > 0 ? low : high, far = inverse[axis] > 0 ? high : low;
            start = start > near ? start : near;
            end = end < far ? end : far;
        }
        const int bits = Bits(start <= end) & ((1 << ItemsOf(level, entry.place.node)) - 1);
        for (int i = 0; i < 4; i++)
        {
            if (!(bits >> i & 1) || start[i] > reach) continue;
            const int item = 4 * entry.place.node + i;
            if (entry.place.level > 0)
                waiting.Add({entry.place.level - 1, item}, start[i]);
            else
                VisitLeaf(item, visit);
        }
    }
}

template <class Visit>
void MeshTree::Near(Vec3 point, float& distance2, Visit visit) const
{
    if (levels.empty()) return;
    Waiting waiting({static_cast<int>(levels.size()) - 1, 0});
    while (!waiting.IsEmpty())
    {
        const auto entry = waiting.Take();
        if (entry.away >= distance2) continue;
        const Level& level = levels[entry.place.level];
        const Node& node = nodes[level.first + entry.place.node];
        Four away2 = {0, 0, 0, 0};
        for (int axis = 0; axis < 3; axis++)
        {
            const Four below = node.min[axis] - point[axis], above = point[axis] - node.max[axis], none = {0, 0, 0, 0};
            const Four away = (below > none ? below : none) + (above > none ? above : none);
            away2 += away * away;
        }
        for (int i = 0; i < ItemsOf(level, entry.place.node); i++)
        {
            if (away2[i] >= distance2) continue;
            const int item = 4 * entry.place.node + i;
            if (entry.place.level > 0)
                waiting.Add({entry.place.level - 1, item}, away2[i]);
            else
                VisitLeaf(item, visit);
        }
    }
}

} // namespace Engine
