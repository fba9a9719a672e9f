/*
 * Casts rays through a grid whose solid cells are kept as bits at two levels, and holds small
 * conversions for colours and directions. Trace makes a March, which uses one stepping loop, Run,
 * at three widths: blocks of 16 cells, bricks of 4 and single cells. A finer loop starts only
 * where a bit is set that the ray can still reach, so empty space costs little. The loops share
 * side, entered and cell, the state of the ray. SetBrick keeps both levels of bits in step and
 * must have run for the bricks that a ray may meet.
 */
#include "game/lighting/voxels/VoxelGITracing.h"

#include <atomic>
#include <cmath>

namespace KV
{

/// Workers fill bricks of the same block at once.
void VoxelGIGridData::SetBrick(IVec3 brick, std::uint64_t solid) const
{
    constexpr int edge = VoxelGIGrid::BrickCells;
    Bricks[VoxelGIGrid::Index(brick, BrickSize)] = solid;
    const IVec3 block = brick / edge;
    // Brick (5, 2, 9) lies in block (1, 0, 2) as member (1, 2, 1), which is bit 1 + 4 * (2 + 4 *
    // 1) = 25.
    const std::uint64_t own = 1ull << VoxelGITracing::MemberOf(brick - block * edge);
    // 64 bricks share this word. A plain read and write would lose the bit of another worker that
    // writes at the same time; the word in Bricks belongs to one brick and needs no such care.
    const std::atomic_ref bricks(Blocks[VoxelGIGrid::Index(block, BlockSize)]);
    if (solid)
        bricks |= own;
    else
        bricks &= ~own;
}

namespace VoxelGITracing
{

namespace
{

// Stands for a plane that is never reached: it loses against the real crossings of the other axes.
constexpr float FarDistance = 1e30f;

// Gives 1 for 0 as well. The octahedral fold needs that: straight down has x = z = 0 and must land
// on a corner, not in the middle, where straight up lies.
float SignOf(float value)
{
    return value >= 0 ? 1.f : -1.f;
}

/// Which members of a box of 4 × 4 × 4 lie at a coordinate or beyond it, seen along each axis.
struct Sides
{
    consteval Sides()
    {
        for (int axis = 0; axis < 3; axis++)
            for (int from = 0; from < 4; from++)
                for (int member = 0; member < 64; member++)
                {
                    // Takes the coordinate out of the bit number, two bits for each axis. Member
                    // 25 gives x = 1, y = 2, z = 1, the reverse of MemberOf.
                    const int at = member >> (2 * axis) & 3;
                    if (at <= from) Below[axis][from] |= 1ull << member;
                    if (at >= from) Above[axis][from] |= 1ull << member;
                }
    }

    std::uint64_t Below[3][4]{}, Above[3][4]{};
};

constexpr Sides AllSides;

/// One ray on its way through boxes in boxes: blocks, their bricks and the cells of those. All distances are those of
/// planes from its origin: nothing adds up, so a ray finds the same whatever lies beside its way.
class March
{
public:
    March(const VoxelGIGridData& grid, Vec3 origin, Vec3 direction, float maxDistance)
        : grid(grid), origin(origin), direction(direction), maxDistance(maxDistance)
    {
        for (int axis = 0; axis < 3; axis++)
        {
            const bool isUp = direction[axis] > 0;
            step[axis] = isUp ? 1 : direction[axis] < 0 ? -1 : 0;
            inverse[axis] = step[axis] ? 1 / direction[axis] : 0;
            // An axis along which the ray stands still gets the Below masks. They contain its own
            // coordinate and some that it can't reach, so IsClear may keep a box too many but
            // never drops one that matters.
            ahead[axis] = isUp ? AllSides.Above[axis] : AllSides.Below[axis];
        }
    }

