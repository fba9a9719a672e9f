/*
 * Finds the light that reaches each brick near a surface, by way of rays that are kept between
 * updates. FindSurfaces and Collect decide which bricks have rays, Trace renews those a change may
 * touch, and Bounce gathers their light once per bounce, each from the one before. Filter then
 * smooths the result and Pack writes it as half floats. Two buffers take turns as source and
 * target, so each pass must be finished for all bricks before the next. Results per bounce are
 * kept too, so that unchanged bricks need no new gathering.
 */
#include "game/lighting/voxels/VoxelGIRadiance.h"

#include "engine/render/Environment.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Transform.h"
#include "game/lighting/voxels/VoxelGIConfig.h"

#include <bit>
#include <cmath>
#include <limits>

namespace KV
{

namespace
{

constexpr int Edge = VoxelGIGrid::BrickCells;

// The order must match the Face that TraceRay computes: twice the axis, plus 1 for the side that
// looks along the negative axis.
constexpr Vec3 Normals[]{{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}; // by face
constexpr float DirectionScale = 32767;

/// All cells of a brick's air that can be reached from one of them without leaving the brick.
std::uint64_t Fill(std::uint64_t air, std::uint64_t from)
{
    // A brick's bits run along x, then y, then z, so a step in x shifts by 1, in y by 4 and in z
    // by 16. The masks drop what wraps into the next row or square: bit 3, the end of the first
    // row, would otherwise move to bit 4, the start of the second. Along z the bits simply fall
    // off the ends.
    constexpr std::uint64_t notFirstX = 0xEEEEEEEEEEEEEEEE, notLastX = 0x7777777777777777;
    constexpr std::uint64_t notFirstY = 0xFFF0FFF0FFF0FFF0, notLastY = 0x0FFF0FFF0FFF0FFF;
    while (true)
    {
        std::uint64_t grown = from | (from << 1 & notFirstX) | (from >> 1 & notLastX) | (from << 4 & notFirstY) |
                              (from >> 4 & notLastY) | from << 16 | from >> 16;
        grown &= air;
        // The start must lie in the air; then the set can only grow, and the loop ends when a
        // round adds nothing.
        if (grown == from) return from;
        from = grown;
    }
}

/// Of a direction in the sky's table.
int SkyPlace(Vec3 direction)
{
    constexpr int size = VoxelGILighting::SkyTableSize;
    const Vec2 place = VoxelGITracing::EncodeOctahedral(direction) * size;
    // A coordinate of exactly 1 would fall one past the last place, so both are clamped.
    return std::clamp(static_cast<int>(place.x), 0, size - 1) +
           size * std::clamp(static_cast<int>(place.y), 0, size - 1);
}

/// Rounded to the nearest, halves away from zero. Light has no infinite values.
std::uint16_t ToHalf(float value)
{
    // What is too large for a half, from 65520 on, and what is not a number keep 0x7BFF, which is
    // 65504, the largest finite half.
    const auto bits = std::bit_cast<std::uint32_t>(value), sign = bits >> 16 & 0x8000, size = bits & 0x7FFFFFFF;
    std::uint32_t half = 0x7BFF;
    // Below 2^-14 a half counts in steps of 2^-24, hence the factor. Above, the exponent is moved
    // from a bias of 127 to one of 15 and 0x1000 rounds the 13 bits that are dropped; a carry into
    // the exponent is still right. So 1.0, 0x3F800000, becomes 0x3C00.
    if (size < 0x38800000) // smaller than the least normal one
        half = static_cast<std::uint32_t>(std::abs(value) * 16777216 + 0.5f);
    else if (size < 0x477FF000)
        half = (size + 0x1000 - 0x38000000) >> 13;
    return static_cast<std::uint16_t>(sign | half);
}

} // namespace

/// Each brick has its own numbers, so nothing depends on who works on it when.
class VoxelGIRadiance::Generator
{
public:
    explicit Generator(int brick)
    {
        // With a fixed seed a brick draws the same numbers on each update, so a ray traced again
        // through unchanged cells comes out equal to the one stored.
        constexpr std::uint32_t seed = 1;
        std::uint32_t h = seed + static_cast<std::uint32_t>(brick) * 2654435761u + 62;
        h = (h ^ 61) ^ (h >> 16);
        h *= 9;
        h ^= h >> 4;
        h *= 668265261;
        state = h ^ (h >> 15);
        Next();
    }

