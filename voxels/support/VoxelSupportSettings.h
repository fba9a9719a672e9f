#pragma once

#include "engine/core/Math.h"

#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>
#include <cstdint>

namespace Cindrel
{

/// Sides of an object's occupied box whose outermost cells hold it. They add up; in files the sum is a number.
enum class VoxelSupportFaces : std::uint8_t
{
    None = 0,
    NegativeX = 1,
    PositiveX = 2,
    NegativeY = 4,
    PositiveY = 8,
    NegativeZ = 16,
    PositiveZ = 32,
    All = 63
};

BOOST_DESCRIBE_ENUM(VoxelSupportFaces, None, NegativeX, PositiveX, NegativeY, PositiveY, NegativeZ, PositiveZ, All)

constexpr VoxelSupportFaces operator|(VoxelSupportFaces a, VoxelSupportFaces b)
{
    return static_cast<VoxelSupportFaces>(static_cast<std::uint8_t>(a) | static_cast<std::uint8_t>(b));
}

constexpr bool Has(VoxelSupportFaces faces, VoxelSupportFaces face)
{
    return static_cast<std::uint8_t>(faces) & static_cast<std::uint8_t>(face);
}

/// What may remove the cells that hold an object.
enum class VoxelSupportDestructionFlags : std::uint8_t
{
    None = 0,
    OnDamage = 1,
    OnCollapse = 2,
    All = 3
};

BOOST_DESCRIBE_ENUM(VoxelSupportDestructionFlags, None, OnDamage, OnCollapse, All)

constexpr bool Has(VoxelSupportDestructionFlags flags, VoxelSupportDestructionFlags flag)
{
    return static_cast<std::uint8_t>(flags) & static_cast<std::uint8_t>(flag);
}

/// Cells from Min up to, but without, MaxExclusive; already clipped to a grid. All zeros when nothing is left.
struct CompiledVoxelSupportBox
{
    Engine::IVec3 Min{0}, MaxExclusive{0};

    bool IsEmpty() const { return Min.x >= MaxExclusive.x || Min.y >= MaxExclusive.y || Min.z >= MaxExclusive.z; }

    bool operator==(const CompiledVoxelSupportBox&) const = default;
};

/// An authored box, in cells, whose solid cells hold the object. It may reach beyond the grid.
class VoxelSupportBox
{
public:
    /// Invalid.
    VoxelSupportBox() = default;

    /// Throws when the size isn't positive on every axis.
    VoxelSupportBox(Engine::IVec3 min, Engine::IVec3 size);

    Engine::IVec3 Min() const { return min; }

    Engine::IVec3 Size() const { return size; }

    bool IsValid() const { return size.x >= 1 && size.y >= 1 && size.z >= 1; }

    CompiledVoxelSupportBox Compile(Engine::IVec3 gridSize) const;

    bool operator==(const VoxelSupportBox&) const = default;

private:
    Engine::IVec3 min{0}, size{0};

    BOOST_DESCRIBE_CLASS(VoxelSupportBox, (), (), (), (min, size))
};

} // namespace Cindrel
