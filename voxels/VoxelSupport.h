#pragma once

#include "voxels/VoxelIslands.h"

#include <vector>

namespace Cindrel
{

/// Sides of an object's occupied box whose outermost cells hold it.
enum class VoxelSupportFaces : std::uint8_t
{
    None = 0,
    NegativeX = 1,
    PositiveX = 2,
    NegativeY = 4,
    PositiveY = 8,
    NegativeZ = 16,
    PositiveZ = 32
};

constexpr VoxelSupportFaces operator|(VoxelSupportFaces a, VoxelSupportFaces b)
{
    return static_cast<VoxelSupportFaces>(static_cast<std::uint8_t>(a) | static_cast<std::uint8_t>(b));
}

constexpr bool Has(VoxelSupportFaces faces, VoxelSupportFaces face)
{
    return static_cast<std::uint8_t>(faces) & static_cast<std::uint8_t>(face);
}

/// Cells from Min up to, but without, MaxExclusive; already clipped to the grid.
struct CompiledVoxelSupportBox
{
    Engine::IVec3 Min, MaxExclusive;
};

/// What a capture tells about the grid as a whole.
struct VoxelSupportMetadata
{
    int OccupiedCount = 0;
    bool XRunOverflow = false;           // there were more runs than asked for: the list can't be used
    bool AuthoredSupportPresent = false; // at least one cell holds by itself
};

/// Looks at a grid before damage changes it: which cells hold the object, and, if asked, all runs of cells along x.
///
/// The support comes from faces and boxes, or from a mask that an earlier capture has stored. With a mask to fill, it
/// gets the same bits as SupportBits.
struct CaptureVoxelSupportSnapshotJob
{
    VoxelGrid Voxels;
    VoxelSupportFaces SupportFaces = VoxelSupportFaces::None;
    std::shared_ptr<const std::vector<CompiledVoxelSupportBox>> SupportBoxes;
    Engine::NativeArray<int> ExternalAnchorIndices;        // optional
    Engine::NativeArray<std::uint64_t> SupportBits;        // optional: only the mask is wanted
    Engine::NativeArray<std::uint64_t> ExternalAnchorBits; // optional
    Engine::NativeArray<std::uint64_t> SupportMask;        // optional
    bool TakesSupportFromMask = false;
    bool CaptureXRuns = false;
    int MaximumXRunCount = 0;
    Engine::NativeList<PackedVoxelXRun> InitialXRuns;
    Engine::NativeArray<VoxelSupportMetadata> Metadata; // one

    void Execute() const;
};

} // namespace Cindrel
