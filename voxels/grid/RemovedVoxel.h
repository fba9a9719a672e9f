#pragma once

#include "engine/core/Math.h"
#include "engine/jobs/NativeList.h"
#include "voxels/grid/Voxel.h"

#include <cstdint>
#include <span>

namespace Cindrel
{

/// A cell that damage or a collapse has emptied, and what was in it.
struct RemovedVoxel
{
    int X, Y, Z;
    std::uint32_t EncodedVoxel;

    Engine::IVec3 Position() const { return {X, Y, Z}; }

    Engine::Color32 Color() const { return VoxelColor(EncodedVoxel); }

    bool operator==(const RemovedVoxel&) const = default;
};

/// Cells that went together. Whoever needs them after the call copies them.
using RemovedVoxelBuffer = std::span<const RemovedVoxel>;

/// Empties a list that will be used again, and gives back the memory of a large one.
inline void EmptyForReuse(Engine::NativeList<RemovedVoxel>& list)
{
    constexpr int most = 64'000;
    if (list.Capacity() > most)
        list = Engine::NativeList<RemovedVoxel>(0);
    else
        list.Clear();
}

} // namespace Cindrel
