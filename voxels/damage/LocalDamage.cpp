/*
 * Translates a damage request from world units into cells and runs one of two kernels on the grid
 * of an object: a plain sphere, or a surface layer of limited depth. The constructor does the
 * conversion once, and both FindRegion and Execute build on it. FindRegion gives the box around
 * the radius without touching cells, while Execute changes them and returns the bounds of the
 * mutation. ReportRemovedVoxels then tells the anchors and the container what has changed.
 */
#include "voxels/damage/LocalDamage.h"

#include "engine/core/ProfileScope.h"
#include "engine/host/Application.h"
#include "engine/scene/Transform.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/grid/VoxelQueries.h"

#include <cmath>
#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

// Keeps the sums in FindRegion within an int: a centre and a radius just below this limit add up
// to less than 2,000,000,000, under the maximum of 2,147,483,647.
constexpr float MaxDamageRegionCoordinate = 1'000'000'000;

/// Truncates. What is no int, infinities included, becomes the smallest one, which as a radius reaches nothing.
int ToInt(float value)
{
    // NaN fails both comparisons and so gets the smallest int too. The range must be tested before
    // the cast, which is undefined for values that don't fit.
    return value >= -2147483648.f && value < 2147483648.f ? static_cast<int>(value) : std::numeric_limits<int>::min();
}

IVec3 ToInts(Vec3 point)
{
    return {ToInt(point.x), ToInt(point.y), ToInt(point.z)};
}

} // namespace

// The radius and the fill distance are computed from the member scale, so it has to be declared
// before them.
LocalDamage::LocalDamage(VoxelsContainer& container, const VoxelDamageRequest& request)
    : container(container), shape(request.Shape), fillColor(request.ColorFill.Color), scale(CellSize(container)),
      center(InCells(request.Shape.WorldCenter, container)), radius(InCells(request.Shape.Radius, scale)),
      fillDistance(InCells(request.ColorFill.Distance, scale))
{}

float LocalDamage::CellSize(const VoxelsContainer& container)
{
    // One axis stands for all three, and the absolute value keeps the size positive for mirrored
    // objects.
    return std::abs(container.GetTransform().LossyScale().x);
}

float LocalDamage::InCells(float length, float cellSize)
{
    constexpr float steps = 1024;
    // Rounds to 1/1024 of a cell, so that small float errors don't add a layer when the radius is
    // rounded up later: 2.0001 cells become 2048 steps, which is exactly 2, and not 3 after the
    // ceiling.
    return static_cast<float>(RoundHalfEven(steps * (length / cellSize))) / steps;
}

Vec3 LocalDamage::InCells(Vec3 worldPoint, const VoxelsContainer& container)
{
    const Vec3 place = container.GetTransform().ToLocalPoint(worldPoint);
    // Local coordinates already count in cells, so they are only rounded, with a cell size of 1.
    return {InCells(place.x, 1), InCells(place.y, 1), InCells(place.z, 1)};
}

bool LocalDamage::TakesSurface(const DamageShape& shape)
{
    const float depth = shape.PenetrationDepth;
    // With a radius of 2, a depth of 0 or 0.5 takes the surface. A depth of 2 or more, or an
    // infinite one, reaches the middle anyway and is left to the plain sphere.
    return shape.HasLimitedPenetration && (depth == 0 || (!std::isinf(depth) && depth < shape.Radius));
}

LocalDamage::Region LocalDamage::RegionAround(Vec3 center, float extent, IVec3 min, IVec3 size)
{
    // Written as a negation so that NaN is refused together with negative extents.
    if (!(extent >= 0)) return {};
    if (std::isinf(extent)) return {min, size};
    Region region;
    for (int axis = 0; axis < 3; axis++)
    {
        const int first = min[axis], last = first + size[axis] - 1;
        // The centre of cell x lies at x + 0.5, and only cells whose centre is within the extent
        // count. For centre 5 and extent 2 the limits are 2.5 and 6.5, which gives the cells 3 to
        // 6.
        const float high = center[axis] + extent - 0.5f, low = center[axis] - extent - 0.5f;
        if (!(high >= static_cast<float>(first)) || !(low <= static_cast<float>(last))) return {};
        // The limits are compared as floats first, so only values inside the grid's range are cast
        // to int.
        const int from = low <= static_cast<float>(first) ? first : static_cast<int>(std::ceil(low));
        const int to = high >= static_cast<float>(last) ? last : static_cast<int>(std::floor(high));
        // A small extent can fall between two cell centres: centre 5 with extent 0.2 gives from 5
        // and to 4.
        if (to < from) return {};
        region.Min[axis] = from;
        region.Size[axis] = to - from + 1;
    }
    return region;
}

LocalDamage::Region LocalDamage::RegionAround(float extent) const
{
    return RegionAround(center, extent, IVec3(0), container.Data.Size());
}

