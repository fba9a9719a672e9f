/*
 * Finds which solid cells hang together across faces and edges, and takes away the islands that
 * nothing supports. There are two ways to label: a flood fill that lists single cells, and a union
 * of runs along x, which starts from the runs of the capture. Both number islands by their lowest
 * cell, so the numbers agree, and both note anchors and the islands of contact cells. The commit
 * reads whichever layout the labels say was used, so labelling must come first and the flag must
 * not change in between.
 */
#include "voxels/support/VoxelIslands.h"

#include "voxels/damage/DamageTools.h"

#include <array>
#include <vector>

namespace Cindrel
{

using namespace Engine;

namespace
{

// A cell of the authored support is an anchor as well, so it sets both flags; an external anchor
// sets one.
constexpr std::uint8_t AllAnchorFlags = BitOf(VoxelCollapseState::Anchor) | BitOf(VoxelCollapseState::AuthoredSupport);

/// The flags of an island that has these before and gains some cells.
std::uint8_t FlagsWith(std::uint8_t flags, const NativeArray<std::uint64_t>& support,
                       const NativeArray<std::uint64_t>& anchors, int start, int length)
{
    // Nothing can be added to a full set, which spares large islands the search through the bits.
    if (flags == AllAnchorFlags) return flags;
    if (AnyBitSetInRange(support, start, length)) return AllAnchorFlags;
    if (anchors && AnyBitSetInRange(anchors, start, length)) return flags | BitOf(VoxelCollapseState::Anchor);
    return flags;
}

/// The 18 cells that share a face or an edge, in the order in which they are looked at.
constexpr std::array<std::array<int, 3>, 18> Neighbours{{{-1, 0, 0},
                                                         {1, 0, 0},
                                                         {0, -1, 0},
                                                         {0, 1, 0},
                                                         {0, 0, -1},
                                                         {0, 0, 1},
                                                         {-1, -1, 0},
                                                         {-1, 1, 0},
                                                         {1, -1, 0},
                                                         {1, 1, 0},
                                                         {-1, 0, -1},
                                                         {-1, 0, 1},
                                                         {1, 0, -1},
                                                         {1, 0, 1},
                                                         {0, -1, -1},
                                                         {0, -1, 1},
                                                         {0, 1, -1},
                                                         {0, 1, 1}}};

/// Trees of runs that belong together. A root holds minus its size.
class Forest
{
public:
    // Works directly in the memory of the list, which mustn't be resized while the forest is in
    // use.
    explicit Forest(const NativeList<int>& parents) : parents(parents.begin()) {}

    int Find(int run)
    {
        // 0 is a valid parent, so only negative entries mark a root.
        int root = run;
        while (parents[root] >= 0)
            root = parents[root];
        // A second walk hangs the runs on the way directly under the root, which keeps later
        // searches short.
        while (run != root)
        {
            const int next = parents[run];
            parents[run] = root;
            run = next;
        }
        return root;
    }

    void Union(int a, int b)
    {
        a = Find(a);
        b = Find(b);
        if (a == b) return;
        // Sizes are negative, so the smaller number is the larger tree, and it stays the root. On
        // a tie the lower run does: joining runs 4 and 2, both -1, leaves -2 at 2 and makes 2 the
        // parent of 4. The size counts runs, not cells.
        const bool keepsB = parents[b] < parents[a] || (parents[b] == parents[a] && b < a);
        if (keepsB) std::swap(a, b);
        parents[a] += parents[b];
        parents[b] = a;
    }

private:
    int* parents;
};

/// One labelling by runs, step by step.
class RunLabelling
{
public:
    explicit RunLabelling(const LabelVoxelXRunsJob& job)
        : job(job), grid(job.Voxels), runs(job.Labels.ComponentRuns.LiveRuns), order(job.Labels.ComponentRuns.RunOrder),
          ends(job.Labels.ComponentRuns.ComponentRunEnds),
          rowStarts(static_cast<std::size_t>(grid.SizeY * grid.SizeZ) + 1)
    {}

