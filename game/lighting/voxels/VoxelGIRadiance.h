#pragma once

#include "game/lighting/voxels/VoxelGISunMap.h"

#include <array>
#include <vector>

namespace KV
{

class VoxelGIConfig;

/// The sun and the sky of a level, captured once.
struct VoxelGILighting
{
    static constexpr int SkyTableSize = 16;

    /// Of the scene that is shown.
    static VoxelGILighting Capture();

    Vec3 ToSun = Axis::Up, SunColor{0};
    std::array<Vec3, SkyTableSize * SkyTableSize> SkyRadiance{}; // by octahedral directions
};

/// What reaches the air of a brick: the mean light, and twice the mean direction from which it comes, by brightness.
struct VoxelGILight
{
    Vec3 Color{0}, Direction{0};

    /// On a surface that looks there.
    Vec3 Evaluate(Vec3 normal) const;

    bool operator==(const VoxelGILight&) const = default;
};

/// Cells that have changed, which fill whole bricks, with their shade: it lies around a line from the sun. It is asked
/// of rays that begin anywhere in a brick, before they are placed there, so it may take one for touched that isn't.
/// Places are in cells.
class VoxelGIChange
{
public:
    VoxelGIChange(const VoxelGIRegion& cells, const VoxelGIGrid& grid, const VoxelGISunMap& sun);

    bool IsBeside(IVec3 brick) const { return bricks.Overlaps({brick, brick + IVec3(1)}); }

    bool IsNear(Vec3 place, float distance) const;
    bool IsMet(Vec3 from, Vec3 way) const;
    bool Shades(Vec3 place, float distance = 0) const;

private:
    VoxelGIRegion bricks; // with those beside them
    Vec3 low, high, right, up;
    Vec2 shadeMin, shadeMax; // along `right` and `up`
};

/// What the bricks of a level throw on each other. The rays of each brick near a surface are traced once and kept, with
/// where each has ended; so a bounce is a look-up, and after a hit only those are traced again that the change touches.
/// Each bounce keeps what it has found, too, and repeats only bricks whose rays, or the bricks at their ends, have
/// changed. In a brick that a wall cuts in two, the darker part counts: or a closed room would glow in its corners.
///
/// Workers call what takes a `layer` of bricks along z, or the `index` of a lit brick: one kind of call at a time.
class VoxelGIRadiance
{
public:
    VoxelGIRadiance(const VoxelGIGrid& grid, const VoxelGIGridData& cells, const VoxelGISunMap& sun,
                    const VoxelGILighting& lighting, const VoxelGIConfig& config);

    /// Which bricks have a surface near them.
    void FindSurfaces(const VoxelGIRegion& bricks, int layer);

    /// Gives them memory. On the main thread, and before each new solution.
    void Collect(const VoxelGIRegion& bricks);

    int LitCount() const { return static_cast<int>(lit.size()); }

    /// The rays that the change may touch.
    void Trace(const VoxelGIChange& change, int index);

    /// Bounce 0 has the light of sky and sun alone, the others also that of the one before: so a closed room stays
    /// dark. They fill two buffers in turn.
    void Bounce(int number, int index);

    /// Smooths the buffer `from` into the other one. Bricks without light of their own take that of their neighbours.
    void Filter(int from, int layer);

    /// As the textures have it.
    void Pack(int from, int layer);

    /// Four and two 16-bit floats for each brick.
    std::vector<std::uint16_t> Packed0, Packed1;

    std::int64_t MemoryBytes() const;

private:
    struct Ray
    {
        std::int32_t Target; // the brick of the air before the hit, or the place in the sky's table
        float Length;        // in cells
        std::int16_t Direction[3];
        std::uint8_t Albedo;
        std::uint8_t Face : 3; // or SkyFace
        std::uint8_t IsSunny : 1;
        std::uint8_t Part : 3; // of the brick's air

        bool operator==(const Ray&) const = default;
    };

    /// What a bounce has found for a brick. Unknown where there is too little air.
    struct Found
    {
        VoxelGILight Light;
        bool IsKnown = false;

        bool operator==(const Found&) const = default;
    };

    static constexpr int SkyFace = 6, MostParts = 8;
    static constexpr std::size_t BricksOfPage = 1024;

    struct Buffer
    {
        std::vector<VoxelGILight> Lights;
        std::vector<std::uint8_t> IsKnown, HasChanged; // since the solution before
    };

    class Generator;

    bool IsNearSurface(IVec3 brick) const;
    bool MustRepeat(int bounce, std::size_t brick) const;
    Found Gather(int bounce, std::size_t brick) const;
    Ray* RaysOf(std::size_t brick) const;
    Ray TraceRay(Vec3 origin, Vec3 direction) const;
    bool SeesSun(const Ray& ray, Vec3 origin, Vec3 direction) const;
    Vec3 LightOf(const Ray& ray, const Buffer* previous) const;

    /// The mean of those that lie on the same side of a wall.
    static VoxelGILight Mix(const Buffer& source, int own, std::span<const int> near);

    VoxelGIGrid grid;
    VoxelGIGridData cells;
    VoxelGISunMap sun;
    std::vector<Vec3> directions, albedo;
    std::vector<Vec3> sky; // for rays that leave, by octahedral directions
    VoxelGILight openAir;  // far from all surfaces: for what flies, or shapes no light itself
    Vec3 sunLight[6];      // on surfaces, by face
    float maxDistance;     // in cells

    std::vector<std::uint8_t> surfaces;       // of each brick: whether one is near
    std::vector<std::uint8_t> isRetraced;     // of each brick: whether its rays have changed since the solution before
    std::vector<std::int32_t> slots;          // of each brick: which rays are its own; -1: none
    std::vector<std::int32_t> freeSlots, lit; // those of no brick; the bricks with rays
    std::vector<std::unique_ptr<Ray[]>> rays; // in pages, so that holes in a battle find room without a copy
    std::int32_t usedSlots = 0;
    std::vector<std::vector<Found>> found; // by each bounce, for the bricks of the slots
    Buffer buffers[2];
};

} // namespace KV
