#pragma once

#include "engine/core/Math.h"

#include <cstdint>

namespace Cindrel
{

// A voxel value is 0xRRGGBBff. The low 6 bits are transient flags and never part of what is stored or compared; black
// is therefore 0x00000040. Everything below 64 is empty. The grids of voxel objects hold 0 for that, so what reads many
// cells of them asks for 0 alone.

inline constexpr std::uint32_t TransientFaceFlagsMask = 63;
inline constexpr std::uint32_t ColorMask = 0xFFFFFF00;

constexpr bool IsEmpty(std::uint32_t voxel)
{
    return voxel <= TransientFaceFlagsMask;
}

constexpr std::uint32_t CleanVoxel(std::uint32_t voxel)
{
    return voxel & ~TransientFaceFlagsMask;
}

constexpr std::uint32_t MakeVoxel(Engine::Color32 color)
{
    return std::uint32_t(color.r) << 24 | std::uint32_t(color.g) << 16 | std::uint32_t(color.b) << 8 | 64;
}

constexpr Engine::Color32 VoxelColor(std::uint32_t voxel)
{
    return {std::uint8_t(voxel >> 24), std::uint8_t(voxel >> 16), std::uint8_t(voxel >> 8), 255};
}

constexpr bool IsSameColor(std::uint32_t voxel1, std::uint32_t voxel2)
{
    return (voxel1 ^ voxel2) < 256 && voxel1 != 0 && voxel2 != 0;
}

} // namespace Cindrel
