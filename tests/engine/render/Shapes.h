/*
 * Builds a cube mesh for render tests, one quad per side, so that a picture shows by colour which
 * side is seen.
 */
#pragma once

#include "engine/render/Mesh.h"

#include <memory>

namespace Engine
{

/// A voxel of size 1 with a colour for each side: dark on the negative sides, bright on the positive ones; red across,
/// green up, blue along.
inline std::shared_ptr<Mesh> MakeCube()
{
    auto data = std::make_shared<MeshData>();
    // Six sides with 4 vertices and 6 indices each. Corners aren't shared between sides, as normal
    // and colour differ.
    data->Allocate(VoxelMeshVertex::Layout, 24, 36, IndexFormat::UInt16);
    const Color32 colors[] = {{128, 0, 0}, {255, 0, 0}, {0, 128, 0}, {0, 255, 0}, {0, 0, 128}, {0, 0, 255}};
    auto vertices = data->Vertices<VoxelMeshVertex>();
    auto indices = data->Indices<std::uint16_t>();
    int quad = 0;
    for (int axis = 0; axis < 3; axis++)
        for (int positive = 0; positive < 2; positive++, quad++)
        {
            Vec3 origin, width, height, normal;
            origin[axis] = static_cast<float>(positive);
            normal[axis] = positive ? 1.f : -1.f;
            // Width and height take the two axes that the normal leaves free, for example x and z
            // for the y sides.
            width[axis == 0 ? 1 : 0] = 1;
            height[axis == 2 ? 1 : 2] = 1;
            // Keeps the corners turning the same way seen from outside. For x, width cross height
            // is y cross z = +x, so the positive side goes width first; for y it is x cross z =
            // -y, so there the order is reversed.
            const bool widthFirst = (axis == 1) != (positive == 1);
            const Vec3 corners[] = {origin, origin + (widthFirst ? width : height), origin + width + height,
                                    origin + (widthFirst ? height : width)};
            for (int i = 0; i < 4; i++)
                vertices[quad * 4 + i] = {corners[i], PackNormal(normal), colors[quad]};
            const int order[] = {0, 1, 2, 0, 2, 3};
            for (int i = 0; i < 6; i++)
                indices[quad * 6 + i] = static_cast<std::uint16_t>(quad * 4 + order[i]);
        }
    data->SetBounds({{0, 0, 0}, {1, 1, 1}});
    return std::make_shared<Mesh>("Cube", data);
}

} // namespace Engine
