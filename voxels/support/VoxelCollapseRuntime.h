#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Ref.h"
#include "engine/jobs/Jobs.h"
#include "voxels/support/VoxelIslands.h"
#include "voxels/support/VoxelSupport.h"

#include <vector>

namespace Cindrel
{

class VoxelsContainer;

/// What holds an object.
struct VoxelSupport
{
    VoxelSupportFaces Faces = VoxelSupportFaces::None;
    std::vector<VoxelSupportBox> Boxes;
    Engine::NativeArray<int> ExternalAnchorIndices; // cells that hang on other objects; optional
};

/// Knows what a voxel object stands on, and lets fall what no longer hangs on it. In each round of damage:
///
///     co_await runtime.CaptureIfNeeded(support, token);          // before anything is changed
///     …                                                          // holes
///     co_await runtime.LabelIslands(token);
///     int fallen = runtime.CommitLabeledIslands(0, false);       // emptied; see RemovedVoxels
///
/// The support is that of the first capture, until the object gets another grid: a layer above a lost one doesn't take
/// its place.
class VoxelCollapseRuntime : public Engine::Living
{
public:
    explicit VoxelCollapseRuntime(VoxelsContainer& container);

    /// The grid that the object has now was captured, or is being captured.
    bool IsSnapshotValid() const;

    /// A bit for each cell that holds the object by itself; empty when none does. Damage can spare them.
    std::span<const std::uint64_t> AuthoredSupportMask() const;

    /// Looks at the grid, unless that was done. Throws when the object gets another one meanwhile.
    Engine::Task<> CaptureIfNeeded(VoxelSupport support, Engine::Token token);

    /// Forgets the capture.
    void Invalidate();

    /// Finds out what hangs together. Throws as above.
    Engine::Task<> LabelIslands(Engine::Token token);

    const Engine::NativeList<VoxelIslandMetadata>& Islands() const { return labels.Islands; }

    /// Cells, ascending, whose islands the next labelling notes.
    void SetContactVoxels(Engine::NativeArray<int> flatIndices);

    const Engine::NativeArray<int>& ContactComponents() const { return labels.ContactComponents; }

    /// That part of the cells at the capture, rounded down.
    int CalculateRemainingVoxelThreshold(float thresholdPercent) const;

    /// Empties all islands without an anchor, and everything when what is anchored has shrunk to that part of the first
    /// count. Gives the number of cells.
    int CommitLabeledIslands(float thresholdPercent, bool protectsSupport);

    /// Empties, or only lists, the islands whose byte is 0.
    int CommitSupportedComponents(Engine::NativeArray<std::uint8_t> supportedComponents, bool clearsVoxels,
                                  bool protectsSupport);

    /// Of the last commit, island by island, and how many cells each has given.
    const Engine::NativeList<RemovedVoxel>& RemovedVoxels() const { return removedVoxels; }

    const Engine::NativeList<int>& IslandLengths() const { return islandLengths; }

    void ForgetRemovedVoxels();

private:
    bool IsSourceCurrent() const;
    Engine::Task<> AwaitReader(Engine::JobHandle reader, Engine::Token token);
    void Remember(const CaptureVoxelSupportSnapshotJob& job);
    void EnsureMatchingSnapshot() const;

    Engine::Ref<VoxelsContainer> container;
    std::uint64_t sourceBuffer = 0, sourceVersion = 0; // of the grid that was captured
    bool hasSnapshot = false, hasAuthoredSupport = false, hasIslandAnalysis = false;
    bool isWorking = false;       // in a job
    int initialOccupiedCount = 0; // solid cells at the capture

    Engine::NativeArray<std::uint64_t> supportBits, externalAnchorBits;
    Engine::NativeList<PackedVoxelXRun> initialXRuns;
    Engine::NativeArray<int> contactVoxelIndices;
    VoxelIslandLabels labels;
    Engine::NativeList<RemovedVoxel> removedVoxels{0};
    Engine::NativeList<int> islandLengths{0};
};

} // namespace Cindrel
