#include "engine/physics/internal/MeshTree.h"

#include <array>

namespace Engine
{

namespace
{

/// Spreads ten bits so that two free ones follow each.
std::uint32_t Spread(std::uint32_t value)
{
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
    if (triangleCount == 0) return;

    const int leafCount = (triangleCount + 1) / 2;
    std::vector<Box> boxes(leafCount);
    bounds = Box::Nothing();
    for (int leaf = 0; leaf < leafCount; leaf++)
    {
        Box& box = boxes[leaf];
        box = Box::Nothing();
        for (int triangle = 2 * leaf; triangle < std::min(2 * leaf + 2, triangleCount); triangle++)
        {
            const Triangle corners = At(triangle);
            box.Min = Min(box.Min, Min(corners.A, Min(corners.B, corners.C)));
            box.Max = Max(box.Max, Max(corners.A, Max(corners.B, corners.C)));
        }
        bounds.Min = Min(bounds.Min, box.Min);
        bounds.Max = Max(bounds.Max, box.Max);
    }

    const Vec3 scale = Vec3(1023) / Max(bounds.Max - bounds.Min, Vec3(1e-6f));
    std::vector<Keyed> order(leafCount);
    for (int leaf = 0; leaf < leafCount; leaf++)
    {
        const Vec3 cell = ((boxes[leaf].Min + boxes[leaf].Max) * 0.5f - bounds.Min) * scale;
        order[leaf] = {Spread(static_cast<std::uint32_t>(cell.x)) | Spread(static_cast<std::uint32_t>(cell.y)) << 1 |
                           Spread(static_cast<std::uint32_t>(cell.z)) << 2,
                       static_cast<std::uint32_t>(leaf)};
    }
    SortByKey(order);

    leaves.resize(leafCount);
    std::vector<Box> items(leafCount);
    for (int i = 0; i < leafCount; i++)
    {
        leaves[i] = order[i].leaf;
        items[i] = boxes[order[i].leaf];
    }

    nodes.reserve(leafCount / 3 + 8);
    while (true)
    {
        const int itemCount = static_cast<int>(items.size());
        const int nodeCount = (itemCount + 3) / 4;
        levels.push_back({static_cast<int>(nodes.size()), itemCount});
        std::vector<Box> above(nodeCount, Box::Nothing());
        for (int i = 0; i < nodeCount; i++)
        {
            Node& node = nodes.emplace_back();
            for (int k = 0; k < 4; k++)
            {
                const Box& box = items[std::min(4 * i + k, itemCount - 1)];
                for (int axis = 0; axis < 3; axis++)
                {
                    node.min[axis][k] = box.Min[axis];
                    node.max[axis][k] = box.Max[axis];
                }
                above[i].Min = Min(above[i].Min, box.Min);
                above[i].Max = Max(above[i].Max, box.Max);
            }
        }
        if (nodeCount == 1) return;
        items = std::move(above);
    }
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