    void Run()
    {
        // The steps build on each other: the rows are needed for joining, and the order list holds
        // the parents until SortRuns overwrites it. NumberIslands must have copied the result into
        // components by then.
        FindLiveRuns();
        order.Resize(runs.Length());
        // Each run starts as the root of a tree of size 1.
        std::ranges::fill(order.Span(), -1);
        JoinRows();
        NumberIslands();
        SortRuns();
        LabelContacts();
    }

private:
    /// Damage has cut holes into the runs of the capture.
    void FindLiveRuns()
    {
        runs.Clear();
        const std::span<const PackedVoxelXRun> initial = job.InitialRuns;
        std::size_t next = 0;
        // The runs of a row lie from its entry up to the next row's; an empty row has two equal
        // entries. The single pass relies on initial runs that are sorted by row.
        for (int row = 0; row + 1 < static_cast<int>(rowStarts.size()); row++)
        {
            rowStarts[static_cast<std::size_t>(row)] = runs.Length();
            for (; next < initial.size() && initial[next].Row() == row; next++)
                Split(initial[next]);
        }
        // The extra entry gives the last row an end as well.
        rowStarts.back() = runs.Length();
    }

    void Split(PackedVoxelXRun run)
    {
        // Starts are counted from the beginning of the old run. If a run over x 3 to 8 has lost
        // cell 5, the calls are (0, 2) and (3, 3), which give 3 to 4 and 6 to 8. Cells that were
        // filled outside the old runs don't turn up.
        ForOccupiedRuns(&grid.NativeArray[run.GetFlatStart(grid.SizeX)], run.Length(),
                        [&](int start, int length) { runs.Add({run.XStart() + start, length, run.Row()}); });
    }

    void JoinRows()
    {
        Forest forest(order);
        const int sizeY = grid.SizeY;
        for (int z = 0; z < grid.SizeZ; z++)
            for (int y = 0; y < sizeY; y++)
            {
                const int row = y + sizeY * z;
                // Looks back at the four neighbouring rows that come earlier, so each pair of rows
                // is joined once. Rows that differ in y or z alone may be one cell apart in x as
                // well, hence the padding of 1. Rows that differ in both already meet at an edge,
                // and a further step in x would join cells that share just a corner.
                if (rowStarts[row] == rowStarts[row + 1]) continue;
                if (y > 0) Join(forest, row, row - 1, 1);
                if (z == 0) continue;
                if (y > 0) Join(forest, row, row - sizeY - 1, 0);
                Join(forest, row, row - sizeY, 1);
                if (y + 1 < sizeY) Join(forest, row, row - sizeY + 1, 0);
            }
    }

    /// With a padding of 1, runs that touch only across an edge belong together as well.
    void Join(Forest& forest, int row, int other, int padding) const
    {
        int first = rowStarts[other];
        const int end = rowStarts[other + 1];
        for (int run = rowStarts[row]; run < rowStarts[row + 1]; run++)
        {
            // XEnd is the last cell of a run. These runs end too early for this run and so for the
            // later ones too, and needn't be looked at again.
            while (first < end && runs[first].XEnd() + padding < runs[run].XStart())
                first++;
            // Starts at first without moving it, because a long run can touch several runs of this
            // row. Runs over 5 to 7 and 8 to 9 are joined with a padding of 1, as 8 <= 8, but not
            // with 0.
            for (int next = first; next < end && runs[next].XStart() <= runs[run].XEnd() + padding; next++)
                forest.Union(run, next);
        }
    }

    /// An island's number follows from its first run, which holds its lowest cell.
    void NumberIslands()
    {
        Forest forest(order);
        components.assign(static_cast<std::size_t>(runs.Length()), -1);
        for (int run = 0; run < runs.Length(); run++)
        {
            // The slot of the root holds the island's number, even if the root comes later than
            // this run. When the loop reaches the root, it writes the same number again.
            int& component = components[static_cast<std::size_t>(forest.Find(run))];
            if (component < 0)
            {
                component = static_cast<int>(islands.size());
                islands.emplace_back();
                runCounts.push_back(0);
            }
            const int found = component;
            components[static_cast<std::size_t>(run)] = found;
            islands[found].VoxelCount += runs[run].Length();
            runCounts[found]++;
        }
    }