std::optional<LocalDamage::Region> LocalDamage::FindRegion() const
{
    const auto isInReach = [](float value) { return std::abs(value) < MaxDamageRegionCoordinate; };
    // No value means that the request can't be measured. A measurable one that misses the grid
    // gives a region of size zero instead.
    if (!(scale > std::numeric_limits<float>::min()) || !isInReach(radius)) return {};
    if (!isInReach(center.x) || !isInReach(center.y) || !isInReach(center.z)) return {};
    if (shape.HasLimitedPenetration && !(shape.PenetrationDepth >= 0)) return {};
    const float extent = std::ceil(radius);
    if (TakesSurface(shape)) return RegionAround(extent);

    const IVec3 reach(ToInt(extent)), point = ToInts(center);
    // Rounds as ExecuteSphere does, and the two must stay alike. Centre 5.7 and radius 2.2 become
    // 5 and 3, so cells 2 to 8, cut off at the grid's edges.
    const IVec3 min = Max(point - reach, IVec3(0)), max = Min(point + reach, container.Data.Size() - IVec3(1));
    // Beside the grid the difference turns negative: cells 17 to 9 would give -7, which becomes 0.
    return Region{min, Max(max - min + IVec3(1), IVec3(0))};
}

DamageMutationBounds LocalDamage::Execute(const NativeList<RemovedVoxel>& removed,
                                          std::span<const std::uint64_t> supportMask) const
{
    if (!(scale > std::numeric_limits<float>::min()) || !IsFinite(center)) return {};
    if (shape.HasLimitedPenetration && !(shape.PenetrationDepth >= 0)) return {};
    // Reads of the cells that are still under way must end before a kernel writes to them.
    container.CompleteVoxelDataReadDependencies();
    const ProfileScope scope("Cindrel.Destruction.SelectAndMutate");
    return TakesSurface(shape) ? ExecuteSurface(removed, supportMask) : ExecuteSphere(removed, supportMask);
}

DamageMutationBounds LocalDamage::ExecuteSphere(const NativeList<RemovedVoxel>& removed,
                                                std::span<const std::uint64_t> supportMask) const
{
    return DamageAndFillVoxelsJob{.Radius = ToInt(std::ceil(radius)),
                                  .FillDistance = fillDistance,
                                  .LocalPoint = ToInts(center),
                                  .FillColor = fillColor,
                                  .Voxels = container.Data,
                                  .Result = removed,
                                  .SupportMask = supportMask}
        .Execute();
}

DamageMutationBounds LocalDamage::ExecuteSurface(const NativeList<RemovedVoxel>& removed,
                                                 std::span<const std::uint64_t> supportMask) const
{
    const float depth = InCells(shape.PenetrationDepth, scale);
    const int reach = ToInt(std::ceil(radius));
    const bool fills = HasFill(fillColor, fillDistance);
    // A depth below 1/2048 of a cell has been rounded to 0 by now. Then nothing is removed, and
    // only a fill gives the kernel something to do.
    if (!std::isfinite(depth) || reach < 0 || (depth == 0 && !fills)) return {};

    const Region damaged = RegionAround(static_cast<float>(reach));
    // Without depth the paint box grows by one cell less: a fill distance of 2.5 adds 3 cells with
    // depth and 2 without. An infinite distance makes it the whole grid.
    const float spread = depth > 0 ? std::ceil(fillDistance) : std::max(0.f, std::ceil(fillDistance) - 1);
    const Region painted = fills ? RegionAround(static_cast<float>(reach) + spread) : damaged;
    // If the damage misses the grid nothing is painted either, even where the larger paint box
    // would touch it.
    if (damaged.CellCount() == 0) return {};

    // One kernel runs at a time, so all objects share its memory.
    auto& scratch = Application::Current().Shared<SurfaceDepthDamageVoxelsJob::Scratch>();
    return SurfaceDepthDamageVoxelsJob{.Radius = reach,
                                       .PenetrationDepth = depth,
                                       .FillDistance = fillDistance,
                                       .LocalCenter = center,
                                       .RoiMin = painted.Min,
                                       .RoiSize = painted.Size,
                                       .DamageRoiMin = damaged.Min,
                                       .DamageRoiSize = damaged.Size,
                                       .FillColor = fillColor,
                                       .ApplyColorFill = fills,
                                       .Voxels = container.Data,
                                       .Result = removed,
                                       .SupportMask = supportMask}
        .Execute(scratch);
}

void ReportRemovedVoxels(VoxelsContainer& container, RemovedVoxelBuffer removed,
                         VoxelObserverCallbackQueue& callbackQueue, const DamageMutationBounds& recolored)
{
    if (removed.empty())
    {
        // Colours alone can't cost an anchor its cell, so only the mesh data is marked.
        if (recolored.IsValid()) container.MarkVoxelDataMutated(recolored.Min, recolored.Max);
        return;
    }
    VoxelAnchorRegistry& anchors = container.Anchors();
    // Either each removed cell is looked up, or the registry is swept once without the list. The
    // count decides, and the answer is kept so that exactly one of the two runs.
    const bool looksUp = anchors.PrefersRemovedVoxelLookup(static_cast<int>(removed.size()));
    if (looksUp)
        for (const RemovedVoxel& voxel : removed)
            anchors.NotifyRemoved(voxel.Position(), callbackQueue);
    IVec3 min, max;
    RemovedVoxelReductions::CalculateBounds(removed, min, max);
    if (recolored.IsValid())
    {
        // One box covers both changes: removed cells 2 to 4 and recoloured ones 1 to 6 are marked
        // together as 1 to 6.
        min = Min(min, recolored.Min);
        max = Max(max, recolored.Max);
    }
    container.MarkVoxelDataMutated(min, max);
    // The sweep gets no list of cells, so it comes after the container has been told of the
    // change.
    if (!looksUp) anchors.SweepRemoved(callbackQueue);
}

} // namespace Cindrel
