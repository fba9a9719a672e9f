#pragma once

#include "engine/core/Math.h"
#include "game/common/UsingEngine.h"

namespace KV
{

class VoxelGIConfig;

/// A box of cells or of bricks, without those at `Max`.
struct VoxelGIRegion
{
    IVec3 Min{0}, Max{0};

    IVec3 Size() const { return Engine::Max(Max - Min, IVec3(0)); }

    int Count() const { return Size().x * Size().y * Size().z; }

    bool IsEmpty() const { return Count() == 0; }

    /// The member with that number, x fastest, then y, then z.
    IVec3 CellAt(int index) const;
    bool Overlaps(const VoxelGIRegion& other) const;

    VoxelGIRegion Expand(int amount) const { return {Min - IVec3(amount), Max + IVec3(amount)}; }

    VoxelGIRegion Clamp(IVec3 size) const;
    VoxelGIRegion Union(const VoxelGIRegion& other) const;

    /// Of cells: the bricks that hold them.
    VoxelGIRegion ToBricks() const;

    bool operator==(const VoxelGIRegion&) const = default;
};

/// The lit volume, in cubic cells. Four by four by four of them are a brick.
struct VoxelGIGrid
{
    static constexpr int BrickCells = 4;

    VoxelGIGrid() = default;

    /// Whole bricks, one at least.
    VoxelGIGrid(Vec3 min, Vec3 max, float cellSize);

    Vec3 Min{0};
    float CellSize = 1;
    IVec3 Size{BrickCells}, BrickSize{1};

    Vec3 Max() const { return Min + Vec3(Size) * CellSize; }

    int CellCount() const { return Size.x * Size.y * Size.z; }

    int BrickCount() const { return BrickSize.x * BrickSize.y * BrickSize.z; }

    VoxelGIRegion AllCells() const { return {IVec3(0), Size}; }

    VoxelGIRegion AllBricks() const { return {IVec3(0), BrickSize}; }

    /// Those that the box touches, with so many more on each side.
    VoxelGIRegion WorldToCells(const Box& bounds, int padding) const;
    Box CellsToWorld(const VoxelGIRegion& cells) const;

    /// Of a cell or brick in a box of that size.
    static int Index(IVec3 cell, IVec3 size) { return cell.x + size.x * (cell.y + size.y * cell.z); }
};

/// What is lit of a level with that content.
Box CalculateVoxelGIVolume(const Box& content, const VoxelGIConfig& config);

/// The box in which the sun casts shadows.
class VoxelGIShadowBounds
{
public:
    /// Of the scene's sun. Where it casts none, everything counts.
    static VoxelGIShadowBounds FromSun();

    VoxelGIShadowBounds() = default;
    VoxelGIShadowBounds(Vec3 position, Quaternion rotation, float size, float distance);

    bool Intersects(const Box& world) const;

private:
    Matrix4 worldToLight;
    float halfSize = 0, distance = 0;
    bool isDefined = false;
};

} // namespace KV
