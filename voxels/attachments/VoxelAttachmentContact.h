#pragma once

#include "engine/core/Math.h"

#include <boost/describe/class.hpp>

namespace Cindrel
{

/// Two cells that touch across the seam between two voxel objects, each in its own object's grid.
struct VoxelAttachmentContact
{
    Engine::IVec3 VoxelA{0}, VoxelB{0};

    bool operator==(const VoxelAttachmentContact&) const = default;

    BOOST_DESCRIBE_CLASS(VoxelAttachmentContact, (), (VoxelA, VoxelB), (), ())
};

} // namespace Cindrel
