/*
 * Checks authored support boxes and clips them to a grid, turning a start and size into a
 * half-open range.
 */
#include "voxels/support/VoxelSupportSettings.h"

#include "engine/core/Errors.h"

#include <algorithm>
#include <fmt/format.h>

namespace Cindrel
{

using namespace Engine;

VoxelSupportBox::VoxelSupportBox(IVec3 min, IVec3 size) : min(min), size(size)
{
    if (!IsValid())
        throw ArgumentOutOfRangeError("size", fmt::format("({}, {}, {})", size.x, size.y, size.z),
                                      "Every support-box size component must be positive.");
}

CompiledVoxelSupportBox VoxelSupportBox::Compile(IVec3 gridSize) const
{
    if (!IsValid()) return {};
    CompiledVoxelSupportBox box;
    for (int axis = 0; axis < 3; axis++)
    {
        // Summed in 64 bits, since a start near the int limit plus a size could overflow before
        // clamping.
        const std::int64_t end = static_cast<std::int64_t>(min[axis]) + size[axis];
        box.Min[axis] = std::clamp(min[axis], 0, gridSize[axis]);
        box.MaxExclusive[axis] = static_cast<int>(std::clamp<std::int64_t>(end, 0, gridSize[axis]));
    }
    // A box wholly outside, such as 12 to 15 clamped to 10 and 10, becomes all zeros, so empty
    // results compare equal.
    return box.IsEmpty() ? CompiledVoxelSupportBox() : box;
}

} // namespace Cindrel
