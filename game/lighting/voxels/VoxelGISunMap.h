#pragma once

#include "game/lighting/voxels/VoxelGITracing.h"

namespace KV
{

/// How far towards the sun the first solid cell lies, seen from there. Copies share the memory.
struct VoxelGISunMap
{
    VoxelGISunMap() = default;
    VoxelGISunMap(const VoxelGIGrid& grid, Vec3 toSun);

    /// How far the place lies before the first solid cell that the sun meets there; less than 0 behind it. A point of
    /// the map is two cells wide, so the answer is as coarse. Outside the map it is light.
    float Before(Vec3 world) const;

    /// The points that cover the box, with one more on each side.
    BoxOf<IVec2> GetRect(const Box& world) const;

    Vec3 Right, Up, ToSun;
    Vec3 GridMin;
    float CellSize = 1;
    Vec2 Origin;
    IVec2 Size{0};
    float Texel = 1, StartDepth = 0;
    NativeArray<float> Depth; // along ToSun; the lowest number where the sun meets nothing

private:
    void Project(const Box& world, Vec2& min, Vec2& max, float& depth) const;
};

/// Works out one row of a part of the map.
struct VoxelGISunMapJob
{
    VoxelGIGridData Grid;
    VoxelGISunMap Map;
    BoxOf<IVec2> Rect;

    void Execute(int row) const;

private:
    float FindDepth(IVec2 point) const;
};

} // namespace KV
