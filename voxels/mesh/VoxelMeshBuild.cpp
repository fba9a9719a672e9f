/*
 * Turns planes of a voxel grid into quads and these into mesh data, in stages: row bits if all
 * planes are meshed, quads by range, merging with the planes that stay, and writing. Schedule puts
 * them all into one job through Run, or chains them so that each stage waits for the whole one
 * before. Workers of a stage need no locks, since each writes only its own layers, range, output
 * or stretch of quads.
 */
#include "voxels/mesh/VoxelMeshBuild.h"

#include "voxels/mesh/VoxelMeshWriter.h"
#include "voxels/mesh/VoxelPlaneMesher.h"

#include <algorithm>
#include <array>

namespace Cindrel
{

using namespace Engine;

/// Where planes have fewer cells than this, all together, the way to other workers costs more than their help brings:
/// as many as 64 planes of 64 by 64 have.
static constexpr std::int64_t ParallelCells = 262'144;

// Carries one step to a worker and keeps the build alive until it has run. Only the Execute that
// is called gets instantiated, so Step may take an index or not.
template <auto Step>
struct VoxelMeshBuild::Job
{
    std::shared_ptr<VoxelMeshBuild> Build;

    void Execute() const { ((*Build).*Step)(); }

    void Execute(int index) const { ((*Build).*Step)(index); }
};

// Members are set in the order of their declaration, so order and found can rely on grid, ranges
// and outputs. The parameters have been moved from by then, hence this->.
VoxelMeshBuild::VoxelMeshBuild(VoxelGrid grid, std::vector<int> planes, std::vector<Range> ranges,
                               std::vector<Output> outputs)
    : grid(std::move(grid)), order(this->grid), planes(std::move(planes)), ranges(std::move(ranges)),
      outputs(std::move(outputs)), found(this->outputs.size(), std::vector<VoxelPlaneQuads>(this->ranges.size()))
{
    if (static_cast<int>(this->planes.size()) == order.Count()) rows.emplace(this->grid);
}

JobHandle VoxelMeshBuild::Schedule(const JobHandle& after)
{
    const std::shared_ptr<VoxelMeshBuild> self = shared_from_this();
    const int parts = static_cast<int>(ranges.size());
    if (parts <= 1 || CountCells() < ParallelCells) return Jobs::Schedule(Job<&VoxelMeshBuild::Run>{self}, after);
    JobHandle done = after;
    if (rows) done = Jobs::ScheduleFor(Job<&VoxelMeshBuild::FillRows>{self}, parts, 1, done);
    done = Jobs::ScheduleFor(Job<&VoxelMeshBuild::MeshRange>{self}, parts, 1, done);
    done = Jobs::ScheduleFor(Job<&VoxelMeshBuild::Merge>{self}, static_cast<int>(outputs.size()), 1, done);
    done = Jobs::ScheduleFor(Job<&VoxelMeshBuild::Write>{self}, parts, 1, done);
    return Jobs::Schedule(Job<&VoxelMeshBuild::Seal>{self}, done);
}

std::int64_t VoxelMeshBuild::CountCells() const
{
    std::int64_t cells = 0;
    // A plane counts as many cells as a layer beside it: of 16 by 32 by 8 = 4096 cells, a plane
    // across x has 4096 / 16 = 256. The max avoids dividing by 0 in an empty grid.
    for (const int plane : planes)
        cells += grid.NativeArray.Length() / std::max(order.Sizes[order.AxisOf(plane)], 1);
    return cells;
}

void VoxelMeshBuild::Run()
{
    ranges.assign(1, {0, static_cast<int>(planes.size())}); // neighbouring planes share a layer
    if (rows) FillRows(0);
    MeshRange(0);
    for (int output = 0; output < static_cast<int>(outputs.size()); output++)
        Merge(output);
    Write(0);
    Seal();
}

void VoxelMeshBuild::FillRows(int part)
{
    // Parts meet without gap or overlap: 10 layers in 4 parts begin at 0, 2, 5 and 7.
    const int parts = static_cast<int>(ranges.size()), first = grid.SizeZ * part / parts;
    rows->Fill(first, grid.SizeZ * (part + 1) / parts - first);
}

void VoxelMeshBuild::MeshRange(int range)
{
    std::vector<VoxelPlaneMesher> meshers;
    meshers.reserve(outputs.size());
    for (const Output& output : outputs)
        meshers.emplace_back(grid, output.ColliderLayout);
    std::array<VoxelLayerRows, 2> own; // of layers with even and with odd numbers

    const auto [first, count] = ranges[range];
    for (std::vector<VoxelPlaneQuads>& made : found)
        made[range].Ends.reserve(count);
    for (int i = first; i < first + count; i++)
    {
        const int axis = order.AxisOf(planes[i]), plane = planes[i] - order.First(axis);
        if (!rows)
        {
            // A plane lies between layers plane - 1 and plane, so the upper layer of one is the
            // lower layer of the next. After plane 4, slot 0 holds layer 4; plane 5 keeps it and
            // fills slot 1 with layer 5. Plane 0 can't take anything over, as the number before it
            // belongs to another axis.
            const bool isNextOne = i > first && planes[i - 1] == planes[i] - 1 && plane > 0;
            if (!isNextOne) own[(plane - 1) & 1].Fill(grid, axis, plane - 1);
            own[plane & 1].Fill(grid, axis, plane);
        }
        const VoxelLayer below = rows ? rows->Layer(axis, plane - 1) : own[(plane - 1) & 1].Layer(),
                         above = rows ? rows->Layer(axis, plane) : own[plane & 1].Layer();
        for (std::size_t output = 0; output < outputs.size(); output++)
        {
            VoxelPlaneQuads& made = found[output][range];
            meshers[output].Mesh(axis, plane, below, above, made.Quads);
            made.Ends.push_back(static_cast<int>(made.Quads.size()));
        }
    }
}

/// Puts the new planes between those that stay.
void VoxelMeshBuild::Merge(int index)
{
    const Output& output = outputs[index];
    VoxelPlaneQuads& kept = *output.Planes;
    // A new output has no ends yet; the zeros make all its planes empty.
    kept.Ends.resize(order.Count());
    VoxelPlaneQuads merged;
    std::size_t size = kept.Quads.size();
    for (const int plane : planes)
        size -= kept.Ends[plane] - (plane == 0 ? 0 : kept.Ends[plane - 1]);
    for (const VoxelPlaneQuads& made : found[index])
        size += made.Quads.size();
    merged.Quads.reserve(size);
    merged.Ends.reserve(order.Count());

    const auto append = [&](const VoxelPlaneQuads& from, int first, int end) {
        // Ends count from the start of their own list. A plane from 20 to 30 that lands behind 26
        // merged quads is shifted by 6 and ends at 36.
        const int start = first == 0 ? 0 : from.Ends[first - 1], shift = static_cast<int>(merged.Quads.size()) - start;
        if (first == end) return;
        merged.Quads.insert(merged.Quads.end(), from.Quads.begin() + start, from.Quads.begin() + from.Ends[end - 1]);
        for (int plane = first; plane < end; plane++)
            merged.Ends.push_back(from.Ends[plane] + shift);
    };
    for (std::size_t range = 0; range < ranges.size(); range++)
        for (int i = 0; i < ranges[range].Count; i++)
        {
            const int plane = planes[ranges[range].First + i];
            // The number of ends merged so far is the next plane to come. With new planes 5 and 9
            // this copies 0 to 4, then 6 to 8, and the call after the loop adds 10 onwards, which
            // works only with planes in ascending order.
            append(kept, static_cast<int>(merged.Ends.size()), plane);
            append(found[index][range], i, i + 1);
        }
    append(kept, static_cast<int>(merged.Ends.size()), order.Count());
    kept = std::move(merged);
    VoxelMeshWriter::Begin(*output.Mesh, kept.Quads, output.ColliderLayout);
}

void VoxelMeshBuild::Write(int part)
{
    for (const Output& output : outputs)
    {
        const std::vector<VoxelQuad>& quads = output.Planes->Quads;
        // Shares go by quads and not by planes, so one crowded plane is spread over several
        // workers.
        const std::size_t parts = ranges.size(), first = quads.size() * part / parts;
        VoxelMeshWriter::WriteSome(*output.Mesh, quads, first, quads.size() * (part + 1) / parts - first);
    }
}

void VoxelMeshBuild::Seal()
{
    for (const Output& output : outputs)
        output.Mesh->Seal();
}

} // namespace Cindrel