    void SortRuns()
    {
        ends.Resize(static_cast<int>(islands.size()));
        // The ends hold the starts at first, and move on as the runs are put in. Islands with 2, 1
        // and 3 runs begin with 0, 2, 3 and finish with 2, 3, 6.
        for (int island = 0, start = 0, cells = 0; island < ends.Length(); island++)
        {
            ends[island] = start;
            start += runCounts[island];
            islands[island].VoxelStart = cells;
            cells += islands[island].VoxelCount;
        }
        for (int run = 0; run < runs.Length(); run++)
        {
            const int island = components[static_cast<std::size_t>(run)];
            // The runs come in ascending order, so they stay ascending within their island. The
            // parents in this list are lost from here on.
            order[ends[island]++] = run;
            std::uint8_t& flags = islands[island].anchorFlags;
            flags = FlagsWith(flags, job.SupportBits, job.ExternalAnchorBits, runs[run].GetFlatStart(grid.SizeX),
                              runs[run].Length());
        }
        job.Labels.Islands.Clear();
        job.Labels.Islands.AddRange(islands);
    }

    void LabelContacts() const
    {
        // In 64 bits, so that the product can't overflow before the comparison.
        const std::int64_t cells = static_cast<std::int64_t>(grid.SizeX) * grid.SizeY * grid.SizeZ;
        int run = 0;
        for (int i = 0; i < job.ContactVoxelIndices.Length(); i++)
        {
            const int cell = job.ContactVoxelIndices[i];
            int& component = job.Labels.ContactComponents[i];
            component = -1;
            if (cell < 0 || cell >= cells) continue;
            const int row = cell / grid.SizeX, x = cell % grid.SizeX;
            // The contact cells ascend, so the search goes on from the last run and doesn't turn
            // back. Cells out of order could miss their island.
            run = std::max(run, rowStarts[row]);
            while (run < rowStarts[row + 1] && runs[run].XEnd() < x)
                run++;
            // With runs over 0 to 4 and 7 to 12, a cell at x 9 passes the first and lies in the
            // second. At x 5 the search stops at the second too, but that starts later, so the
            // cell is empty and keeps -1.
            if (run < rowStarts[row + 1] && runs[run].XStart() <= x)
                component = components[static_cast<std::size_t>(run)];
        }
    }

