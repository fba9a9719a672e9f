/*
 * Converts between world boxes, cells and bricks for the lit volume, and tests boxes against the
 * sun's shadow box. Regions are half-open, so their size is simply Max minus Min. World boxes are
 * rounded outwards to cells, then padded and clamped to the grid; ToBricks rounds outwards once
 * more.
 */
#include "game/lighting/voxels/VoxelGIGrid.h"

#include "engine/render/Environment.h"
#include "engine/render/Graphics.h"
#include "engine/render/SunShadow.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/lighting/voxels/VoxelGIConfig.h"

#include <cmath>

namespace KV
{

namespace
{

IVec3 Floor(Vec3 v)
{
    return {ToInt32(std::floor(v.x)), ToInt32(std::floor(v.y)), ToInt32(std::floor(v.z))};
}

IVec3 Ceil(Vec3 v)
{
    return {ToInt32(std::ceil(v.x)), ToInt32(std::ceil(v.y)), ToInt32(std::ceil(v.z))};
}

} // namespace

IVec3 VoxelGIRegion::CellAt(int index) const
{
    const IVec3 size = Size();
    // The inverse of VoxelGIGrid::Index for a region that starts at 0: in a size of 4, 3, 2 the
    // index 17 gives 1, 1, 1. An empty region would divide by zero.
    return Min + IVec3(index % size.x, index / size.x % size.y, index / (size.x * size.y));
}

bool VoxelGIRegion::Overlaps(const VoxelGIRegion& other) const
{
    // Regions that merely touch, such as 0 to 4 and 4 to 8, share no cell.
    for (int axis = 0; axis < 3; axis++)
        if (Min[axis] >= other.Max[axis] || other.Min[axis] >= Max[axis]) return false;
    return true;
}

VoxelGIRegion VoxelGIRegion::Clamp(IVec3 size) const
{
    // A region wholly outside collapses to an empty one: 10 to 12 in a size of 8 becomes 8 to 8.
    return {Engine::Max(Engine::Min(Min, size), IVec3(0)), Engine::Max(Engine::Min(Max, size), IVec3(0))};
}

VoxelGIRegion VoxelGIRegion::Union(const VoxelGIRegion& other) const
{
    // An empty region still has corners, which would stretch the result.
    if (IsEmpty()) return other;
    if (other.IsEmpty()) return *this;
    return {Engine::Min(Min, other.Min), Engine::Max(Max, other.Max)};
}

VoxelGIRegion VoxelGIRegion::ToBricks() const
{
    constexpr int size = VoxelGIGrid::BrickCells;
    // Cells 3 to 9 give bricks 0 to 3. Integer division rounds towards zero, so Min must not be
    // negative: clamp first.
    return {Min / size, (Max + IVec3(size - 1)) / size};
}

VoxelGIGrid::VoxelGIGrid(Vec3 min, Vec3 max, float cellSize) : Min(min), CellSize(cellSize)
{
    // Rounded up, so the grid may reach beyond max: 10.5 units with cells of 0.5 take 6 bricks,
    // which is 12 units.
    BrickSize = Engine::Max(Ceil((max - min) / (BrickCells * cellSize)), IVec3(1));
    Size = BrickSize * BrickCells;
}

VoxelGIRegion VoxelGIGrid::WorldToCells(const Box& bounds, int padding) const
{
    // With cells of 0.5 and the grid at 0, 1.2 to 2.1 touches cells 2 to 5; a padding of 1 makes
    // that 1 to 6.
    const VoxelGIRegion touched{Floor((bounds.Min - Min) / CellSize), Ceil((bounds.Max - Min) / CellSize)};
    return touched.Expand(padding).Clamp(Size);
}

Box VoxelGIGrid::CellsToWorld(const VoxelGIRegion& cells) const
{
    return {Min + Vec3(cells.Min) * CellSize, Min + Vec3(cells.Max) * CellSize};
}

/// The floor needs no more than a unit below it.
Box CalculateVoxelGIVolume(const Box& content, const VoxelGIConfig& config)
{
    const Vec3 padding = config.VolumePadding;
    const Vec3 min = content.Min - Vec3(padding.x, 1, padding.z);
    // Keeps at least one unit along each axis, even for negative padding.
    return {min, Engine::Max(content.Max + padding, min + Vec3(1))};
}

VoxelGIShadowBounds::VoxelGIShadowBounds(Vec3 position, Quaternion rotation, float size, float distance)
    : worldToLight(Inverse(PlacementMatrix(position, rotation))), halfSize(size / 2), distance(distance),
      isDefined(true)
{}

VoxelGIShadowBounds VoxelGIShadowBounds::FromSun()
{
    const Environment* environment = Graphics::Current().FindEnvironment();
    const Light* sun = environment ? environment->Sun.Get() : nullptr;
    const SunShadow* shadow = sun ? sun->Get<SunShadow>() : nullptr;
    if (!shadow || !shadow->IsActive()) return {};
    const Transform& place = sun->GetTransform();
    return {place.Position(), place.Rotation(), shadow->Size, shadow->Distance};
}

bool VoxelGIShadowBounds::Intersects(const Box& world) const
{
    if (!isDefined) return true;
    const Box seen = TransformBox(worldToLight, world);
    // The light looks along its positive z from its own position. A size of 40 reaches from -20 to
    // 20 in x and y.
    return seen.Max.x >= -halfSize && seen.Max.y >= -halfSize && seen.Min.x <= halfSize && seen.Min.y <= halfSize &&
           seen.Max.z >= 0 && seen.Min.z <= distance;
}

} // namespace KV