    bool Find(VoxelGIHit& hit)
    {
        if (step == IVec3(0)) return false;
        // A start on the far face, such as x = 8 in a grid 8 wide, counts as the last cell.
        const IVec3 start = Max(Min(CellAt(origin), grid.Size - IVec3(1)), IVec3(0));
        const End end = Run<BlockEdge>(IVec3(0), start / BlockEdge, grid.BlockSize, [&](IVec3 block) {
            const std::uint64_t bricks = grid.Blocks[VoxelGIGrid::Index(block, grid.BlockSize)];
            return bricks ? InBlock(bricks, block * BlockEdge, start) : End::Outside;
        });
        if (end != End::Solid) return false;
        hit = {cell, cell, side, entered};
        // A hit always has a side: InBrick takes out the starting cell, so at least one plane was
        // crossed before.
        hit.PreviousCell[side] -= step[side];
        return true;
    }

private:
    static constexpr int Edge = VoxelGIGrid::BrickCells, BlockEdge = Edge * Edge;

    enum class End
    {
        Outside, // of the box
        TooLong,
        Solid
    };

    static IVec3 CellAt(Vec3 place) // what lies below 0 is clamped anyway
    {
        return {static_cast<int>(place.x), static_cast<int>(place.y), static_cast<int>(place.z)};
    }

    /// From one member of a box to the next, until the visitor ends it or the ray leaves the box. `in` counts members,
    /// which are so many cells wide. z wins ties, and y against x.
    template <int Width, class Visitor>
    End Run(IVec3 corner, IVec3 in, IVec3 size, Visitor visit)
    {
        Vec3 crossing;
        const auto findCrossing = [&](int axis) {
            // The next plane on the ray's way. With corner 16, Width 4 and member 2 it is 28 for a
            // ray that goes up and 24 for one that goes down.
            const int plane = corner[axis] + (in[axis] + (step[axis] > 0)) * Width;
            crossing[axis] = step[axis] ? (static_cast<float>(plane) - origin[axis]) * inverse[axis] : FarDistance;
        };
        const auto cross = [&](int axis) {
            const float distance = crossing[axis];
            in[axis] += step[axis];
            // Returns before side and entered change. The loop around this one crosses the same
            // plane as its own step and sets them then.
            if (in[axis] < 0 || in[axis] >= size[axis]) return End::Outside;
            findCrossing(axis);
            side = axis;
            entered = std::max(entered, distance);
            // Solid means here that the ray goes on; the loop below stops at all else. For the
            // visitor it is the reverse: Outside lets the ray go on.
            return entered > maxDistance ? End::TooLong : End::Solid;
        };
        findCrossing(0);
        findCrossing(1);
        findCrossing(2);
        while (true)
        {
            if (const End end = visit(in); end != End::Outside) return end;
            End end;
            if (crossing.x < crossing.y && crossing.x < crossing.z)
                end = cross(0);
            else if (crossing.y <= crossing.x && crossing.y < crossing.z)
                end = cross(1);
            else
                end = cross(2);
            if (end != End::Solid) return end;
        }
    }

    /// The cell by which the ray has come into a box.
    IVec3 EntryOf(IVec3 corner, int width, IVec3 start) const
    {
        if (side < 0) return start;
        // Rounding can put the computed place just beside the box, so it is clamped to it. The
        // axis just crossed is then set exactly: from above, a box with corner 16 and width 16 is
        // entered at 31.
        IVec3 entry = Max(Min(CellAt(origin + direction * entered), corner + IVec3(width - 1)), corner);
        entry[side] = step[side] > 0 ? corner[side] : corner[side] + width - 1;
        return entry;
    }

    /// Nothing that the ray can still meet.
    bool IsClear(std::uint64_t members, IVec3 in) const
    {
        // A member survives only if it lies ahead on all three axes at once. With a 0 the whole
        // box can be skipped without a step.
        return !(members & ahead[0][in.x] & ahead[1][in.y] & ahead[2][in.z]);
    }

    End InBlock(std::uint64_t bricks, IVec3 corner, IVec3 start)
    {
        const IVec3 first = (EntryOf(corner, BlockEdge, start) - corner) / Edge;
        if (IsClear(bricks, first)) return End::Outside;
        return Run<Edge>(corner, first, IVec3(Edge), [&](IVec3 in) {
            return bricks >> MemberOf(in) & 1 ? InBrick(corner + in * Edge, start) : End::Outside;
        });
    }

