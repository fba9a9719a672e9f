#pragma once

#include "voxels/attachments/VoxelAttachmentContact.h"
#include "voxels/grid/NativeArray3d.h"

#include <vector>

namespace Cindrel
{

/// A grid where it stands: from its cells to the space that all parts share.
struct PlacedGrid
{
    VoxelGrid Grid;
    Engine::Matrix4 CellsToSpace;
};

/// How two parts of a structure lie to each other.
struct PartContacts
{
    /// All pairs of cells that touch: a point a quarter of a cell outside a face of the finer part lies in a solid cell
    /// of the other.
    std::vector<VoxelAttachmentContact> Touching;

    /// Solid cells of the finer part whose middle lies in the other.
    int Overlapping = 0;
};

PartContacts FindPartContacts(const PlacedGrid& a, const PlacedGrid& b);

} // namespace Cindrel
