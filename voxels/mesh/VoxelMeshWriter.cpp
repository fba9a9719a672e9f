/*
 * Writes quads as vertices and indices into mesh data. Begin sizes the buffers and picks the
 * layout and index format, which WriteSome reads back from the mesh, so Begin must come first and
 * with the same quads. Quad q owns vertices from 4 * q and indices from 6 * q, so calls for
 * separate quads touch separate elements. Write does both steps for all quads and seals the mesh.
 */
#include "voxels/mesh/VoxelMeshWriter.h"

#include "engine/core/Errors.h"

#include <algorithm>
#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

/// Puts the corners clockwise as seen from where the face looks.
template <class Vertex>
void PutCorners(Vertex* vertex, const VoxelQuad& quad)
{
    const int axis = quad.Axis();
    const Vec3 origin(quad.Origin());
    Vec3 wide = origin, high = origin;
    // Width runs along y on x faces and along x on the others; height runs along y on z faces and
    // along z on the others.
    wide[axis == 0 ? 1 : 0] += static_cast<float>(quad.width);
    high[axis == 2 ? 1 : 2] += static_cast<float>(quad.height);
    // The cross product of width and height directions points along +x and +z, but along -y for y
    // faces, so their order is reversed.
    const bool isHighFirst = quad.IsPositive() == (axis == 1);
    vertex[0].Position = origin;
    vertex[1].Position = isHighFirst ? high : wide;
    // Each differs from the origin on one axis only, so the larger components give the opposite
    // corner.
    vertex[2].Position = Max(wide, high);
    vertex[3].Position = isHighFirst ? wide : high;
}

void Put(PositionVertex* vertex, const VoxelQuad& quad)
{
    PutCorners(vertex, quad);
}

void Put(VoxelMeshVertex* vertex, const VoxelQuad& quad)
{
    VoxelMeshVertex look;
    look.Normal[quad.Axis()] = quad.IsPositive() ? 127 : -127;
    // The upper three bytes become the colour and the lowest is left out: 0x11223344 gives 17, 34,
    // 51 and alpha 255.
    look.Color = {std::uint8_t(quad.Voxel >> 24), std::uint8_t(quad.Voxel >> 16), std::uint8_t(quad.Voxel >> 8), 255};
    // Filled before the corners are put, since it overwrites whole vertices, positions included.
    std::fill_n(vertex, 4, look);
    PutCorners(vertex, quad);
}

template <class Vertex>
void PutVertices(MeshData& mesh, std::span<const VoxelQuad> quads, std::size_t first, std::size_t count)
{
    Vertex* vertex = mesh.Vertices<Vertex>().data() + 4 * first;
    for (const VoxelQuad& quad : quads.subspan(first, count))
    {
        Put(vertex, quad);
        vertex += 4;
    }
}

template <class Index>
void PutIndices(MeshData& mesh, std::size_t first, std::size_t count)
{
    Index* index = mesh.Indices<Index>().data() + 6 * first;
    for (std::size_t quad = first; quad < first + count; quad++)
        for (const int corner : {0, 1, 2, 0, 2, 3})
            *index++ = static_cast<Index>(4 * quad + corner);
}

/// The first and the last quad on each axis lie on its outermost planes.
Box BoundsOf(std::span<const VoxelQuad> quads)
{
    if (quads.empty()) return {};
    Vec3 low, high;
    auto first = quads.begin();
    // Needs the quads sorted by axis and then by plane, with at least one on each axis. A lone
    // cell at x = 3 has x faces on planes 3 and 4, which gives low 3 and high 4.
    for (int axis = 0; axis < 3; axis++)
    {
        const auto end = std::partition_point(first, quads.end(), [=](const VoxelQuad& q) { return q.Axis() <= axis; });
        low[axis] = static_cast<float>(first->Origin()[axis]);
        high[axis] = static_cast<float>(std::prev(end)->Origin()[axis]);
        first = end;
    }
    return Box{low, high};
}

} // namespace

void VoxelQuad::CheckAxisSizes(int sizeX, int sizeY, int sizeZ)
{
    if (sizeX > MaximumAxisSize || sizeY > MaximumAxisSize || sizeZ > MaximumAxisSize)
        throw ArgumentError("Voxel meshing supports at most 65535 voxels per axis.");
}

void VoxelMeshWriter::Begin(MeshData& mesh, std::span<const VoxelQuad> quads, bool colliderLayout)
{
    // Six indices for each quad must fit an int, so this is checked before the cast and the
    // products below.
    if (quads.size() > std::numeric_limits<int>::max() / 6)
        throw OverflowError("A voxel mesh has more faces than a mesh can hold.");
    const int count = static_cast<int>(quads.size());
    // 16,384 quads have 65,536 vertices, whose highest index 65,535 just fits 16 bits; one quad
    // more needs 32.
    mesh.Allocate(colliderLayout ? PositionVertex::Layout : VoxelMeshVertex::Layout, 4 * count, 6 * count,
                  4 * count <= 65536 ? IndexFormat::UInt16 : IndexFormat::UInt32);
    mesh.SetBounds(BoundsOf(quads));
}

void VoxelMeshWriter::WriteSome(MeshData& mesh, std::span<const VoxelQuad> quads, std::size_t first, std::size_t count)
{
    if (mesh.Layout() == PositionVertex::Layout)
        PutVertices<PositionVertex>(mesh, quads, first, count);
    else
        PutVertices<VoxelMeshVertex>(mesh, quads, first, count);
    if (mesh.Format() == IndexFormat::UInt16)
        PutIndices<std::uint16_t>(mesh, first, count);
    else
        PutIndices<std::uint32_t>(mesh, first, count);
}

void VoxelMeshWriter::Write(MeshData& mesh, std::span<const VoxelQuad> quads, bool colliderLayout)
{
    Begin(mesh, quads, colliderLayout);
    WriteSome(mesh, quads, 0, quads.size());
    mesh.Seal();
}

} // namespace Cindrel