    End InBrick(IVec3 corner, IVec3 start)
    {
        const IVec3 first = EntryOf(corner, Edge, start) - corner;
        std::uint64_t solid = grid.Bricks[VoxelGIGrid::Index(corner / Edge, grid.BrickSize)];
        // Changes the local copy alone. Without this a ray that leaves a surface from within a
        // solid cell would hit that cell at distance 0.
        if (side < 0) solid &= ~(1ull << MemberOf(first)); // it begins there
        if (IsClear(solid, first)) return End::Outside;
        return Run<1>(corner, first, IVec3(Edge), [&](IVec3 in) {
            if (!(solid >> MemberOf(in) & 1)) return End::Outside;
            cell = corner + in;
            return End::Solid;
        });
    }

    const VoxelGIGridData& grid;
    const Vec3 origin, direction;
    const float maxDistance;
    Vec3 inverse;
    IVec3 step;
    const std::uint64_t* ahead[3]; // of each axis: what lies there, by coordinate

    int side = -1; // by which the ray has come into its present cell; none at the start
    float entered = 0;
    IVec3 cell;
};

} // namespace

// Packs three bytes of the voxel into 2, 3 and 2 bits and leaves the lowest byte out. The 1 keeps
// code 0 for empty cells. Bytes 255, 128 and 0 become levels 3, 4 and 0, so 1 + 96 + 16 = 113; the
// highest code is 128.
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
        // The standard curve from sRGB to linear light, so that the light can be added and
        // multiplied.
        return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f);
    };
    albedo[0] = Vec3(0);
    // Undoes EncodeAlbedo: code 113 is i = 112, which splits into 3, 4 and 0 again. The span must
    // hold AlbedoCodes entries.
    for (int i = 0; i < AlbedoCodes - 1; i++)
        albedo[static_cast<std::size_t>(i) + 1] = {decode(i / 32 % 4, 3), decode(i / 4 % 8, 7), decode(i % 4, 3)};
}

bool Trace(const VoxelGIGridData& grid, Vec3 origin, Vec3 direction, float maxDistance, VoxelGIHit& hit)
{
    return March(grid, origin, direction, maxDistance).Find(hit);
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
    // Enter is negative when the origin is already inside, so callers clamp it themselves. A grid
    // that lies wholly behind the origin has a negative exit and fails here.
    return exit > std::max(enter, 0.f);
}

Vec2 EncodeOctahedral(Vec3 direction)
{
    // Scales the direction until its parts add up to 1, which puts the upper half in a diamond;
    // the lower half is folded out into the corners. A direction of length 0 would divide by 0.
    const Vec3 n = direction / (std::abs(direction.x) + std::abs(direction.y) + std::abs(direction.z));
    const Vec2 place =
        n.y >= 0 ? Vec2(n.x, n.z) : Vec2((1 - std::abs(n.z)) * SignOf(n.x), (1 - std::abs(n.x)) * SignOf(n.z));
    return place * 0.5f + Vec2(0.5f);
}

Vec3 DecodeOctahedral(Vec2 place)
{
    Vec2 p = place * 2.f - Vec2(1);
    const float y = 1 - std::abs(p.x) - std::abs(p.y);
    // Below 0 the place lies outside the diamond, in a corner, and the same fold takes it back.
    if (y < 0) p = {(1 - std::abs(p.y)) * SignOf(p.x), (1 - std::abs(p.x)) * SignOf(p.y)};
    return NormalizeOrZero(Vec3(p.x, y, p.y));
}

void CreateSphereDirections(std::span<Vec3> directions)
{
    constexpr float goldenAngle = 2.3999631f;
    for (std::size_t i = 0; i < directions.size(); i++)
    {
        // Bands of equal height on a sphere have equal area, and each direction takes the middle
        // of one. Four of them get y = 0.75, 0.25, -0.25 and -0.75.
        const float y = 1 - (static_cast<float>(i) + 0.5f) * 2 / static_cast<float>(directions.size());
        const float radius = std::sqrt(std::max(0.f, 1 - y * y)), turn = static_cast<float>(i) * goldenAngle;
        directions[i] = {radius * std::cos(turn), y, radius * std::sin(turn)};
    }
}

} // namespace VoxelGITracing

} // namespace KV
