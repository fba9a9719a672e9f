/*
 * Checks how voxel grids are split into islands, what counts as support, and what is removed when
 * islands fall. A snapshot job captures support bits, anchor bits and runs of cells along x. Two
 * labelling jobs, one over cells and one over runs, number the islands with its help, and their
 * results are compared with a slow flood fill. A commit job then takes out the islands without
 * support.
 */
#include "tests/voxels/TestGrids.h"
#include "voxels/grid/VoxelBitMask.h"
#include "voxels/support/VoxelSupport.h"

#include <functional>
#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

struct Capture
{
    NativeArray<std::uint64_t> Support, Anchors;
    NativeList<PackedVoxelXRun> Runs{0};
    VoxelSupportMetadata Metadata;
};

Capture CaptureSupport(const VoxelGrid& grid, VoxelSupportFaces faces, NativeArray<int> anchors = {},
                       int maximumRuns = 1 << 30)
{
    const int words = GetBitWordCount(grid.NativeArray.Length());
    // The job gets copies of these handles and writes through them to the same memory, so the
    // results are in capture after Execute. Metadata goes through an array of one for the same
    // reason.
    Capture capture{NativeArray<std::uint64_t>(words), NativeArray<std::uint64_t>(words)};
    const NativeArray<VoxelSupportMetadata> metadata(1);
    CaptureVoxelSupportSnapshotJob{.Voxels = grid,
                                   .SupportFaces = faces,
                                   .ExternalAnchorIndices = anchors,
                                   .SupportBits = capture.Support,
                                   .ExternalAnchorBits = capture.Anchors,
                                   .CaptureXRuns = true,
                                   .MaximumXRunCount = maximumRuns,
                                   .InitialXRuns = capture.Runs,
                                   .Metadata = metadata}
        .Execute();
    capture.Metadata = metadata[0];
    return capture;
}

/// Every cell's island by plain spreading of the smallest number.
std::vector<int> SlowLabels(const VoxelGrid& grid)
{
    std::vector<int> labels(static_cast<std::size_t>(grid.NativeArray.Length()), -1);
    int next = 0;
    for (int seed = 0; seed < grid.NativeArray.Length(); seed++)
    {
        // Seeds are tried in index order, so islands are numbered by their lowest cell. The jobs
        // must number theirs the same way for the comparison to hold.
        if (!grid.NativeArray[seed] || labels[seed] >= 0) continue;
        std::vector<int> open{seed};
        labels[seed] = next;
        while (!open.empty())
        {
            // With SizeX 4 and SizeY 3, cell 17 has x = 1 and row 4, which gives y = 1 and z = 1.
            const int cell = open.back(), row = cell / grid.SizeX;
            open.pop_back();
            for (int dz = -1; dz <= 1; dz++)
                for (int dy = -1; dy <= 1; dy++)
                    for (int dx = -1; dx <= 1; dx++)
                    {
                        const int x = cell % grid.SizeX + dx, y = row % grid.SizeY + dy, z = row / grid.SizeY + dz;
                        // Cells join over faces and edges but not over corners: (1, 1, 0) sums to
                        // 2 and counts, (1, 1, 1) sums to 3 and doesn't. The coordinates must be
                        // checked before they become an index, which could belong to a cell in
                        // another row.
                        if (std::abs(dx) + std::abs(dy) + std::abs(dz) > 2 || !grid.IsCoordsValid(x, y, z)) continue;
                        const int other = grid.CoordToIndex(x, y, z);
                        if (!grid.NativeArray[other] || labels[other] >= 0) continue;
                        // Marked when pushed, not when popped, so a cell is on the stack only
                        // once.
                        labels[other] = next;
                        open.push_back(other);
                    }
        }
        next++;
    }
    return labels;
}