    const LabelVoxelXRunsJob& job;
    const VoxelGrid& grid;
    const NativeList<PackedVoxelXRun>& runs;
    const NativeList<int>& order; // parents at first, then the runs island by island
    const NativeList<int>& ends;
    std::vector<int> rowStarts, components, runCounts;
    std::vector<VoxelIslandMetadata> islands;
};

template <class Filter>
void Commit(const CommitVoxelIslandsJob& job, Filter filter)
{
    const VoxelGrid& grid = job.Voxels;
    const auto take = [&](int row, int x, int length) {
        // TakeFromRow wants the last cell, not the length, hence the -1. With a SizeY of 8, row 19
        // is y 3 and z 2.
        TakeFromRow(grid, x, x + length - 1, row % grid.SizeY, row / grid.SizeY, job.RemovedVoxels, filter,
                    job.ClearVoxels);
    };
    // Loose islands come first in the list of removed cells, then those that have an anchor but
    // are given up all the same.
    for (const bool anchored : {false, true})
        for (int island = 0; island < job.Labels.Islands.Length(); island++)
        {
            const VoxelIslandMetadata& metadata = job.Labels.Islands[island];
            if (job.SupportedComponents[island] || metadata.HasLocalAnchor() != anchored) continue;
            const int before = job.RemovedVoxels.Length();
            if (job.Labels.UsesComponentRuns)
            {
                const VoxelComponentRuns& runs = job.Labels.ComponentRuns;
                for (int i = runs.GetRunStart(island); i < runs.ComponentRunEnds[island]; i++)
                {
                    const PackedVoxelXRun run = runs.LiveRuns[runs.RunOrder[i]];
                    take(run.Row(), run.XStart(), run.Length());
                }
            }
            else
                for (int i = 0; i < metadata.VoxelCount; i++)
                {
                    // The flood fill has no runs, so its cells are taken one by one, as runs of
                    // length 1.
                    const int cell = job.Labels.ComponentVoxelIndices[metadata.VoxelStart + i];
                    take(cell / grid.SizeX, cell % grid.SizeX, 1);
                }
            // An island from which the filter let nothing go gets no entry. The lengths therefore
            // add up to the number of removed cells, but needn't match the islands in number.
            if (const int removed = job.RemovedVoxels.Length() - before; removed > 0) job.IslandLengths.Add(removed);
        }
}

} // namespace

// Fills from each solid cell without a label, in ascending order, and lists the cells of one
// island in one piece. A stack of its own takes the place of recursion, which could run too deep
// in a large island.
void LabelVoxelIslandsJob::Execute() const
{
    const int sizeX = Voxels.SizeX, sizeY = Voxels.SizeY, cells = Voxels.NativeArray.Length();
    std::vector<int> labels(static_cast<std::size_t>(cells), -1), stack;
    const NativeList<int>& indices = Labels.ComponentVoxelIndices;
    indices.Clear();
    Labels.Islands.Clear();
    for (int seed = 0; seed < cells; seed++)
    {
        if (Voxels.NativeArray[seed] == 0 || labels[seed] >= 0) continue;
        VoxelIslandMetadata island{.VoxelStart = indices.Length()};
        const int id = Labels.Islands.Length();
        // Cells are labelled when they go onto the stack, not when they leave it, so none is put
        // there twice.
        labels[seed] = id;
        stack.push_back(seed);
        while (!stack.empty())
        {
            const int cell = stack.back();
            stack.pop_back();
            indices.Add(cell);
            island.anchorFlags = FlagsWith(island.anchorFlags, SupportBits, ExternalAnchorBits, cell, 1);
            const int row = cell / sizeX, x = cell % sizeX, y = row % sizeY, z = row / sizeY;
            for (const auto& [dx, dy, dz] : Neighbours)
            {
                // Has to be asked by coordinates: at x 0 the index before the cell is valid, but
                // belongs to the end of another row.
                if (!Voxels.IsCoordsValid(x + dx, y + dy, z + dz)) continue;
                // With a SizeX of 4 and a SizeY of 3, a step of (1, 0, 1) adds 1 + 4 * 3 = 13.
                const int next = cell + dx + sizeX * (dy + sizeY * dz);
                if (Voxels.NativeArray[next] == 0 || labels[next] >= 0) continue;
                labels[next] = id;
                stack.push_back(next);
            }
        }
        island.VoxelCount = indices.Length() - island.VoxelStart;
        Labels.Islands.Add(island);
    }
    for (int i = 0; i < ContactVoxelIndices.Length(); i++)
    {
        const int cell = ContactVoxelIndices[i];
        // An empty cell still has its first label, -1, the same answer as for an index outside the
        // grid.
        Labels.ContactComponents[i] = cell >= 0 && cell < cells ? labels[cell] : -1;
    }
}

void LabelVoxelXRunsJob::Execute() const
{
    RunLabelling(*this).Run();
}

void CommitVoxelIslandsJob::Execute() const
{
    // Results of an earlier commit are lost here, so they have to be used before the next one.
    RemovedVoxels.Clear();
    IslandLengths.Clear();
    // The mask decides the type of the filter, and Commit is compiled for each type, so the choice
    // isn't made anew for each cell.
    WithFilter(SupportMask, [this](auto filter) { Commit(*this, filter); });
}

} // namespace Cindrel
