/*
 * Guards the state between capturing what holds a voxel grid, labelling its islands and emptying
 * those that came loose. The capture keeps support bits, anchors, runs and the count of solid
 * cells; labelling combines them with the cells as they are now, and a commit works on those
 * labels. Jobs read the grid while the coroutines wait, with one piece of work at a time. The
 * buffer id and version noted at the capture tell whether the container still has the same grid,
 * and a mismatch makes the results void.
 */
#include "voxels/support/VoxelCollapseRuntime.h"

#include "engine/core/Errors.h"
#include "engine/core/ProfileScope.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/grid/JobLatency.h"
#include "voxels/grid/VoxelBitMask.h"

#include <algorithm>
#include <cmath>

namespace Cindrel
{

using namespace Engine;

namespace
{

// Clips the boxes to the grid and drops those that lie wholly outside, so the job meets no empty
// ones.
std::shared_ptr<const std::vector<CompiledVoxelSupportBox>> CompileBoxes(const VoxelSupport& support,
                                                                         const VoxelGrid& grid)
{
    auto compiled = std::make_shared<std::vector<CompiledVoxelSupportBox>>();
    for (const VoxelSupportBox& box : support.Boxes)
        if (const auto clipped = box.Compile(grid.Size()); !clipped.IsEmpty()) compiled->push_back(clipped);
    return compiled;
}

/// Joining runs pays when they hold two cells or more on average.
bool IsXRunLayoutEfficient(const CaptureVoxelSupportSnapshotJob& job)
{
    // After an overflow the run list can't be relied on. Adding 1 rounds in favour of runs: 5
    // cells in 3 runs pass, as 6 >= 6, while 4 cells in 3 runs don't, as 5 < 6.
    const VoxelSupportMetadata& found = job.Metadata[0];
    return job.CaptureXRuns && found.OccupiedCount >= 1 && !found.XRunOverflow &&
           found.OccupiedCount + 1 >= 2 * job.InitialXRuns.Length();
}

} // namespace

VoxelCollapseRuntime::VoxelCollapseRuntime(VoxelsContainer& container) : container(container) {}

// ---- Capture

bool VoxelCollapseRuntime::IsSourceCurrent() const
{
    // The container may be gone, which the first test catches. Id and version must both match, so
    // that neither another buffer nor a counted replacement of the data passes for the captured
    // grid.
    return container && container->Data.IsCreated() && container->Data.NativeArray.BufferId() == sourceBuffer &&
           container->DataReplacementVersion() == sourceVersion;
}

bool VoxelCollapseRuntime::IsSnapshotValid() const
{
    // During a capture hasSnapshot is still false, but the source is already noted.
    // AuthoredSupportMask stays empty until the capture is done.
    return (hasSnapshot || isWorking) && IsSourceCurrent();
}

std::span<const std::uint64_t> VoxelCollapseRuntime::AuthoredSupportMask() const
{
    return hasSnapshot && hasAuthoredSupport ? std::span<const std::uint64_t>(supportBits)
                                             : std::span<const std::uint64_t>();
}

void VoxelCollapseRuntime::Invalidate()
{
    // Labels, contact cells and the removed cells of the last commit stay. Clearing the analysis
    // flag is what keeps the old labels from being committed.
    hasSnapshot = hasAuthoredSupport = hasIslandAnalysis = false;
    sourceBuffer = sourceVersion = 0;
    initialOccupiedCount = 0;
    supportBits.Reset();
    externalAnchorBits.Reset();
    initialXRuns.Reset();
}

Task<> VoxelCollapseRuntime::CaptureIfNeeded(VoxelSupport support, Token token)
{
    if (isWorking) throw InvalidOperationError("Collapse work is already scheduled.");
    if (!container || !container->Data.IsCreated())
        throw ArgumentError("Voxel data must be created before capturing or solving collapse.", "voxels");
    // The support that was passed is ignored here: the first capture counts for as long as the
    // grid stays.
    if (hasSnapshot && IsSourceCurrent()) co_return;
    Invalidate();
    // Noted before the job is scheduled, so that AwaitReader can tell afterwards whether the grid
    // is still the one examined.
    sourceBuffer = container->Data.NativeArray.BufferId();
    sourceVersion = container->DataReplacementVersion();

    const VoxelGrid grid = container->Data;
    const int cells = grid.NativeArray.Length(), hint = container->InitialOccupiedVoxelCountHint();
    const int words = GetBitWordCount(cells);
    CaptureVoxelSupportSnapshotJob job{.Voxels = grid,
                                       .SupportFaces = support.Faces,
                                       .SupportBoxes = CompileBoxes(support, grid),
                                       .ExternalAnchorIndices = support.ExternalAnchorIndices,
                                       .SupportBits = NativeArray<std::uint64_t>(words, Fill::None)};
    // Without anchors the array isn't created, and the labelling tests for that before it reads
    // bits.
    if (support.ExternalAnchorIndices.Length() > 0)
        job.ExternalAnchorBits = NativeArray<std::uint64_t>(words, Fill::None);
    job.CaptureXRuns = PackedVoxelXRun::SupportsDimensions(grid.SizeX, grid.SizeY, grid.SizeZ);
    // More runs than this wouldn't pay, by the same measure as in IsXRunLayoutEfficient. A hint of
    // 5 allows 3 runs. Without a hint half the cells count as solid, so 1000 cells allow 250.
    job.MaximumXRunCount = ((hint >= 1 ? hint : cells / 2) + 1) / 2;
    job.InitialXRuns = NativeList<PackedVoxelXRun>(0);
    job.Metadata = NativeArray<VoxelSupportMetadata>(1);

    JobHandle captured;
    {
        // The block ends before the wait, so the scope measures the scheduling alone.
        const ProfileScope scope("Cindrel.Collapse.CaptureSnapshot");
        captured = Jobs::Schedule(job);
    }
    co_await AwaitReader(captured, token);
    Remember(job);
}

/// Lets a job read the object's cells. Whoever comes back from here can use what it found.
Task<> VoxelCollapseRuntime::AwaitReader(JobHandle reader, Token token)
{
    isWorking = true;
    // The container has to know of the reader before this suspends, as others may want to change
    // the cells meanwhile. The runtime itself must live until the wait is over, because its
    // members are used after it.
    container->RegisterVoxelDataReadDependency(reader);
    co_await JobLatency::WaitAsync(reader, token);
    isWorking = false;
    reader.Complete();
    token.ThrowIfCancelled();
    // Another grid may have been set during the wait, and the results then describe the old one.
    // They are forgotten before the throw, so the next capture starts afresh.
    if (IsSourceCurrent()) co_return;
    Invalidate();
    throw InvalidOperationError("The voxel object got another grid while its support was being examined.");
}

void VoxelCollapseRuntime::Remember(const CaptureVoxelSupportSnapshotJob& job)
{
    hasSnapshot = true;
    hasAuthoredSupport = job.Metadata[0].AuthoredSupportPresent;
    initialOccupiedCount = job.Metadata[0].OccupiedCount;
    supportBits = job.SupportBits;
    externalAnchorBits = job.ExternalAnchorBits;
    // The layout is chosen once for a capture, and both labelling and commit follow it. Without it
    // the runs aren't kept.
    labels.UsesComponentRuns = IsXRunLayoutEfficient(job);
    if (labels.UsesComponentRuns) initialXRuns = job.InitialXRuns;
}

// ---- Labelling

void VoxelCollapseRuntime::SetContactVoxels(NativeArray<int> flatIndices)
{
    contactVoxelIndices = std::move(flatIndices);
    labels.ContactComponents = NativeArray<int>(contactVoxelIndices.Length());
    // -1 means no island. Until the next labelling that is the answer for each contact cell.
    std::ranges::fill(labels.ContactComponents.Span(), -1);
}

void VoxelCollapseRuntime::EnsureMatchingSnapshot() const
{
    if (!hasSnapshot || !IsSourceCurrent())
        throw InvalidOperationError("A matching voxel support snapshot must be captured before solving collapse.");
}

Task<> VoxelCollapseRuntime::LabelIslands(Token token)
{
    if (isWorking) throw InvalidOperationError("Collapse work is already scheduled.");
    EnsureMatchingSnapshot();
    // Cleared before the job writes to the labels, so that a labelling that is cancelled or fails
    // can't be committed.
    hasIslandAnalysis = false;
    JobHandle labelled;
    {
        const ProfileScope scope("Cindrel.Collapse.LabelIslands");
        const VoxelGrid& grid = container->Data;
        // The grid is read as it is now, while support, anchors and runs date from the capture.
        // The job by runs cuts the holes into them itself.
        labelled = labels.UsesComponentRuns
                       ? Jobs::Schedule(LabelVoxelXRunsJob{grid, supportBits, externalAnchorBits, initialXRuns,
                                                           contactVoxelIndices, labels})
                       : Jobs::Schedule(
                             LabelVoxelIslandsJob{grid, supportBits, externalAnchorBits, contactVoxelIndices, labels});
    }
    co_await AwaitReader(labelled, token);
    hasIslandAnalysis = true;
}

// ---- Collapse

void VoxelCollapseRuntime::ForgetRemovedVoxels()
{
    EmptyForReuse(removedVoxels);
    islandLengths.Clear();
}

int VoxelCollapseRuntime::CalculateRemainingVoxelThreshold(float thresholdPercent) const
{
    // Written this way round, the test also turns NaN into 0. Above that, 30 percent of 205 cells
    // is 61.5 and gives 61, and 250 percent counts as 100.
    if (!(thresholdPercent > 0)) return 0;
    const double percent = std::min(thresholdPercent, 100.f);
    return static_cast<int>(std::floor(percent * initialOccupiedCount / 100));
}

int VoxelCollapseRuntime::CommitLabeledIslands(float thresholdPercent, bool protectsSupport)
{
    // The new array starts with zeros, so an island without an anchor needs no entry of its own.
    const NativeArray<std::uint8_t> supported(labels.Islands.Length());
    int anchored = 0;
    for (int island = 0; island < supported.Length(); island++)
    {
        if (!labels.Islands[island].HasLocalAnchor()) continue;
        supported[island] = 1;
        anchored += labels.Islands[island].VoxelCount;
    }
    // At the threshold itself everything falls: with 200 cells at the capture and 30 percent, 60
    // anchored cells go and 61 stay. A threshold of 0 changes nothing, since then there is no
    // anchored island to lose.
    if (anchored <= CalculateRemainingVoxelThreshold(thresholdPercent)) supported.Clear();
    return CommitSupportedComponents(supported, true, protectsSupport);
}

int VoxelCollapseRuntime::CommitSupportedComponents(NativeArray<std::uint8_t> supportedComponents, bool clearsVoxels,
                                                    bool protectsSupport)
{
    EnsureMatchingSnapshot();
    if (!hasIslandAnalysis)
        throw InvalidOperationError("Voxel islands must be labeled before committing component support.");
    // A longer mask is accepted, and its extra entries aren't read.
    if (supportedComponents.Length() < labels.Islands.Length())
        throw ArgumentError("The supported-component mask must contain one entry for every labeled island.",
                            "supportedComponentMask");
    const ProfileScope scope("Cindrel.Collapse.CommitIslands");
    CommitVoxelIslandsJob{.Voxels = container->Data,
                          .Labels = labels,
                          .SupportedComponents = std::move(supportedComponents),
                          .ClearVoxels = clearsVoxels,
                          .RemovedVoxels = removedVoxels,
                          .IslandLengths = islandLengths,
                          .SupportMask = protectsSupport ? AuthoredSupportMask() : std::span<const std::uint64_t>()}
        .Execute();
    // The labels still fit if nothing was taken, and another commit may follow. Otherwise
    // LabelIslands has to run first, even after a commit that only listed cells.
    hasIslandAnalysis = removedVoxels.Length() == 0;
    return removedVoxels.Length();
}

} // namespace Cindrel