    /// From 0, less than 1.
    float Value() { return static_cast<float>(Next() >> 9) / 8388608; }

    Vec3 Place()
    {
        const float x = Value(), y = Value(), z = Value();
        return {x, y, z};
    }

    Quaternion Rotation()
    {
        const Vec3 v = Place();
        // The squares of far and near add up to 1, so the quaternion has unit length. The square
        // roots make all rotations equally likely.
        const float a = 6.2831855f * v.x, b = 6.2831855f * v.y, far = std::sqrt(1 - v.z), near = std::sqrt(v.z);
        return {far * std::sin(a), far * std::cos(a), near * std::sin(b), near * std::cos(b)};
    }

private:
    std::uint32_t Next()
    {
        // A xorshift step, which returns the state from before it. A state of 0 would stay 0.
        const std::uint32_t now = state;
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return now;
    }

    std::uint32_t state;
};

VoxelGILighting VoxelGILighting::Capture()
{
    VoxelGILighting lighting;
    const Environment* environment = Graphics::Current().FindEnvironment();
    // Without an environment or a sun, ToSun and SunColor keep their defaults.
    if (const Light* sun = environment ? environment->Sun.Get() : nullptr)
    {
        lighting.ToSun = -sun->GetTransform().Forward();
        lighting.SunColor = sun->Radiance(environment->UsesColorTemperatures);
    }
    const AmbientProbe probe = environment ? environment->Probe() : AmbientProbe::From(Vec3(1), Vec3(1), Vec3(1));
    for (int i = 0; i < SkyTableSize * SkyTableSize; i++)
    {
        // The half puts each sample in the middle of its place in the table, which SkyPlace later
        // finds again by cutting off the fraction.
        const Vec2 place = (Vec2(IVec2(i % SkyTableSize, i / SkyTableSize)) + Vec2(0.5f)) / SkyTableSize;
        const Vec3 direction = VoxelGITracing::DecodeOctahedral(place);
        const Vec3 there = Max(probe.Evaluate(direction), Vec3(0)), behind = Max(probe.Evaluate(-direction), Vec3(0));
        // Strengthens the contrast between opposite sides of the sky by a quarter of their
        // difference. With 1 there and 0.6 behind, the one becomes 1.1 and the other 0.5; what
        // would fall below 0 is held at 0.
        lighting.SkyRadiance[static_cast<std::size_t>(i)] = Max(there + (there - behind) * 0.25f, Vec3(0));
    }
    return lighting;
}

Vec3 VoxelGILight::Evaluate(Vec3 normal) const
{
    // Direction holds twice the mean of the rays' directions weighted by brightness. If all light
    // comes from one side, a surface facing it gets 3 times the mean colour, one at right angles
    // gets it once, and one turned away gets none. The lower bound keeps black light from dividing
    // by 0.
    const float share = 1 + Dot(Direction, normal) / std::max(VoxelGITracing::Luminance(Color), 1e-4f);
    return share > 0 ? Color * share : Vec3(0);
}

VoxelGIRadiance::VoxelGIRadiance(const VoxelGIGrid& grid, const VoxelGIGridData& cells, const VoxelGISunMap& sun,
                                 const VoxelGILighting& lighting, const VoxelGIConfig& config)
    : grid(grid), cells(cells), sun(sun), directions(static_cast<std::size_t>(config.RaysPerCell)),
      albedo(VoxelGITracing::AlbedoCodes), maxDistance(config.MaxRayDistance / grid.CellSize),
      found(static_cast<std::size_t>(config.InitialBounces))
{
    VoxelGITracing::CreateSphereDirections(directions);
    VoxelGITracing::CreateAlbedoTable(albedo);
    for (const Vec3 color : lighting.SkyRadiance)
        sky.push_back(color * config.SkyIntensity);
    // The cosine and the strength of the sun are worked into one value per face here, so a sunny
    // ray only needs a lookup. Faces turned away from the sun get 0, which lets SeesSun skip them.
    for (int face = 0; face < 6; face++)
        sunLight[face] = lighting.SunColor * (config.SunBounce * std::max(0.f, Dot(Normals[face], lighting.ToSun)));
    // The light of a brick whose rays all reach the sky, summed as Gather would do it. Pack gives
    // it to open bricks that have no light of their own.
    for (const Vec3 direction : directions)
    {
        const Vec3 light = sky[static_cast<std::size_t>(SkyPlace(direction))] / static_cast<float>(directions.size());
        openAir.Color += light;
        openAir.Direction += direction * (2 * VoxelGITracing::Luminance(light));
    }
    const auto count = static_cast<std::size_t>(grid.BrickCount());
    surfaces.resize(count);
    isRetraced.resize(count);
    // A slot of -1 means that the brick has no rays. All start so, until Collect hands out slots.
    slots.resize(count, -1);
    for (Buffer& buffer : buffers)
    {
        buffer.Lights.resize(count);
        buffer.IsKnown.resize(count);
        buffer.HasChanged.resize(count);
    }
    Packed0.resize(4 * count);
    Packed1.resize(2 * count);
}

std::int64_t VoxelGIRadiance::MemoryBytes() const
{
    // Counts the elements in use, not the reserved capacity. Pages of rays are counted whole, even
    // if few of their slots are taken.
    const auto bytes = [](const auto& list) { return static_cast<std::int64_t>(list.size() * sizeof(list[0])); };
    const auto page = static_cast<std::int64_t>(BricksOfPage * directions.size() * sizeof(Ray));
    std::int64_t sum = bytes(surfaces) + bytes(isRetraced) + bytes(slots) + bytes(lit) + bytes(Packed0) +
                       bytes(Packed1) + page * static_cast<std::int64_t>(rays.size());
    for (const Buffer& buffer : buffers)
        sum += bytes(buffer.Lights) + bytes(buffer.IsKnown) + bytes(buffer.HasChanged);
    for (const std::vector<Found>& bounce : found)
        sum += bytes(bounce);
    return sum;
}

bool VoxelGIRadiance::IsNearSurface(IVec3 brick) const
{
    // A brick without any air has nowhere to start a ray. Trace relies on this: it picks from the
    // list of air cells without asking whether it is empty.
    if (cells.Bricks[VoxelGIGrid::Index(brick, grid.BrickSize)] == ~0ull) return false;
    // The brick and its neighbours on all sides, up to 27. A change of cells can thus alter the
    // answer one brick further out, so the region given to FindSurfaces has to reach that far.
    const VoxelGIRegion near = VoxelGIRegion{brick, brick + IVec3(1)}.Expand(1).Clamp(grid.BrickSize);
    for (int z = near.Min.z; z < near.Max.z; z++)
        for (int y = near.Min.y; y < near.Max.y; y++)
            for (int x = near.Min.x; x < near.Max.x; x++)
                if (cells.Bricks[VoxelGIGrid::Index({x, y, z}, grid.BrickSize)]) return true;
    return false;
}

void VoxelGIRadiance::FindSurfaces(const VoxelGIRegion& bricks, int layer)
{
    const int z = bricks.Min.z + layer;
    for (int y = bricks.Min.y; y < bricks.Max.y; y++)
        for (int x = bricks.Min.x; x < bricks.Max.x; x++)
            surfaces[static_cast<std::size_t>(VoxelGIGrid::Index({x, y, z}, grid.BrickSize))] =
                IsNearSurface({x, y, z});
}

void VoxelGIRadiance::Collect(const VoxelGIRegion& bricks)
{
    const int count = bricks.Count();
    for (int i = 0; i < count; i++)
    {
        const auto brick = static_cast<std::size_t>(VoxelGIGrid::Index(bricks.CellAt(i), grid.BrickSize));
        std::int32_t& slot = slots[brick];
        // Passes over bricks that already have what they need: a slot near a surface, none
        // elsewhere.
        if (surfaces[brick] == (slot >= 0)) continue;
        // The rays stay in the freed slot as they are. Whoever gets it next must have all of them
        // traced anew.
        if (slot >= 0)
            freeSlots.push_back(std::exchange(slot, -1));
        else if (!freeSlots.empty())
        {
            slot = freeSlots.back();
            freeSlots.pop_back();
        }
        else
            slot = usedSlots++;
    }
    // Memory grows by whole pages, so rays already stored stay where they are. New pages are not
    // cleared: their rays mean nothing until Trace has written them.
    while (rays.size() * BricksOfPage < static_cast<std::size_t>(usedSlots))
        rays.push_back(std::make_unique_for_overwrite<Ray[]>(BricksOfPage * directions.size()));
    // Built from the slots of the whole grid, not just the given region, since distant bricks may
    // have rays that meet the change. Trace and Bounce take their index from this list.
    lit.clear();
    for (std::size_t brick = 0; brick < slots.size(); brick++)
        if (slots[brick] >= 0) lit.push_back(static_cast<std::int32_t>(brick));
    for (std::vector<Found>& bounce : found)
        bounce.resize(static_cast<std::size_t>(usedSlots));
    // These flags belong to a single update. Lights may keep old values, as they are read only
    // where IsKnown is set, and Bounce sets it again for each lit brick.
    std::ranges::fill(isRetraced, 0);
    for (Buffer& buffer : buffers)
        std::ranges::fill(buffer.IsKnown, 0);
}

VoxelGIRadiance::Ray* VoxelGIRadiance::RaysOf(std::size_t brick) const
{
    // Valid only for a brick with a slot; -1 would point far outside the pages.
    const auto slot = static_cast<std::size_t>(slots[brick]);
    return &rays[slot / BricksOfPage][slot % BricksOfPage * directions.size()];
}

VoxelGIChange::VoxelGIChange(const VoxelGIRegion& cells, const VoxelGIGrid& grid, const VoxelGISunMap& sun)
    : bricks(cells.ToBricks().Expand(1)), right(sun.Right), up(sun.Up)
{
    // Rays start anywhere in a brick but are tested as if from its middle, up to 2 cells away
    // along each axis. A box wider by 2.1 cells therefore meets each moved ray that the true one
    // would have brought to the change.
    const Vec3 around(Edge / 2 + 0.1f); // the middle of a brick
    low = Vec3(cells.Min) - around;
    high = Vec3(cells.Max) + around;
    const BoxOf<IVec2> rect = sun.GetRect(grid.CellsToWorld(cells));
    // The map's corner is taken relative to the grid's and divided by the cell size, so that
    // places in cells can be compared directly. The margin of 4 cells covers the shift from a true
    // start to the middle of its brick, which is at most 3.46 cells, half the diagonal.
    const Vec2 corner = sun.Origin - Vec2(Dot(grid.Min, right), Dot(grid.Min, up));
    shadeMin = (corner + Vec2(rect.Min) * sun.Texel) / grid.CellSize - Vec2(Edge);
    shadeMax = (corner + Vec2(rect.Max) * sun.Texel) / grid.CellSize + Vec2(Edge);
}

bool VoxelGIChange::IsNear(Vec3 place, float distance) const
{
    const Vec3 from = low - Vec3(distance), to = high + Vec3(distance);
    return place.x >= from.x && place.y >= from.y && place.z >= from.z && place.x <= to.x && place.y <= to.y &&
           place.z <= to.z;
}

bool VoxelGIChange::Shades(Vec3 place, float distance) const
{
    // Only the position across the sun's direction counts, not the height along it. So this may
    // say yes for a place that the change cannot shade, which costs some work but misses nothing.
    const float x = Dot(place, right), y = Dot(place, up);
    return x >= shadeMin.x - distance && y >= shadeMin.y - distance && x <= shadeMax.x + distance &&
           y <= shadeMax.y + distance;
}

bool VoxelGIChange::IsMet(Vec3 from, Vec3 way) const
{
    // Compares the boxes first, as most of the work can be spared when they lie apart.
    const Vec3 end = from + way, first = Min(from, end), last = Max(from, end);
    if (first.x > high.x || first.y > high.y || first.z > high.z || last.x < low.x || last.y < low.y || last.z < low.z)
        return false;
    float enter = 0, exit = 1;
    for (int axis = 0; axis < 3; axis++)
    {
        // A ray that does not move along this axis is already known to lie between both sides,
        // from the comparison of boxes above; dividing by 0 would spoil the result.
        if (way[axis] == 0) continue;
        // Where the ray crosses both sides, as shares of its way. From 0 with a way of 10, a box
        // from 4 to 6 gives 0.4 and 0.6. The ray meets the box if the last entry comes no later
        // than the first exit.
        const float a = (low[axis] - from[axis]) / way[axis], b = (high[axis] - from[axis]) / way[axis];
        enter = std::max(enter, std::min(a, b));
        exit = std::min(exit, std::max(a, b));
    }
    return enter <= exit;
}

void VoxelGIRadiance::Trace(const VoxelGIChange& change, int index)
{
    const std::int32_t number = lit[static_cast<std::size_t>(index)];
    const IVec3 brick = grid.AllBricks().CellAt(number);
    const Vec3 middle = Vec3(brick * Edge) + Vec3(Edge / 2);
    // Two cheap tests for the brick as a whole spare distant ones the look at each ray.
    const bool canMeet = change.IsNear(middle, maxDistance), canEnd = change.Shades(middle, maxDistance);
    if (!canMeet && !canEnd) return;
    const std::span own(RaysOf(static_cast<std::size_t>(number)), directions.size());
    const bool isChanged = change.IsBeside(brick); // it may be new here
    // A ray is renewed if its brick lies beside the change, if its way meets the change, or if it
    // ends on a surface whose sunlight the change may block or free. The last does not concern
    // rays into the sky. Checking isChanged first matters, as the rays of a new slot hold nothing
    // useful yet.
    const auto mayDiffer = [&](const Ray& ray) {
        const Vec3 way = Vec3(ray.Direction[0], ray.Direction[1], ray.Direction[2]) * (ray.Length / DirectionScale);
        return isChanged || (canMeet && change.IsMet(middle, way)) ||
               (canEnd && ray.Face != SkyFace && change.Shades(middle + way));
    };
    if (std::ranges::none_of(own, mayDiffer)) return;

    const std::uint64_t air = ~cells.Bricks[number];
    int airCells[64], airCount = 0;
    for (std::uint64_t left = air; left; left &= left - 1)
        airCells[airCount++] = std::countr_zero(left);
    // A thin wall can split a brick's air into parts that do not touch. Each is filled from its
    // lowest cell not yet taken, and each ray remembers the part it starts in, so that Gather can
    // keep them apart. Without a change beside the brick its cells are as before, and so are the
    // parts.
    std::uint64_t parts[MostParts];
    int partCount = 0;
    for (std::uint64_t left = isChanged ? air : 0; left && partCount < MostParts; left &= ~parts[partCount - 1])
        parts[partCount++] = Fill(air, left & -left);

    constexpr float spread = 0.41421356f; // so that each part of the air gets its share of rays
    std::uint8_t& hasChanged = isRetraced[static_cast<std::size_t>(number)];
    hasChanged = hasChanged || isChanged;
    Generator numbers(number);
    const Quaternion rotation = numbers.Rotation();
    float place = numbers.Value();
    for (std::size_t i = 0; i < directions.size(); i++, place += spread)
    {
        Ray& ray = own[i];
        place -= std::floor(place);
        // Drawn before the ray may be skipped, so that each ray gets the same numbers whichever
        // others are renewed. The scaling keeps starts off the borders between cells.
        const Vec3 inCell = numbers.Place() * 0.998f + Vec3(0.001f);
        if (!mayDiffer(ray)) continue;
        // Steps of 0.414 that wrap at 1 spread the rays evenly over the list of air cells: after
        // 0.9 comes 0.314, which in 64 cells picks number 20. The min guards against rounding up
        // to the end of the list.
        const int cell = airCells[std::min(static_cast<int>(place * static_cast<float>(airCount)), airCount - 1)];
        const IVec3 inside(cell % Edge, cell / Edge % Edge, cell / (Edge * Edge));
        Ray traced = TraceRay(Vec3(brick * Edge + inside) + inCell, rotation * directions[i]);
        if (!isChanged) traced.Part = ray.Part;
        for (int k = 0; k < partCount; k++)
            if (parts[k] >> cell & 1) traced.Part = static_cast<std::uint8_t>(k);
        // Only a ray that really came out different marks the brick, so a trace that confirms the
        // old result causes no gathering.
        hasChanged = hasChanged || traced != ray;
        ray = traced;
    }
}

VoxelGIRadiance::Ray VoxelGIRadiance::TraceRay(Vec3 origin, Vec3 direction) const
{
    Ray ray{};
    for (int axis = 0; axis < 3; axis++)
        ray.Direction[axis] = static_cast<std::int16_t>(std::nearbyint(direction[axis] * DirectionScale));
    VoxelGIHit hit;
    if (!VoxelGITracing::Trace(cells, origin, direction, maxDistance, hit))
    {
        // For a ray into the sky Target is a place in the sky's table, not a brick. Whoever reads
        // it must look at Face first.
        ray.Target = SkyPlace(direction);
        ray.Length = maxDistance;
        ray.Face = SkyFace;
        return ray;
    }
    // The light on a surface is that of the air in front of it, so the target is the brick of the
    // last cell before the hit.
    ray.Target = VoxelGIGrid::Index(hit.PreviousCell / Edge, grid.BrickSize);
    ray.Length = hit.Distance;
    ray.Albedo = cells.At(hit.Cell);
    // The face looks back against the ray: one that flies along positive x hits face 1, whose
    // normal is (-1, 0, 0).
    ray.Face = static_cast<std::uint8_t>(2 * hit.Axis + (direction[hit.Axis] > 0 ? 1 : 0));
    // Comes last, because SeesSun reads the Length and Face set above.
    ray.IsSunny = SeesSun(ray, origin, direction);
    return ray;
}

/// Where the map is too coarse to tell, a short ray looks whether a thin roof lies between.
bool VoxelGIRadiance::SeesSun(const Ray& ray, Vec3 origin, Vec3 direction) const
{
    if (ray.Face >= SkyFace || sunLight[ray.Face] == Vec3(0)) return false;
    // Half a cell in front of the surface, so that the surface does not shade itself.
    const Vec3 before = origin + direction * ray.Length + Normals[ray.Face] * 0.5f;
    const float clear = sun.Before(grid.Min + before * grid.CellSize);
    VoxelGIHit roof;
    // From 0 up the place counts as sunny, and below minus one texel as shaded. Between them the
    // trace decides, over two texels turned into cells: with texels of 0.5 and cells of 0.25 that
    // is 4 cells.
    return clear >= 0 || (clear >= -sun.Texel &&
                          !VoxelGITracing::Trace(cells, before, sun.ToSun, 2 * sun.Texel / grid.CellSize, roof));
}

Vec3 VoxelGIRadiance::LightOf(const Ray& ray, const Buffer* previous) const
{
    if (ray.Face == SkyFace) return sky[static_cast<std::size_t>(ray.Target)];
    const auto target = static_cast<std::size_t>(ray.Target);
    Vec3 light(0);
    // In the first bounce there is no previous buffer, so surfaces shine only with the sun. The
    // albedo below applies to both kinds of light, but not to the sky, which is seen directly.
    if (previous && previous->IsKnown[target]) light = previous->Lights[target].Evaluate(Normals[ray.Face]);
    if (ray.IsSunny) light += sunLight[ray.Face];
    return albedo[ray.Albedo] * light;
}

void VoxelGIRadiance::Bounce(int number, int index)
{
    const auto brick = static_cast<std::size_t>(lit[static_cast<std::size_t>(index)]);
    Buffer& buffer = buffers[number % 2];
    // The result of each bounce is kept by slot from one update to the next, while the buffers are
    // shared between bounces. So the buffer is filled in below even if nothing had to be gathered
    // again.
    Found& own = found[static_cast<std::size_t>(number)][static_cast<std::size_t>(slots[brick])];
    const Found before = own;
    if (MustRepeat(number, brick)) own = Gather(number, brick);
    buffer.HasChanged[brick] = own != before;
    buffer.IsKnown[brick] = own.IsKnown;
    buffer.Lights[brick] = own.Light;
}

bool VoxelGIRadiance::MustRepeat(int bounce, std::size_t brick) const
{
    // The first bounce depends on nothing but the brick's own rays. Later ones also depend on the
    // bricks that those rays end in, so a change spreads outwards by one ray per bounce and stops
    // where results stay equal.
    if (bounce == 0 || isRetraced[brick]) return isRetraced[brick];
    const std::uint8_t* const hasChanged = buffers[(bounce - 1) % 2].HasChanged.data();
    return std::ranges::any_of(std::span(RaysOf(brick), directions.size()),
                               [hasChanged](const Ray& ray) { return ray.Face != SkyFace && hasChanged[ray.Target]; });
}

VoxelGIRadiance::Found VoxelGIRadiance::Gather(int bounce, std::size_t brick) const
{
    struct Sum
    {
        VoxelGILight Light;
        int Count = 0;
    };

    const Buffer* const previous = bounce > 0 ? &buffers[(bounce - 1) % 2] : nullptr;
    Sum parts[MostParts];
    for (const Ray& ray : std::span(RaysOf(brick), directions.size()))
    {
        const Vec3 light = LightOf(ray, previous);
        const Vec3 direction(ray.Direction[0], ray.Direction[1], ray.Direction[2]);
        // Directions are summed as stored, in 16-bit steps; the division by DirectionScale at the
        // end makes up for it.
        Sum& part = parts[ray.Part];
        part.Light.Color += light;
        part.Light.Direction += direction * VoxelGITracing::Luminance(light);
        part.Count++;
    }

    const Sum* darkest = nullptr;
    float least = 0;
    for (const Sum& part : parts)
    {
        // Leaves out parts that no ray started in, which would divide by 0, and those with a
        // single ray, which says too little.
        if (part.Count < 2) continue;
        const float brightness = VoxelGITracing::Luminance(part.Light.Color) / static_cast<float>(part.Count);
        // One light has to serve the whole brick. Taking the darkest part keeps the light on one
        // side of a thin wall from showing on the other.
        if (!darkest || brightness < least) darkest = &part, least = brightness;
    }
    constexpr int leastAir = 8; // cells
    // With 57 solid cells only 7 are air, too few to go by. Such a brick counts as unknown, and
    // Filter gives it a light from its neighbours.
    if (!darkest || std::popcount(cells.Bricks[static_cast<int>(brick)]) > 64 - leastAir) return {};
    const auto rayShare = 1 / static_cast<float>(darkest->Count);
    return {{darkest->Light.Color * rayShare, darkest->Light.Direction * (2 * rayShare / DirectionScale)}, true};
}

/// Neighbours that are more than twice as bright or as dark lie behind a wall. A brick without a light of its own is as
/// dark as the darkest of them: it lies in a wall, or in the open where all are alike.
void VoxelGIRadiance::Filter(int from, int layer)
{
    // Reads one buffer and writes the other, so that neighbours are still unfiltered when they are
    // read. The result lies under the next number, from + 1.
    const Buffer& source = buffers[from % 2];
    Buffer& target = buffers[(from + 1) % 2];
    const auto rowAt = [&](int y, int z) {
        return static_cast<std::size_t>(VoxelGIGrid::Index({0, y, z}, grid.BrickSize));
    };
    const int width = grid.BrickSize.x;
    std::vector<std::uint8_t> columns(
        static_cast<std::size_t>(width + 2)); // whether any is known, with one on each side
    for (int y = 0; y < grid.BrickSize.y; y++)
    {
        // The rows of bricks around this one in y and z: nine inside the grid, fewer at its edges.
        std::size_t rows[9], rowCount = 0;
        for (int z = std::max(0, layer - 1); z <= std::min(grid.BrickSize.z - 1, layer + 1); z++)
            for (int ny = std::max(0, y - 1); ny <= std::min(grid.BrickSize.y - 1, y + 1); ny++)
                rows[rowCount++] = rowAt(ny, z);
        std::ranges::fill(columns, 0);
        for (const std::size_t row : std::span(rows, rowCount))
            for (int x = 0; x < width; x++)
                columns[static_cast<std::size_t>(x + 1)] |= source.IsKnown[row + static_cast<std::size_t>(x)];
        for (int x = 0; x < width; x++)
        {
            const std::size_t own = rowAt(y, layer) + static_cast<std::size_t>(x);
            // The list is shifted by one, so these three stand for x - 1, x and x + 1, and the
            // ends need no checks.
            const std::uint8_t* const around = &columns[static_cast<std::size_t>(x)];
            target.IsKnown[own] = around[0] | around[1] | around[2];
            // Mix must not be called without a known neighbour, as it would divide by a weight of
            // 0.
            if (!target.IsKnown[own]) continue;
            int near[27], count = 0;
            for (const std::size_t row : std::span(rows, rowCount))
                for (int nx = std::max(0, x - 1); nx <= std::min(width - 1, x + 1); nx++)
                    if (const std::size_t other = row + static_cast<std::size_t>(nx); source.IsKnown[other])
                        near[count++] = static_cast<int>(other);
            target.Lights[own] = Mix(source, static_cast<int>(own), {near, static_cast<std::size_t>(count)});
        }
    }
}

VoxelGILight VoxelGIRadiance::Mix(const Buffer& source, int own, std::span<const int> near)
{
    const auto brightness = [&](int brick) { return VoxelGITracing::Luminance(source.Lights[brick].Color); };
    // The brightness to compare with is the brick's own or, if it has none, that of the darkest
    // neighbour. Either belongs to a brick in the list, which passes the test below, so the weight
    // ends above 0.
    float wanted = source.IsKnown[own] ? brightness(own) : std::numeric_limits<float>::max();
    if (!source.IsKnown[own])
        for (const int brick : near)
            wanted = std::min(wanted, brightness(brick));
    VoxelGILight sum;
    float weight = 0;
    for (const int brick : near)
    {
        const float other = brightness(brick);
        // With 1 wanted, neighbours of 3 and 0.4 are left out and one of 1.5 counts: (4 * 1 + 1.5)
        // / 5 gives 1.1.
        if (other > 2 * wanted || 2 * other < wanted) continue;
        const float share = brick == own ? 4 : 1;
        sum.Color += source.Lights[brick].Color * share;
        sum.Direction += source.Lights[brick].Direction * share;
        weight += share;
    }
    return {sum.Color / weight, sum.Direction / weight};
}

void VoxelGIRadiance::Pack(int from, int layer)
{
    const Buffer& source = buffers[from % 2];
    const auto count = static_cast<std::size_t>(grid.BrickSize.x * grid.BrickSize.y);
    for (std::size_t brick = count * static_cast<std::size_t>(layer), end = brick + count; brick < end; brick++)
    {
        const bool isSolid = cells.Bricks[static_cast<int>(brick)] != 0;
        // Unknown bricks that contain solid cells turn black, and those of pure air get the light
        // of the open sky.
        const VoxelGILight light = source.IsKnown[brick] ? source.Lights[brick] : isSolid ? VoxelGILight() : openAir;
        // Six halves per brick are split over two lists: the colour and the direction's x in
        // Packed0, its y and z in Packed1.
        std::uint16_t* const first = &Packed0[4 * brick];
        first[0] = ToHalf(light.Color.x);
        first[1] = ToHalf(light.Color.y);
        first[2] = ToHalf(light.Color.z);
        first[3] = ToHalf(light.Direction.x);
        Packed1[2 * brick] = ToHalf(light.Direction.y);
        Packed1[2 * brick + 1] = ToHalf(light.Direction.z);
    }
}

} // namespace KV
