#pragma once

#include "voxels/support/VoxelIslands.h"
#include "voxels/support/VoxelSupportSettings.h"

#include <vector>

namespace Cindrel
{

/// What a capture tells about the grid as a whole.
struct VoxelSupportMetadata
{
    int OccupiedCount = 0;
    bool XRunOverflow = false;           // there were more runs than asked for: the list can't be used
    bool AuthoredSupportPresent = false; // at least one cell holds by itself
};

/// Looks at a grid before damage changes it: which cells hold the object, and, if asked, all runs of cells along x.
struct CaptureVoxelSupportSnapshotJob
{
    VoxelGrid Voxels;
    VoxelSupportFaces SupportFaces = VoxelSupportFaces::None;
    std::shared_ptr<const std::vector<CompiledVoxelSupportBox>> SupportBoxes;
    Engine::NativeArray<int> ExternalAnchorIndices; // optional
    Engine::NativeArray<std::uint64_t> SupportBits;
    Engine::NativeArray<std::uint64_t> ExternalAnchorBits; // optional
    bool CaptureXRuns = false;
    int MaximumXRunCount = 0;
    Engine::NativeList<PackedVoxelXRun> InitialXRuns;
    Engine::NativeArray<VoxelSupportMetadata> Metadata; // one

    void Execute() const;
};

} // namespace Cindrel
