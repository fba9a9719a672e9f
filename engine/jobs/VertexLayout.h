#pragma once

#include "engine/core/Math.h"

#include <array>
#include <cstdint>

namespace Engine
{

/// Where the attributes of a vertex lie. The position comes first in every layout; the others may be missing.
struct VertexLayout
{
    static constexpr int None = -1;

    int Size = 12;          // bytes a vertex
    int Normal = None;      // offset of 4 × int8, -127 to 127 for -1 to 1
    int Color = None;       // offset of 4 × uint8, sRGB
    int Coordinates = None; // offset of 2 × float, (0, 0) is the bottom left of a picture

    bool operator==(const VertexLayout&) const = default;
};

/// The position alone: all that colliders need.
struct PositionVertex
{
    Vec3 Position;

    static constexpr VertexLayout Layout{};
};

struct VoxelMeshVertex
{
    Vec3 Position;
    std::array<std::int8_t, 4> Normal{};
    Color32 Color;

    static constexpr VertexLayout Layout{.Size = 20, .Normal = 12, .Color = 16};
};

static_assert(sizeof(PositionVertex) == 12 && sizeof(VoxelMeshVertex) == 20);

/// A direction as vertices store it.
std::array<std::int8_t, 4> PackNormal(Vec3 normal);

} // namespace Engine
