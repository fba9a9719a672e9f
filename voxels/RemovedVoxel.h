#pragma once

#include "engine/core/Math.h"

#include <cstdint>

namespace Cindrel
{

/// A cell that damage or a collapse has emptied, and what was in it.
struct RemovedVoxel
{
    int X, Y, Z;
    std::uint32_t EncodedVoxel;

    Engine::IVec3 Position() const { return {X, Y, Z}; }

    bool operator==(const RemovedVoxel&) const = default;
};

} // namespace Cindrel
