#pragma once

#include "engine/core/Math.h"

#include <cstdint>

namespace Cindrel
{

/// A rectangle of faces in one plane of a grid. Planes lie between two layers of cells: on an axis of size n there are
/// n + 1 of them. Width and height run along y and z on x planes, x and z on y planes, x and y on z planes.
struct VoxelQuad
{
    static constexpr std::uint32_t PositiveDirectionFlag = 4;
    static constexpr int MaximumAxisSize = 65535;

    std::uint16_t originX, originY, originZ; // the corner with the smallest coordinates
    std::uint16_t width, height;
    std::uint32_t Voxel; // bits 0-1 the axis, bit 2 looks along it, bits 8-31 the colour

    static VoxelQuad Create(int axis, bool positive, Engine::IVec3 origin, int width, int height, std::uint32_t key)
    {
        return {static_cast<std::uint16_t>(origin.x),
                static_cast<std::uint16_t>(origin.y),
                static_cast<std::uint16_t>(origin.z),
                static_cast<std::uint16_t>(width),
                static_cast<std::uint16_t>(height),
                (key & 0xFFFFFF00) | static_cast<std::uint32_t>(axis) | (positive ? PositiveDirectionFlag : 0)};
    }

    /// Throws ArgumentError for a grid that the fields above can't describe.
    static void CheckAxisSizes(int sizeX, int sizeY, int sizeZ);

    Engine::IVec3 Origin() const { return {originX, originY, originZ}; }

    int Width() const { return width; }

    int Height() const { return height; }

    int Axis() const { return static_cast<int>(Voxel & 3); }

    bool IsPositive() const { return Voxel & PositiveDirectionFlag; }

    bool operator==(const VoxelQuad&) const = default;
};

} // namespace Cindrel
