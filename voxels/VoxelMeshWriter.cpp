/*
 * Turns a list or a stream of quads into vertices, indices and bounds. The four public calls
 * differ only in vertex type and source; each ends in WriteMesh, which allocates for the exact
 * number of quads, lets the source walk them once and seals the mesh last. The source must
 * therefore visit just as many quads as it announced, since the vertex pointer moves on unchecked.
 */
#include "voxels/VoxelMeshWriter.h"

#include "engine/core/Errors.h"

#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

struct Corners
{
    Vec3 At[4];
};

/// Clockwise when seen from where the face looks.
Corners CornersOf(const VoxelQuad& quad)
{
    const int axis = quad.Axis();
    const Vec3 origin(quad.Origin());
    Vec3 width, height;
    width[axis == 0 ? 1 : 0] = static_cast<float>(quad.width);
    height[axis == 2 ? 1 : 2] = static_cast<float>(quad.height);
    // Width cross height points along the positive axis for x and z, but along the negative one
    // for y (x cross z is -y). So y faces need the opposite order to keep their winding.
    const bool heightFirst = quad.IsPositive() == (axis == 1);
    const Vec3 far = origin + width + height;
    return heightFirst ? Corners{{origin, origin + height, far, origin + width}}
                       : Corners{{origin, origin + width, far, origin + height}};
}

void Put(VoxelMeshVertex* vertex, const VoxelQuad& quad, const Corners& corners)
{
    VoxelMeshVertex look;
    look.Normal[quad.Axis()] = quad.IsPositive() ? 127 : -127;
    // The colour sits in the upper three bytes, and the lowest is left out: 0x11223344 becomes
    // 0x11, 0x22, 0x33 with full alpha.
    look.Color = {std::uint8_t(quad.Voxel >> 24), std::uint8_t(quad.Voxel >> 16), std::uint8_t(quad.Voxel >> 8), 255};
    for (int i = 0; i < 4; i++)
    {
        vertex[i] = look;
        vertex[i].Position = corners.At[i];
    }
}

void Put(PositionVertex* vertex, const VoxelQuad&, const Corners& corners)
{
    for (int i = 0; i < 4; i++)
        vertex[i].Position = corners.At[i];
}

template <class Index>
void PutIndices(std::span<Index> indices)
{
    Index first = 0;
    for (std::size_t i = 0; i + 5 < indices.size(); i += 6, first += 4)
    {
        // Both triangles share the diagonal from corner 0 to corner 2, so the second quad gets 4,
        // 5, 6 and 4, 6, 7.
        const Index quad[6] = {first, Index(first + 1), Index(first + 2), first, Index(first + 2), Index(first + 3)};
        std::copy(quad, quad + 6, indices.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

/// forQuads(visit) walks all quads in order.
template <class Vertex, class ForQuads>
void WriteMesh(MeshData& mesh, int quadCount, ForQuads forQuads)
{
    // Checked before any multiplication: six indices a quad is the largest product formed below,
    // so it must fit an int.
    if (quadCount > std::numeric_limits<int>::max() / 6)
        throw OverflowError("A voxel mesh has more faces than a mesh can hold.");
    // 16384 quads have 65536 vertices, and the last index, 65535, still fits 16 bits.
    const bool isSmall = 4 * quadCount <= 65536;
    mesh.Allocate(Vertex::Layout, 4 * quadCount, 6 * quadCount, isSmall ? IndexFormat::UInt16 : IndexFormat::UInt32);

    Box bounds = Box::Nothing();
    Vertex* vertex = mesh.Vertices<Vertex>().data();
    forQuads([&](const VoxelQuad& quad) {
        const Corners corners = CornersOf(quad);
        Put(vertex, quad, corners);
        // Corner 0 is the origin and corner 2 the far end in either winding, so these two span the
        // whole quad.
        bounds.Min = Min(bounds.Min, corners.At[0]);
        bounds.Max = Max(bounds.Max, corners.At[2]);
        vertex += 4;
    });
    if (isSmall)
        PutIndices(mesh.Indices<std::uint16_t>());
    else
        PutIndices(mesh.Indices<std::uint32_t>());
    // Without quads the bounds are still Nothing, so an empty mesh gets a default box instead.
    mesh.SetBounds(quadCount > 0 ? bounds : Box());
    mesh.Seal();
}

template <class Vertex>
void WriteSpan(MeshData& mesh, std::span<const VoxelQuad> quads)
{
    WriteMesh<Vertex>(mesh, static_cast<int>(quads.size()), [&](auto visit) {
        for (const VoxelQuad& quad : quads)
            visit(quad);
    });
}

template <class Vertex>
void WriteStream(MeshData& mesh, const NativeStream<VoxelQuad>& quads)
{
    WriteMesh<Vertex>(mesh, quads.Length(), [&](auto visit) {
        for (int i = 0; i < quads.Indices(); i++)
            for (const VoxelQuad& quad : quads[i])
                visit(quad);
    });
}

} // namespace

void VoxelQuad::CheckAxisSizes(int sizeX, int sizeY, int sizeZ)
{
    if (sizeX > MaximumAxisSize || sizeY > MaximumAxisSize || sizeZ > MaximumAxisSize)
        throw ArgumentError("Voxel meshing supports at most 65535 voxels per axis.");
}

void VoxelMeshWriter::Write(MeshData& mesh, std::span<const VoxelQuad> quads)
{
    WriteSpan<VoxelMeshVertex>(mesh, quads);
}

void VoxelMeshWriter::WriteCollider(MeshData& mesh, std::span<const VoxelQuad> quads)
{
    WriteSpan<PositionVertex>(mesh, quads);
}

void VoxelMeshWriter::Write(MeshData& mesh, const NativeStream<VoxelQuad>& quads)
{
    WriteStream<VoxelMeshVertex>(mesh, quads);
}

void VoxelMeshWriter::WriteCollider(MeshData& mesh, const NativeStream<VoxelQuad>& quads)
{
    WriteStream<PositionVertex>(mesh, quads);
}

} // namespace Cindrel
