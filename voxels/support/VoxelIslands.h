#pragma once

#include "engine/jobs/NativeList.h"
#include "voxels/grid/NativeArray3d.h"
#include "voxels/grid/RemovedVoxel.h"

#include <cstdint>

namespace Cindrel
{

enum class VoxelCollapseState : std::uint8_t
{
    Anchor = 128,
    AuthoredSupport = 64
};

constexpr std::uint8_t BitOf(VoxelCollapseState state)
{
    return static_cast<std::uint8_t>(state);
}

/// Cells that hang together by faces and edges, and what holds them.
struct VoxelIslandMetadata
{
    std::uint8_t anchorFlags = 0; // both bits with authored support, only that of the anchor with an outside one
    int VoxelStart = 0;           // cells of all islands before this one
    int VoxelCount = 0;

    bool HasLocalAnchor() const { return anchorFlags & BitOf(VoxelCollapseState::Anchor); }

    bool HasAuthoredSupport() const { return anchorFlags & BitOf(VoxelCollapseState::AuthoredSupport); }

    bool operator==(const VoxelIslandMetadata&) const = default;
};

/// Occupied cells side by side in one row along x, in 32 bits.
class PackedVoxelXRun
{
public:
    static constexpr int MaxAxisSize = 256;

    PackedVoxelXRun() = default;

    PackedVoxelXRun(int xStart, int length, int row)
        : value((static_cast<std::uint32_t>(xStart) & 255) | (static_cast<std::uint32_t>(length - 1) & 255) << 8 |
                static_cast<std::uint32_t>(row) << 16)
    {}

    int XStart() const { return static_cast<int>(value & 255); }

    int Length() const { return static_cast<int>(value >> 8 & 255) + 1; }

    int XEnd() const { return XStart() + Length() - 1; }

    int Row() const { return static_cast<int>(value >> 16); } // y + SizeY · z

    int GetFlatStart(int sizeX) const { return Row() * sizeX + XStart(); }

    static bool SupportsDimensions(int sizeX, int sizeY, int sizeZ)
    {
        return static_cast<std::uint32_t>((sizeX - 1) | (sizeY - 1) | (sizeZ - 1)) < MaxAxisSize;
    }

    bool operator==(const PackedVoxelXRun&) const = default;

private:
    std::uint32_t value;
};

/// The runs of each island, in ascending order: those of island c stand in RunOrder from GetRunStart(c) to
/// ComponentRunEnds[c].
struct VoxelComponentRuns
{
    Engine::NativeList<PackedVoxelXRun> LiveRuns;
    Engine::NativeList<int> RunOrder;
    Engine::NativeList<int> ComponentRunEnds;

    int GetRunStart(int component) const { return component == 0 ? 0 : ComponentRunEnds[component - 1]; }
};

/// What both ways of labelling find. Their islands, counts and flags are the same.
struct VoxelIslandLabels
{
    Engine::NativeList<VoxelIslandMetadata> Islands{64};
    Engine::NativeArray<int> ContactComponents; // the island of each contact cell, or -1

    bool UsesComponentRuns = false;
    Engine::NativeList<int> ComponentVoxelIndices{0}; // the cells of each island one after another; without runs
    VoxelComponentRuns ComponentRuns{Engine::NativeList<PackedVoxelXRun>(0), Engine::NativeList<int>(0),
                                     Engine::NativeList<int>(0)};
};

/// Walks from cell to cell: right for any grid.
struct LabelVoxelIslandsJob
{
    VoxelGrid Voxels;
    Engine::NativeArray<std::uint64_t> SupportBits;
    Engine::NativeArray<std::uint64_t> ExternalAnchorBits; // optional
    Engine::NativeArray<int> ContactVoxelIndices;          // ascending
    VoxelIslandLabels Labels;                              // with the flag above cleared

    void Execute() const;
};

/// Joins runs instead of cells. It needs the runs of a capture taken before the damage, which only empties cells.
struct LabelVoxelXRunsJob
{
    VoxelGrid Voxels;
    Engine::NativeArray<std::uint64_t> SupportBits;
    Engine::NativeArray<std::uint64_t> ExternalAnchorBits; // optional
    Engine::NativeList<PackedVoxelXRun> InitialRuns;       // by row, then by x
    Engine::NativeArray<int> ContactVoxelIndices;          // ascending
    VoxelIslandLabels Labels;                              // with the flag above set

    void Execute() const;
};

/// Removes the islands that nothing holds, those without an anchor first. Cells whose bit in SupportMask is set stay.
struct CommitVoxelIslandsJob
{
    VoxelGrid Voxels;
    VoxelIslandLabels Labels;
    Engine::NativeArray<std::uint8_t> SupportedComponents; // one byte an island; not 0 keeps it
    bool ClearVoxels = true;
    Engine::NativeList<RemovedVoxel> RemovedVoxels;
    Engine::NativeList<int> IslandLengths; // how many of them each removed island has given
    std::span<const std::uint64_t> SupportMask;

    void Execute() const;
};

} // namespace Cindrel
