/*
 * Draws one step of a recipe into a grid. DrawStep picks the hills, a finished model or a solid
 * body; each of these walks its own cells and hands them to a Pen, which makes the repeated and
 * mirrored copies, cuts off what lies outside and asks for the voxel at each target. Tones and
 * hills come from a hash of the place, with no random state, so the same step gives the same cells
 * again.
 */
#include "voxels/recipes/ModelShapes.h"

#include "voxels/grid/Voxel.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace Cindrel
{

using namespace Engine;

namespace
{

// Mixing after each axis makes the order of the coordinates count. The shift brings high bits
// down, which matters where a caller takes a remainder. Negative coordinates wrap to unsigned
// values, which is well defined.
std::uint32_t Scramble(IVec3 place)
{
    std::uint32_t hash = 0x9E3779B9;
    for (int axis = 0; axis < 3; axis++)
    {
        hash = (hash ^ static_cast<std::uint32_t>(place[axis])) * 0x85EBCA6B;
        hash ^= hash >> 15;
    }
    return hash;
}

int RoundDown(int value, int divisor)
{
    // Plain division rounds towards 0 and would put -1 and 1 into the same stretch of land. Here
    // -1 / 24 gives -1, and so does -24, while -25 gives -2. The divisor must be positive.
    return value >= 0 ? value / divisor : -((-value + divisor - 1) / divisor);
}

/// From 0 to 1, smooth over the land, with a hill or a valley every `wave` cells and smaller ones on them.
float HeightOf(int x, int z, int wave)
{
    float height = 0, weight = 0.75f;
    // With a wave of 24 the first round weighs 0.75, the second has a wave of 8 and weighs 0.25,
    // so the weights add up to 1. The limit of 1 keeps small waves from becoming a divisor of 0.
    for (int octave = 0; octave < 2; octave++, wave = std::max(1, wave / 3), weight = 1 - weight)
    {
        const int left = RoundDown(x, wave), front = RoundDown(z, wave);
        const auto corner = [&](int i, int j) {
            // The octave takes the place of y, so that the two rounds draw different values. The
            // 24 bits that are left fit a float exactly and give a value from 0 to just below 1.
            return static_cast<float>(Scramble({left + i, octave, front + j}) >> 8) * 0x1p-24f;
        };
        const auto smooth = [&](int distance) {
            const float t = static_cast<float>(distance) / static_cast<float>(wave);
            // The curve is flat at both ends, so the slopes meet without a crease at the corners.
            // A quarter of the way gives 0.15625.
            return t * t * (3 - 2 * t);
        };
        const float u = smooth(x - left * wave), v = smooth(z - front * wave);
        height += weight * Lerp(Lerp(corner(0, 0), corner(1, 0), u), Lerp(corner(0, 1), corner(1, 1), u), v);
    }
    return height;
}

/// Writes cells for one step, with its repetitions and mirror images.
class Pen
{
public:
    Pen(const VoxelGrid& grid, const ModelRecipe& recipe, const ModelStep& step)
        : grid(grid), recipe(recipe), step(step)
    {}

    /// The colour's tone at that place; 0 for "none".
    std::uint32_t VoxelAt(const std::string& color, IVec3 cell) const
    {
        const Tones* tones = recipe.Colors.Find(color);
        if (!tones) return 0;
        // With a patch of 4, cell (5, 2, 9) lies in patch (1, 0, 2). The division rounds towards
        // 0, which is right because PutOne asks for cells inside the grid only.
        const IVec3 patch(cell.x / step.Patch, cell.y / step.Patch, cell.z / step.Patch);
        return MakeVoxel(tones->Colors[Scramble(patch) % tones->Colors.size()]);
    }

    /// `find` tells the voxel at each place to which the cell is copied.
    template <class Find>
    void Put(IVec3 cell, Find find) const
    {
        const auto [count, stepX, stepY, stepZ] = step.Repeat;
        for (int i = 0; i < count; i++, cell += IVec3(stepX, stepY, stepZ))
        {
            PutOne(cell, find);
            // Mirroring is about the middle of the whole grid: in a width of 24, cell 4 goes to
            // 19. It is done after the shift, so the images of repeated cells move the opposite
            // way. Both letters together also need the image across the corner, or one of four
            // would be missing.
            const IVec3 other(grid.SizeX - 1 - cell.x, cell.y, grid.SizeZ - 1 - cell.z);
            const bool mirrorsX = step.Mirror.contains('x'), mirrorsZ = step.Mirror.contains('z');
            if (mirrorsX) PutOne({other.x, cell.y, cell.z}, find);
            if (mirrorsZ) PutOne({cell.x, cell.y, other.z}, find);
            if (mirrorsX && mirrorsZ) PutOne(other, find);
        }
    }

private:
    template <class Find>
    void PutOne(IVec3 cell, Find& find) const
    {
        if (grid.IsCoordsValid(cell.x, cell.y, cell.z)) grid(cell.x, cell.y, cell.z) = find(cell);
    }

    const VoxelGrid& grid;
    const ModelRecipe& recipe;
    const ModelStep& step;
};

/// A solid body: how deep a point lies in it, less than 0 outside, and the box around it.
struct Body
{
    Vec3 Low, High;
    std::function<float(Vec3)> Depth;
};

Body BodyOf(const ModelStep& step)
{
    if (step.Box)
    {
        const auto [x, y, z, sizeX, sizeY, sizeZ] = *step.Box;
        const Vec3 low(IVec3(x, y, z)), high(IVec3(x + sizeX, y + sizeY, z + sizeZ));
        // The nearest of the six faces sets the depth. The function outlives this call, so it
        // holds copies of the corners.
        return {low, high, [=](Vec3 at) {
                    const Vec3 inside = Min(at - low, high - at);
                    return std::min({inside.x, inside.y, inside.z});
                }};
    }
    if (step.Ball)
    {
        const auto [x, y, z, radius] = *step.Ball;
        const Vec3 middle(x, y, z);
        return {middle - Vec3(radius), middle + Vec3(radius), [=](Vec3 at) { return radius - Distance(at, middle); }};
    }
    const bool isCone = step.Cone.has_value();
    const auto [x, y, z, radius, height] = isCone ? *step.Cone : *step.Cylinder;
    const Vec3 foot(x, y, z);
    return {foot - Vec3(radius, 0, radius), foot + Vec3(radius, height, radius), [=](Vec3 at) {
                const float up = at.y - foot.y, across = Length(Vec2(at.x - foot.x, at.z - foot.z));
                // For a cone this is the distance to the slope measured level, not at a right
                // angle to it. With radius 14 and height 12, the cone is 10.5 wide from its axis
                // at 3 above the foot.
                const float side = isCone ? radius * (1 - up / height) - across : radius - across;
                return std::min({side, up, height - up});
            }};
}

void DrawBody(const Pen& pen, const ModelStep& step)
{
    const Body body = BodyOf(step);
    const auto cellOf = [](Vec3 at) {
        return IVec3(ToInt32(std::floor(at.x)), ToInt32(std::floor(at.y)), ToInt32(std::floor(at.z)));
    };
    // The range is not cut to the grid, because Repeat may bring cells in from outside. Its last
    // cell can lie past the body; a box from 0 with size 3 reaches cell 3, whose middle at 3.5 has
    // a depth below 0.
    const IVec3 first = cellOf(body.Low), last = cellOf(body.High);
    for (int z = first.z; z <= last.z; z++)
        for (int y = first.y; y <= last.y; y++)
            for (int x = first.x; x <= last.x; x++)
            {
                const float depth = body.Depth(Vec3(IVec3(x, y, z)) + Vec3(0.5f));
                // Middles lie at depths of 0.5, 1.5 and 2.5 in a box, so a wall of 2 keeps two
                // cells. The inside is skipped, not emptied: what earlier steps put there stays.
                if (depth < 0 || (step.Wall > 0 && depth > static_cast<float>(step.Wall))) continue;
                pen.Put({x, y, z}, [&](IVec3 cell) { return pen.VoxelAt(step.Color, cell); });
            }
}

void DrawHills(const Pen& pen, const ModelStep& step, const VoxelGrid& grid)
{
    const auto [lowest, highest] = *step.Hills;
    for (int z = 0; z < grid.SizeZ; z++)
        for (int x = 0; x < grid.SizeX; x++)
        {
            // The height depends on the place in the land alone. A model 24 wide at 0 and one at
            // 24 therefore continue each other.
            const float height = HeightOf(x + step.At.x, z + step.At.z, step.Wave);
            // The result counts the cells of the column. The 1 gives the highest ground a share of
            // its own: from 10 to 13 there are four steps, and a height of 0.5 gives 12.
            int top = lowest + ToInt32(height * static_cast<float>(highest - lowest + 1));
            top = std::min(top, grid.SizeY);
            auto layer = step.Layers.begin();
            for (int y = top - 1, left = layer->second; y >= 0; y--, left--)
            {
                // With layers of 1, 3 and a last one, a column of 10 has the first at y 9, the
                // second from 8 to 6 and the last from 5 down. In the last layer the count just
                // runs below 0.
                if (left == 0 && std::next(layer) != step.Layers.end()) left = (++layer)->second;
                pen.Put({x, y, z}, [&](IVec3 cell) { return pen.VoxelAt(layer->first, cell); });
            }
        }
}

void DrawPart(const Pen& pen, const ModelStep& step, const VoxelGrid& part)
{
    for (int z = 0; z < part.SizeZ; z++)
        for (int y = 0; y < part.SizeY; y++)
            for (int x = 0; x < part.SizeX; x++)
            {
                const std::uint32_t voxel = part(x, y, z);
                // Empty cells of the part do not cut anything out of the model.
                if (IsEmpty(voxel)) continue;
                const int backX = part.SizeX - 1 - x, backZ = part.SizeZ - 1 - z;
                // A quarter turn swaps the sizes, and counting from the far side keeps the lowest
                // corner at 0. In a part 3 wide, cell (0, y, 0) goes to (0, y, 2) at 90 degrees.
                const IVec3 turned = step.Turn == 90    ? IVec3(z, y, backX)
                                     : step.Turn == 180 ? IVec3(backX, y, backZ)
                                     : step.Turn == 270 ? IVec3(backZ, y, x)
                                                        : IVec3(x, y, z);
                pen.Put(step.At + turned, [&](IVec3) { return voxel; });
            }
}

} // namespace

void DrawStep(const VoxelGrid& grid, const ModelRecipe& recipe, const ModelStep& step, const VoxelGrid& part)
{
    const Pen pen(grid, recipe, step);
    if (step.Hills)
        DrawHills(pen, step, grid);
    else if (!step.Model.empty())
        DrawPart(pen, step, part);
    else
        DrawBody(pen, step);
}

} // namespace Cindrel
