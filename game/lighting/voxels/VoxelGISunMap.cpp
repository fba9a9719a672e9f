/*
 * Builds a map of depths as the sun sees the grid and tells from it whether a place is lit. The
 * constructor lays a plane at right angles to the sun's direction and sizes it to the grid.
 * VoxelGISunMapJob then fills Depth row by row, with one ray against the light for each point, and
 * Before compares places with what it wrote. The job's copy of the map shares the memory, so its
 * rows must be done before Before is asked.
 */
#include "game/lighting/voxels/VoxelGISunMap.h"

#include <cmath>
#include <limits>

namespace KV
{

namespace
{
constexpr float Nothing = std::numeric_limits<float>::lowest();
} // namespace

VoxelGISunMap::VoxelGISunMap(const VoxelGIGrid& grid, Vec3 toSun)
    : ToSun(NormalizeOrZero(toSun)), GridMin(grid.Min), CellSize(grid.CellSize), Texel(2 * grid.CellSize)
{
    if (ToSun == Vec3(0)) ToSun = Axis::Up;
    // Up can't serve when the sun stands almost overhead: the cross product would come close to 0
    // and lose its direction.
    Right = NormalizeOrZero(Cross(std::abs(ToSun.y) < 0.99f ? Axis::Up : Axis::Right, ToSun));
    Up = Cross(ToSun, Right);
    Vec2 min, max;
    float depth = 0;
    Project({grid.Min, grid.Max()}, min, max, depth);
    // Leaves one spare point on each side: a grid that spans 10 units with points of 2 gets 5 + 2
    // = 7 of them, and its edge lies at point 1.
    Origin = min - Vec2(Texel);
    StartDepth = depth + Texel;
    Size = {ToInt32(std::ceil((max.x - min.x) / Texel)) + 2, ToInt32(std::ceil((max.y - min.y) / Texel)) + 2};
    Depth = NativeArray<float>(Size.x * Size.y);
}

void VoxelGISunMap::Project(const Box& world, Vec2& min, Vec2& max, float& depth) const
{
    min = Vec2(std::numeric_limits<float>::max());
    max = -min;
    depth = Nothing;
    for (int i = 0; i < 8; i++)
    {
        const Vec3 corner(i & 1 ? world.Max.x : world.Min.x, i & 2 ? world.Max.y : world.Min.y,
                          i & 4 ? world.Max.z : world.Min.z);
        const Vec2 place(Dot(corner, Right), Dot(corner, Up));
        min = Engine::Min(min, place);
        max = Engine::Max(max, place);
        depth = std::max(depth, Dot(corner, ToSun));
    }
}

BoxOf<IVec2> VoxelGISunMap::GetRect(const Box& world) const
{
    Vec2 min, max;
    float depth = 0;
    Project(world, min, max, depth);
    const Vec2 low = (min - Origin) / Texel, high = (max - Origin) / Texel;
    const IVec2 first(ToInt32(std::floor(low.x)) - 1, ToInt32(std::floor(low.y)) - 1);
    const IVec2 end(ToInt32(std::ceil(high.x)) + 1, ToInt32(std::ceil(high.y)) + 1);
    // Both ends are clamped to the map, so a box beside it gives an empty rectangle.
    return {Engine::Max(Engine::Min(first, Size), IVec2(0)), Engine::Max(Engine::Min(end, Size), IVec2(0))};
}

float VoxelGISunMap::Before(Vec3 world) const
{
    const Vec2 place = (Vec2(Dot(world, Right), Dot(world, Up)) - Origin) / Texel;
    const IVec2 point(static_cast<int>(std::floor(place.x)), static_cast<int>(std::floor(place.y)));
    if (point.x < 0 || point.y < 0 || point.x >= Size.x || point.y >= Size.y) return Texel;
    return Dot(world, ToSun) - Depth[point.x + Size.x * point.y];
}

void VoxelGISunMapJob::Execute(int row) const
{
    const int y = Rect.Min.y + row;
    for (int x = Rect.Min.x; x < Rect.Max.x; x++)
        Map.Depth[x + Map.Size.x * y] = FindDepth({x, y});
}

float VoxelGISunMapJob::FindDepth(IVec2 point) const
{
    constexpr float hair = 0.001f;
    const Vec2 place = Map.Origin + (Vec2(point) + Vec2(0.5f)) * Map.Texel;
    const Vec3 start = Map.Right * place.x + Map.Up * place.y + Map.ToSun * Map.StartDepth;
    const Vec3 origin = (start - Map.GridMin) / Map.CellSize;
    float enter = 0, exit = 0;
    if (!VoxelGITracing::ClipToGrid(origin, -Map.ToSun, Grid.Size, enter, exit)) return Nothing;
    const float inside = std::max(enter, 0.f) + hair;
    // Kept a hair inside the grid, since the casts below must give a valid cell even on the far
    // faces.
    Vec3 surface = Max(Min(origin - Map.ToSun * inside, Vec3(Grid.Size) - Vec3(hair)), Vec3(0));
    // Trace doesn't test the cell in which it starts, so a solid one at the border is looked up
    // here.
    if (!Grid.At(IVec3(static_cast<int>(surface.x), static_cast<int>(surface.y), static_cast<int>(surface.z))))
    {
        VoxelGIHit hit;
        if (!VoxelGITracing::Trace(Grid, surface, -Map.ToSun, exit - inside, hit)) return Nothing;
        surface -= Map.ToSun * hit.Distance;
    }
    return Dot(Map.GridMin + surface * Map.CellSize, Map.ToSun);
}

} // namespace KV
