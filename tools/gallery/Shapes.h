/*
 * Turns lists of coloured boxes into one mesh, which gives the pages their walls, towers and
 * tanks. Each side of a box gets four vertices of its own, since corners can't be shared between
 * sides that differ in normal and colour.
 */
#pragma once

#include "engine/render/Mesh.h"

#include <array>
#include <memory>
#include <vector>

namespace Gallery
{

using namespace Engine;

/// A box of one size with a colour for each side: left, right, bottom, top, back, front.
struct ColoredBox
{
    Vec3 Min, Size;
    std::array<Color32, 6> Colors;
};

inline std::array<Color32, 6> Plain(Color32 color)
{
    return {color, color, color, color, color, color};
}

/// The faces of all boxes, as voxel meshes have them: four corners each, from the lowest round the face.
inline std::shared_ptr<Mesh> MakeBoxes(std::string name, const std::vector<ColoredBox>& boxes)
{
    auto data = std::make_shared<MeshData>();
    const int quads = static_cast<int>(boxes.size()) * 6;
    // 24 vertices and 36 indices for each box; the loops below fill exactly these.
    data->Allocate(VoxelMeshVertex::Layout, quads * 4, quads * 6, IndexFormat::UInt32);
    VoxelMeshVertex* vertex = data->Vertices<VoxelMeshVertex>().data();
    std::uint32_t* index = data->Indices<std::uint32_t>().data();
    std::uint32_t first = 0;
    Box bounds = Box::Nothing();
    for (const ColoredBox& box : boxes)
    {
        bounds.Encapsulate(Box{box.Min, box.Min + box.Size});
        for (int side = 0; side < 6; side++, first += 4)
        {
            // Side 3, for example, is axis 1 and positive: the top.
            const int axis = side / 2;
            const bool isPositive = side % 2;
            Vec3 origin = box.Min, width, height, normal;
            if (isPositive) origin[axis] += box.Size[axis];
            normal[axis] = isPositive ? 1.f : -1.f;
            const int widthAxis = axis == 0 ? 1 : 0, heightAxis = axis == 2 ? 1 : 2;
            // Only one component is set in each; the others have to stay 0.
            width[widthAxis] = box.Size[widthAxis];
            height[heightAxis] = box.Size[heightAxis];
            // Picks the order in which the cross product of the first two edges points out of the
            // box. Width times height points along x and z but against y, so the bottom and top
            // take the opposite order. This holds for positive sizes.
            const bool isWidthFirst = (axis == 1) != isPositive;
            const Vec3 corners[] = {origin, origin + (isWidthFirst ? width : height), origin + width + height,
                                    origin + (isWidthFirst ? height : width)};
            for (const Vec3 corner : corners)
                *vertex++ = {corner, PackNormal(normal), box.Colors[static_cast<std::size_t>(side)]};
            for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
                *index++ = first + corner;
        }
    }
    // Without boxes the bounds would still be the inverted start value, so an empty box takes its
    // place.
    data->SetBounds(boxes.empty() ? Box{} : bounds);
    return std::make_shared<Mesh>(std::move(name), data);
}

} // namespace Gallery