TEST(Islands, AreTheSameOnBothWays)
{
    std::mt19937 random(8);
    for (int round = 0; round < 200; round++)
    {
        const VoxelGrid grid = TestGrids::Noise(1 + int(random() % 90), 1 + int(random() % 12), 1 + int(random() % 12),
                                                0.1f * float(1 + random() % 10), 1, random);
        const int cells = grid.NativeArray.Length();
        NativeArray<int> anchors(3), contacts(12);
        // The values go from -2 to cells + 1, so some may lie outside the grid on either side.
        for (int& anchor : anchors)
            anchor = int(random() % (cells + 4)) - 2;
        for (int& contact : contacts)
            contact = int(random() % (cells + 4)) - 2;
        std::ranges::sort(contacts);
        const Capture capture = CaptureSupport(grid, VoxelSupportFaces::NegativeY, anchors);
        // The capture is older than these holes, so the labelling has to cope with support bits
        // and runs whose cells are gone. The vector only sets the number of tries, and hole stays
        // 0: 100 cells get 20 tries, and some may hit the same cell.
        for (int& hole : std::vector<int>(static_cast<std::size_t>(cells / 5), 0))
            grid.NativeArray[int(random() % cells) + hole] = 0;

        VoxelIslandLabels flooded, joined;
        flooded.ContactComponents = NativeArray<int>(12);
        joined.ContactComponents = NativeArray<int>(12);
        joined.UsesComponentRuns = true;
        LabelVoxelIslandsJob{grid, capture.Support, capture.Anchors, contacts, flooded}.Execute();
        LabelVoxelXRunsJob{grid, capture.Support, capture.Anchors, capture.Runs, contacts, joined}.Execute();
        ASSERT_TRUE(std::ranges::equal(flooded.Islands.Span(), joined.Islands.Span())) << round;
        ASSERT_TRUE(std::ranges::equal(flooded.ContactComponents.Span(), joined.ContactComponents.Span())) << round;

        const std::vector<int> expected = SlowLabels(grid);
        for (int island = 0; island < joined.Islands.Length(); island++)
        {
            const VoxelIslandMetadata& metadata = flooded.Islands[island];
            for (int i = 0; i < metadata.VoxelCount; i++)
                ASSERT_EQ(expected[flooded.ComponentVoxelIndices[metadata.VoxelStart + i]], island);
            const VoxelComponentRuns& runs = joined.ComponentRuns;
            // RunOrder lists the runs island by island, and each run is checked by its first cell.
            for (int i = runs.GetRunStart(island); i < runs.ComponentRunEnds[island]; i++)
                ASSERT_EQ(expected[runs.LiveRuns[runs.RunOrder[i]].GetFlatStart(grid.SizeX)], island);
        }
    }
}

TEST(Islands, FallWithoutSupportTheUnanchoredFirst)
{
    VoxelGrid grid(8, 8, 1);
    const auto put = [&](int x, int y) { grid(x, y, 0) = 64; };
    put(0, 0);
    put(2, 4);
    put(2, 5);
    put(5, 5);
    NativeArray<int> anchors(1);
    anchors[0] = grid.CoordToIndex(2, 4, 0);
    const Capture capture = CaptureSupport(grid, VoxelSupportFaces::NegativeY, anchors);
    EXPECT_EQ(capture.Metadata.OccupiedCount, 4);
    VoxelIslandLabels labels;
    LabelVoxelIslandsJob{grid, capture.Support, capture.Anchors, {}, labels}.Execute();
    // The lowest cells of the islands have the indices 0, 34 and 45, so the cell on the floor is
    // island 0, the anchored pair is 1 and the cell at (5, 5) is 2.
    ASSERT_EQ(labels.Islands.Length(), 3);
    EXPECT_TRUE(labels.Islands[0].HasAuthoredSupport());
    EXPECT_TRUE(labels.Islands[1].HasLocalAnchor() && !labels.Islands[1].HasAuthoredSupport());

    NativeArray<std::uint8_t> supported(3);
    // This mark decides what stays: island 1 falls although it has an anchor.
    supported[0] = 1;
    const NativeList<RemovedVoxel> removed(0);
    const NativeList<int> lengths(0);
    CommitVoxelIslandsJob{.Voxels = grid,
                          .Labels = labels,
                          .SupportedComponents = supported,
                          .RemovedVoxels = removed,
                          .IslandLengths = lengths}
        .Execute();
    EXPECT_TRUE(std::ranges::equal(lengths.Span(), std::array{1, 2}));
    EXPECT_EQ(removed[0], (RemovedVoxel{5, 5, 0, 64}));
    EXPECT_EQ(grid(0, 0, 0), 64u);
    EXPECT_EQ(grid(2, 5, 0), 0u);
}

TEST(Support, ComesFromTheOccupiedBox)
{
    VoxelGrid grid(6, 8, 6);
    for (int x = 1; x < 5; x++)
        for (int y = 3; y < 6; y++)
            grid(x, y, 2) = 64;
    // The lowest occupied layer is y = 3, and it counts as support although the grid goes on down
    // to y = 0.
    const Capture first = CaptureSupport(grid, VoxelSupportFaces::NegativeY);
    EXPECT_TRUE(first.Metadata.AuthoredSupportPresent);
    EXPECT_TRUE(IsBitSet(first.Support, grid.CoordToIndex(1, 3, 2)));
    EXPECT_FALSE(IsBitSet(first.Support, grid.CoordToIndex(1, 4, 2)));
    // Three rows of four cells make three runs, one more than allowed here. The list stops at two
    // and the overflow is reported.
    const Capture tooManyRuns = CaptureSupport(grid, VoxelSupportFaces::NegativeY, {}, 2);
    EXPECT_TRUE(tooManyRuns.Metadata.XRunOverflow);
    EXPECT_EQ(tooManyRuns.Runs.Length(), 2);
}

} // namespace
