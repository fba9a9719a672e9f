/*
 * Scans the grid for occupied cells, then marks in bit sets, by flat cell index, which of them
 * hold the object. The scan has to come first, because support faces lie on the occupied box it
 * finds and not on the sides of the grid. On request the same scan records runs along x, the form
 * in which LabelVoxelXRunsJob takes its input.
 */
#include "voxels/support/VoxelSupport.h"

#include "voxels/grid/VoxelBitMask.h"

namespace Cindrel
{

using namespace Engine;

namespace
{

/// One pass over all rows: how many cells are occupied, in which box, and in which runs.
class Occupancy
{
public:
    // Min starts past the grid and Max before it, so the first run sets both; with no occupied
    // cell the box stays inverted.
    explicit Occupancy(const CaptureVoxelSupportSnapshotJob& job)
        : Min(job.Voxels.Size()), Max(-1), job(job), grid(job.Voxels)
    {}

    void Scan()
    {
        if (job.CaptureXRuns) job.InitialXRuns.Clear();
        const std::uint32_t* cells = grid.NativeArray.Data();
        for (int z = 0; z < grid.SizeZ; z++)
            for (int y = 0; y < grid.SizeY; y++, cells += grid.SizeX)
                ScanRow(cells, y, z);
    }

    int Count = 0;
    bool HasOverflown = false;
    IVec3 Min, Max; // both included

private:
    void ScanRow(const std::uint32_t* cells, int y, int z)
    {
        // A run from x 3 of length 4 widens the box to cover x 3 to 6, as both ends are included.
        ForOccupiedRuns(cells, grid.SizeX, [&](int start, int length) {
            Count += length;
            Min = Engine::Min(Min, IVec3(start, y, z));
            Max = Engine::Max(Max, IVec3(start + length - 1, y, z));
            if (job.CaptureXRuns) Add(start, length, y + grid.SizeY * z);
        });
    }

    // A run over the maximum is dropped, but the scan goes on: Count and the box must still cover
    // the whole grid.
    void Add(int start, int length, int row)
    {
        if (job.InitialXRuns.Length() < job.MaximumXRunCount)
            job.InitialXRuns.Add({start, length, row});
        else
            HasOverflown = true;
    }

    const CaptureVoxelSupportSnapshotJob& job;
    const VoxelGrid& grid;
};

/// Marks the occupied cells of a region; true when there was one.
template <class Mark>
bool MarkRegion(const VoxelGrid& grid, IVec3 min, IVec3 maxExclusive, Mark mark)
{
    bool any = false;
    for (int z = min.z; z < maxExclusive.z; z++)
        for (int y = min.y; y < maxExclusive.y; y++)
        {
            // Cells along x have consecutive indices, so one lookup serves the row. An empty box
            // enters no loop and yields false.
            int cell = grid.CoordToIndex(min.x, y, z);
            for (int x = min.x; x < maxExclusive.x; x++, cell++)
                if (grid.NativeArray[cell] != 0)
                {
                    mark(cell);
                    any = true;
                }
        }
    return any;
}

template <class Mark>
bool MarkAuthored(const CaptureVoxelSupportSnapshotJob& job, IVec3 min, IVec3 max, Mark mark)
{
    bool any = false;
    for (int axis = 0; axis < 3; axis++)
        for (const bool positive : {false, true})
        {
            // Axis 1 on the positive side gives 1 << 3 = 8, which is PositiveY.
            if (!Has(job.SupportFaces, static_cast<VoxelSupportFaces>(1 << (2 * axis + positive)))) continue;
            // Starts as the whole box and is cut to a layer one cell thick: with x from 2 to 9,
            // the positive side keeps 9 up to 10, exclusive.
            IVec3 from = min, to = max + IVec3(1);
            if (positive)
                from[axis] = max[axis];
            else
                to[axis] = min[axis] + 1;
            any |= MarkRegion(job.Voxels, from, to, mark);
        }
    if (job.SupportBoxes)
        for (const CompiledVoxelSupportBox& box : *job.SupportBoxes)
            any |= MarkRegion(job.Voxels, box.Min, box.MaxExclusive, mark);
    return any;
}

void MarkAnchors(const CaptureVoxelSupportSnapshotJob& job)
{
    if (!job.ExternalAnchorIndices || !job.ExternalAnchorBits) return;
    // Indices outside the grid and those of empty cells are skipped.
    for (const int cell : job.ExternalAnchorIndices)
        if (cell >= 0 && cell < job.Voxels.NativeArray.Length() && job.Voxels.NativeArray[cell] != 0)
            SetBit(job.ExternalAnchorBits, cell);
}

} // namespace

void CaptureVoxelSupportSnapshotJob::Execute() const
{
    SupportBits.Clear();
    ExternalAnchorBits.Clear();

    Occupancy occupancy(*this);
    occupancy.Scan();
    VoxelSupportMetadata& result = Metadata[0];
    result = {.OccupiedCount = occupancy.Count, .XRunOverflow = occupancy.HasOverflown};
    // Without cells the box is inverted and must not reach MarkAuthored.
    if (occupancy.Count == 0) return;

    result.AuthoredSupportPresent =
        MarkAuthored(*this, occupancy.Min, occupancy.Max, [this](int cell) { SetBit(SupportBits, cell); });
    MarkAnchors(*this);
}

} // namespace Cindrel
