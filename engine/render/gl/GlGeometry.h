#pragma once

#include "engine/core/Math.h"
#include "engine/jobs/VertexLayout.h"
#include "engine/render/gl/GlObject.h"

#include <cstddef>
#include <cstdint>
#include <span>

namespace Engine
{

class MeshData;
enum class VertexKind;
struct CanvasVertex;

/// One particle as shaders take it.
struct ParticleVertex
{
    Vec3 Position;
    Vec3 Size;
    Vec4 Rotation; // of a cube a quaternion; of a billboard the radians in x, or the direction that it is stretched
                   // along
    Color32 Color;
};

/// A corner of a band that turns its broad side to the viewer.
struct RibbonVertex
{
    Vec3 Position; // in the middle of the band
    Vec2 Coordinates;
    Color32 Color;
    Vec3 Along; // the direction of the band
    float Side; // how far this edge is from the middle, negative on the other side
};

/// Tells the bound vertex array where the shaders of one kind find their values in the bound buffer. `layout` is that
/// of meshes.
void DescribeVertices(VertexKind kind, const VertexLayout& layout = VoxelMeshVertex::Layout);

/// Triangles in the driver's memory.
class GlGeometry
{
public:
    void Set(const MeshData& data);

    /// Cubes with their three visible faces, or flat billboards.
    void SetCubes(std::span<const ParticleVertex> particles);
    void SetBillboards(std::span<const ParticleVertex> particles);
    void Set(std::span<const CanvasVertex> vertices, std::span<const std::uint32_t> triangles);
    void Set(std::span<const RibbonVertex> vertices, std::span<const std::uint32_t> triangles);

    void Draw() const;

    int TriangleCount() const { return indexCount / 3 * instances; }

    /// Filled, in the present display.
    explicit operator bool() const { return static_cast<bool>(array); }

private:
    bool Begin(); // true when it has no buffers yet
    void Fill(std::span<const std::byte> vertexBytes, std::span<const std::byte> indexBytes);
    void SetParticles(std::span<const ParticleVertex> particles, std::span<const std::uint16_t> corners);

    GlObject array, vertices, indices;
    int indexCount = 0, instances = 1;
    bool hasLongIndices = false, isInstanced = false;
};

} // namespace Engine
