/*
 * Builds a tree of boxes, four to a node, over the triangles of a mesh. SortLeaves boxes the
 * triangles in pairs and orders the pairs along a Morton curve; AddLevel is then fed its own
 * results until a single box is left. Vertices and indices are read in place through At, so the
 * mesh data has to outlive the tree.
 */
#include "engine/physics/internal/MeshTree.h"

#include <array>

namespace Engine
{

namespace
{

/// Spreads ten bits so that two free ones follow each.
std::uint32_t Spread(std::uint32_t value)
{
    // Takes values below 1024. Binary 11 becomes 1001, which leaves room for the bits of the other
    // two axes.
    value = (value | value << 16) & 0x030000FF;
    value = (value | value << 8) & 0x0300F00F;
    value = (value | value << 4) & 0x030C30C3;
    return (value | value << 2) & 0x09249249;
}

struct Keyed
{
    std::uint32_t key, leaf;
};

/// Three passes over ten bits each; equal keys keep their order.
void SortByKey(std::vector<Keyed>& items)
{
    std::vector<Keyed> other(items.size());
    for (int shift = 0; shift < 30; shift += 10)
    {
        // Counts go one slot up, so that after summing each slot holds the place where its key
        // starts.
        std::array<std::uint32_t, 1025> starts{};
        for (const Keyed& item : items)
            starts[(item.key >> shift & 1023) + 1]++;
        for (int i = 1; i < 1025; i++)
            starts[i] += starts[i - 1];
        for (const Keyed& item : items)
            other[starts[item.key >> shift & 1023]++] = item;
        items.swap(other);
    }
}

} // namespace

MeshTree::MeshTree(const MeshData& data)
{
    const std::span<const std::byte> vertexBytes = data.VertexBytes();
    vertices = vertexBytes.data();
    stride = data.Layout().Size;
    indices = data.IndexBytes().data();
    wideIndices = data.Format() == IndexFormat::UInt32;
    triangleCount = data.IndexCount() / 3;
    // Leaves `levels` empty, which the lookups check first.
    if (triangleCount == 0) return;

    std::vector<Box> boxes = SortLeaves();
    nodes.reserve(leaves.size() / 3 + 8);
    // The second condition gives a single leaf its root. Ten triangles make 5 leaves, then 2
    // nodes, then 1.
    while (boxes.size() > 1 || levels.empty())
        boxes = AddLevel(boxes);
}

std::vector<Box> MeshTree::SortLeaves()
{
    // Rounded up: with an odd count the last leaf holds one triangle.
    const int leafCount = (triangleCount + 1) / 2;
    std::vector<Box> boxes(leafCount, Box::Nothing());
    bounds = Box::Nothing();
    for (int leaf = 0; leaf < leafCount; leaf++)
    {
        for (int triangle = 2 * leaf; triangle < std::min(2 * leaf + 2, triangleCount); triangle++)
        {
            const Triangle corners = At(triangle);
            for (const Vec3 corner : {corners.A, corners.B, corners.C})
                boxes[leaf].Encapsulate(corner);
        }
        bounds.Encapsulate(boxes[leaf]);
    }

    // The lower limit keeps a flat mesh from dividing by zero; cells run from 0 to 1023 and fit
    // Spread.
    const Vec3 scale = Vec3(1023) / Max(bounds.Max - bounds.Min, Vec3(1e-6f));
    std::vector<Keyed> order(leafCount);
    for (int leaf = 0; leaf < leafCount; leaf++)
    {
        const Vec3 cell = (boxes[leaf].Center() - bounds.Min) * scale;
        order[leaf] = {Spread(static_cast<std::uint32_t>(cell.x)) | Spread(static_cast<std::uint32_t>(cell.y)) << 1 |
                           Spread(static_cast<std::uint32_t>(cell.z)) << 2,
                       static_cast<std::uint32_t>(leaf)};
    }
    SortByKey(order);

    std::vector<Box> sorted;
    sorted.reserve(leafCount);
    leaves.reserve(leafCount);
    for (const Keyed& item : order)
    {
        leaves.push_back(item.leaf);
        sorted.push_back(boxes[item.leaf]);
    }
    return sorted;
}

std::vector<Box> MeshTree::AddLevel(std::span<const Box> items)
{
    const int itemCount = static_cast<int>(items.size());
    levels.push_back({static_cast<int>(nodes.size()), itemCount});
    std::vector<Box> above((itemCount + 3) / 4, Box::Nothing());
    for (int i = 0; i < std::ssize(above); i++)
    {
        Node& node = nodes.emplace_back();
        for (int k = 0; k < 4; k++)
        {
            // The last node repeats the last box in its free places. The lookups leave these out
            // by ItemsOf, or they would visit items that don't exist.
            const Box& box = items[std::min(4 * i + k, itemCount - 1)];
            for (int axis = 0; axis < 3; axis++)
            {
                node.min[axis][k] = box.Min[axis];
                node.max[axis][k] = box.Max[axis];
            }
            above[i].Encapsulate(box);
        }
    }
    return above;
}

Triangle MeshTree::At(int triangle) const
{
    const std::size_t first = static_cast<std::size_t>(triangle) * 3;
    if (wideIndices)
    {
        const auto* corner = static_cast<const std::uint32_t*>(indices) + first;
        return {Corner(corner[0]), Corner(corner[1]), Corner(corner[2])};
    }
    const auto* corner = static_cast<const std::uint16_t*>(indices) + first;
    return {Corner(corner[0]), Corner(corner[1]), Corner(corner[2])};
}

} // namespace Engine
