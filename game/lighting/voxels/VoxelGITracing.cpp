#include "game/lighting/voxels/VoxelGITracing.h"

#include <cmath>

namespace KV::VoxelGITracing
{

namespace
{

constexpr float FarDistance = 1e30f;

float SignOf(float value)
{
    return value >= 0 ? 1.f : -1.f;
}

/// One ray on its way through boxes of one size: cells or bricks. All distances are those of planes from its origin:
/// nothing adds up, so a ray finds the same whatever lies beside its way.
class March
{
public:
    March(Vec3 origin, Vec3 direction, int edge) : origin(origin), edge(edge)
    {
        for (int axis = 0; axis < 3; axis++)
        {
            Step[axis] = direction[axis] > 0 ? 1 : direction[axis] < 0 ? -1 : 0;
            inverse[axis] = Step[axis] ? 1 / direction[axis] : 0;
        }
    }

    /// `corner` is that of a box through which the ray runs.
    void Enter(IVec3 corner)
    {
        for (int axis = 0; axis < 3; axis++)
        {
            plane[axis] = corner[axis] + (Step[axis] > 0 ? edge : 0);
            crossing[axis] = Step[axis] ? Crossing(axis) : FarDistance;
        }
    }

    /// The side by which it leaves the box. z wins ties, and y against x.
    int Side() const
    {
        const int first = crossing[0] < crossing[1] ? 0 : 1;
        return crossing[first] < crossing[2] ? first : 2;
    }

    /// Where it does so.
    float Leave(int side) const { return crossing[side]; }

    /// Into the neighbour on that side.
    void Cross(int side)
    {
        plane[side] += Step[side] * edge;
        crossing[side] = Crossing(side);
    }

    IVec3 Step;

private:
    float Crossing(int axis) const { return (static_cast<float>(plane[axis]) - origin[axis]) * inverse[axis]; }

    Vec3 origin, inverse, crossing;
    IVec3 plane;
    int edge;
};

} // namespace

std::uint8_t EncodeAlbedo(std::uint32_t voxel)
{
    const auto level = [voxel](int shift, int most) {
        return static_cast<int>(static_cast<float>(voxel >> shift & 255) * static_cast<float>(most) / 255 + 0.5f);
    };
    return static_cast<std::uint8_t>(1 + level(24, 3) * 32 + level(16, 7) * 4 + level(8, 3));
}

void CreateAlbedoTable(std::span<Vec3> albedo)
{
    const auto decode = [](int level, int most) {
        const float c = static_cast<float>(level) / static_cast<float>(most);
        return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f);
    };
    albedo[0] = Vec3(0);
    for (int i = 0; i < AlbedoCodes - 1; i++)
        albedo[static_cast<std::size_t>(i) + 1] = {decode(i / 32 % 4, 3), decode(i / 4 % 8, 7), decode(i % 4, 3)};
}

bool Trace(const VoxelGIGridData& grid, Vec3 origin, Vec3 direction, float maxDistance, VoxelGIHit& hit)
{
    constexpr int edge = VoxelGIGrid::BrickCells;
    March bricks(origin, direction, edge), cells(origin, direction, 1);
    const IVec3 step = bricks.Step;
    if (step == IVec3(0)) return false;
    const int strides[3] = {step.x, step.y * grid.BrickSize.x, step.z * grid.BrickSize.x * grid.BrickSize.y};
    const auto cellAt = [](Vec3 place) { // what lies below 0 is clamped anyway
        return IVec3(static_cast<int>(place.x), static_cast<int>(place.y), static_cast<int>(place.z));
    };
    IVec3 cell = Max(Min(cellAt(origin), grid.Size - IVec3(1)), IVec3(0)), brick = cell / edge;
    int index = VoxelGIGrid::Index(brick, grid.BrickSize);
    int axis = -1; // of the side by which the cell was entered; none at the start
    float entered = 0;
    bricks.Enter(brick * edge);
    while (true)
    {
        if (const std::uint64_t solid = grid.Bricks[index])
        {
            const IVec3 corner = brick * edge;
            if (axis >= 0)
            {
                cell = Max(Min(cellAt(origin + direction * entered), corner + IVec3(edge - 1)), corner);
                cell[axis] = step[axis] > 0 ? corner[axis] : corner[axis] + edge - 1;
            }
            cells.Enter(cell);
            IVec3 in = cell - corner;
            while (true)
            {
                if (axis >= 0 && solid >> (in.x + 4 * (in.y + 4 * in.z)) & 1)
                {
                    cell = corner + in;
                    IVec3 previous = cell;
                    previous[axis] -= step[axis];
                    hit = {cell, previous, axis, entered};
                    return true;
                }
                const int side = cells.Side();
                const float distance = std::max(entered, cells.Leave(side));
                const int next = in[side] + step[side];
                if (next < 0 || next >= edge) break;
                if (distance > maxDistance) return false;
                cells.Cross(side);
                in[side] = next;
                axis = side;
                entered = distance;
            }
        }
        axis = bricks.Side();
        entered = std::max(entered, bricks.Leave(axis));
        if (entered > maxDistance) return false;
        brick[axis] += step[axis];
        if (brick[axis] < 0 || brick[axis] >= grid.BrickSize[axis]) return false;
        index += strides[axis];
        bricks.Cross(axis);
    }
}

bool ClipToGrid(Vec3 origin, Vec3 direction, IVec3 size, float& enter, float& exit)
{
    enter = -FarDistance;
    exit = FarDistance;
    for (int axis = 0; axis < 3; axis++)
    {
        const auto end = static_cast<float>(size[axis]);
        if (direction[axis] == 0)
        {
            if (origin[axis] < 0 || origin[axis] > end) return false;
            continue;
        }
        const float a = -origin[axis] / direction[axis], b = (end - origin[axis]) / direction[axis];
        enter = std::max(enter, std::min(a, b));
        exit = std::min(exit, std::max(a, b));
    }
    return exit > std::max(enter, 0.f);
}

Vec2 EncodeOctahedral(Vec3 direction)
{
    const Vec3 n = direction / (std::abs(direction.x) + std::abs(direction.y) + std::abs(direction.z));
    const Vec2 place =
        n.y >= 0 ? Vec2(n.x, n.z) : Vec2((1 - std::abs(n.z)) * SignOf(n.x), (1 - std::abs(n.x)) * SignOf(n.z));
    return place * 0.5f + Vec2(0.5f);
}

Vec3 DecodeOctahedral(Vec2 place)
{
    Vec2 p = place * 2.f - Vec2(1);
    const float y = 1 - std::abs(p.x) - std::abs(p.y);
    if (y < 0) p = {(1 - std::abs(p.y)) * SignOf(p.x), (1 - std::abs(p.x)) * SignOf(p.y)};
    return NormalizeOrZero(Vec3(p.x, y, p.y));
}

void CreateSphereDirections(std::span<Vec3> directions)
{
    constexpr float goldenAngle = 2.3999631f;
    for (std::size_t i = 0; i < directions.size(); i++)
    {
        const float y = 1 - (static_cast<float>(i) + 0.5f) * 2 / static_cast<float>(directions.size());
        const float radius = std::sqrt(std::max(0.f, 1 - y * y)), turn = static_cast<float>(i) * goldenAngle;
        directions[i] = {radius * std::cos(turn), y, radius * std::sin(turn)};
    }
}

} // namespace KV::VoxelGITracing
