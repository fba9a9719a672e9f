/*
 * Uploads vertices and indices into buffers of the driver and draws them as indexed triangles. The
 * setters run Begin, which makes the GL objects where needed and binds them, then Fill, which
 * writes into what is bound, and they keep the counts that Draw reads. A vertex array remembers
 * its attribute layout, so particles, canvas and ribbons describe theirs just after Begin has made
 * a new one, while meshes take a new one each time. All of it needs a current context.
 */
#include "engine/render/gl/GlGeometry.h"

#include "engine/jobs/MeshData.h"
#include "engine/render/CanvasVertex.h"
#include "engine/render/gl/GlDevice.h"
#include "engine/render/shader/EngineGlsl.h"

#include <GLES3/gl3.h>

namespace Engine
{

namespace
{

// Three quads with four corners each, split along their first diagonal: 18 indices for six
// triangles. The particle buffer holds no corners, so a shader can tell them apart by the vertex
// number alone.
constexpr std::uint16_t cubeCorners[] = {0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7, 8, 9, 10, 8, 10, 11};
constexpr std::uint16_t billboardCorners[] = {0, 2, 3, 0, 3, 1};

// OpenGL takes the byte offset into the bound buffer in the form of a pointer.
const void* At(std::size_t offset)
{
    return reinterpret_cast<const void*>(offset);
}

// Records one attribute in the bound vertex array, along with the buffer that is bound to
// GL_ARRAY_BUFFER at this moment, so both must be bound before. Integer types are normalized: an
// unsigned byte of 255 arrives as 1.0.
void Attribute(VertexAttribute place, int count, unsigned type, std::size_t stride, std::size_t offset, int divisor = 0)
{
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, count, type, type == GL_FLOAT ? GL_FALSE : GL_TRUE, static_cast<int>(stride),
                          At(offset));
    // A new vertex array has divisor 0, which steps once per vertex. With 1 the attribute steps
    // once per instance.
    if (divisor) glVertexAttribDivisor(place, static_cast<unsigned>(divisor));
}

void DescribeMesh(const VertexLayout& layout)
{
    const auto size = static_cast<std::size_t>(layout.Size);
    const auto describe = [&](VertexAttribute place, int count, unsigned type, int offset) {
        // An attribute that the layout lacks stays disabled, and the shader then reads one
        // constant value for it.
        if (offset != VertexLayout::None) Attribute(place, count, type, size, static_cast<std::size_t>(offset));
    };
    describe(PositionAttribute, 3, GL_FLOAT, 0);
    describe(NormalAttribute, 4, GL_BYTE, layout.Normal);
    describe(ColorAttribute, 4, GL_UNSIGNED_BYTE, layout.Color);
    describe(CoordinatesAttribute, 2, GL_FLOAT, layout.Coordinates);
}

/// One set for each particle.
void DescribeParticles()
{
    constexpr std::size_t size = sizeof(ParticleVertex);
    Attribute(PositionAttribute, 3, GL_FLOAT, size, offsetof(ParticleVertex, Position), 1);
    Attribute(ColorAttribute, 4, GL_UNSIGNED_BYTE, size, offsetof(ParticleVertex, Color), 1);
    Attribute(ShapeAttribute, 3, GL_FLOAT, size, offsetof(ParticleVertex, Size), 1);
    Attribute(StyleAttribute, 4, GL_FLOAT, size, offsetof(ParticleVertex, Rotation), 1);
}

void DescribeRibbons()
{
    constexpr std::size_t size = sizeof(RibbonVertex);
    Attribute(PositionAttribute, 3, GL_FLOAT, size, offsetof(RibbonVertex, Position));
    Attribute(CoordinatesAttribute, 2, GL_FLOAT, size, offsetof(RibbonVertex, Coordinates));
    Attribute(ColorAttribute, 4, GL_UNSIGNED_BYTE, size, offsetof(RibbonVertex, Color));
    // Four floats from Along on take in Side as well, so these two fields must stay next to each
    // other, in this order.
    Attribute(ShapeAttribute, 4, GL_FLOAT, size, offsetof(RibbonVertex, Along));
}

void DescribeCanvas()
{
    constexpr std::size_t size = sizeof(CanvasVertex);
    Attribute(PositionAttribute, 3, GL_FLOAT, size, offsetof(CanvasVertex, Position));
    Attribute(ColorAttribute, 4, GL_UNSIGNED_BYTE, size, offsetof(CanvasVertex, Color));
    Attribute(CoordinatesAttribute, 2, GL_FLOAT, size, offsetof(CanvasVertex, Coordinates));
    Attribute(ShapeAttribute, 4, GL_FLOAT, size, offsetof(CanvasVertex, Shape));
    Attribute(StyleAttribute, 4, GL_FLOAT, size, offsetof(CanvasVertex, Style));
}

} // namespace

// Expects the vertex array and the vertex buffer to be bound. The layout matters to meshes alone;
// the other kinds have fixed structs.
void DescribeVertices(VertexKind kind, const VertexLayout& layout)
{
    switch (kind)
    {
    case VertexKind::Cubes:
    // Both read the same records, which is why SetParticles can describe either as Cubes.
    case VertexKind::Billboards:
        return DescribeParticles();
    case VertexKind::Ribbons:
        return DescribeRibbons();
    case VertexKind::Canvas:
        return DescribeCanvas();
    default:
        return DescribeMesh(layout);
    }
}

// The array also tests false once its display has ended, so the three objects are made anew in the
// next one and the caller describes the vertices again.
bool GlGeometry::Begin()
{
    const bool isNew = !array;
    if (isNew)
    {
        array = GlObject(GlObject::Kind::VertexArray);
        vertices = GlObject(GlObject::Kind::Buffer);
        indices = GlObject(GlObject::Kind::Buffer);
    }
    // The vertex array comes first: the binding of the index buffer is part of its state and would
    // otherwise land in the array that was bound before.
    GlDevice::Find()->UseVertexArray(array.Name());
    glBindBuffer(GL_ARRAY_BUFFER, vertices.Name());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices.Name());
    return isNew;
}

// Writes to the buffers that Begin has bound. The old contents are replaced as a whole, so sizes
// may change from call to call, and the buffer names that the vertex array remembers stay valid.
void GlGeometry::Fill(std::span<const std::byte> vertexBytes, std::span<const std::byte> indexBytes)
{
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertexBytes.size()), vertexBytes.data(), GL_STATIC_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indexBytes.size()), indexBytes.data(),
                 GL_STATIC_DRAW);
}

void GlGeometry::Set(const MeshData& data)
{
    // An empty handle makes Begin create a fresh array, in which no attribute of the former layout
    // is still enabled.
    array = {}; // the layout may differ
    Begin();
    Fill(data.VertexBytes(), data.IndexBytes());
    DescribeVertices(VertexKind::Mesh, data.Layout());
    indexCount = data.IndexCount();
    hasLongIndices = data.Format() == IndexFormat::UInt32;
}

void GlGeometry::SetCubes(std::span<const ParticleVertex> particles)
{
    SetParticles(particles, cubeCorners);
}

void GlGeometry::SetBillboards(std::span<const ParticleVertex> particles)
{
    SetParticles(particles, billboardCorners);
}

void GlGeometry::SetParticles(std::span<const ParticleVertex> particles, std::span<const std::uint16_t> corners)
{
    if (Begin()) DescribeVertices(VertexKind::Cubes);
    Fill(std::as_bytes(particles), std::as_bytes(corners));
    // The indices are those of one particle, repeated for each instance: 100 cubes are 18 indices
    // times 100 instances, or 600 triangles.
    indexCount = static_cast<int>(corners.size());
    instances = static_cast<int>(particles.size());
    isInstanced = true;
}

void GlGeometry::Set(std::span<const CanvasVertex> canvas, std::span<const std::uint32_t> triangles)
{
    if (Begin()) DescribeVertices(VertexKind::Canvas);
    Fill(std::as_bytes(canvas), std::as_bytes(triangles));
    indexCount = static_cast<int>(triangles.size());
    hasLongIndices = true;
}

void GlGeometry::Set(std::span<const RibbonVertex> ribbons, std::span<const std::uint32_t> triangles)
{
    if (Begin()) DescribeVertices(VertexKind::Ribbons);
    Fill(std::as_bytes(ribbons), std::as_bytes(triangles));
    indexCount = static_cast<int>(triangles.size());
    hasLongIndices = true;
}

void GlGeometry::Draw() const
{
    // An empty geometry makes no driver call. Instances start at 1, so without particles the index
    // count alone decides.
    if (indexCount == 0 || instances == 0) return;
    GlDevice::Find()->UseVertexArray(array.Name());
    const unsigned type = hasLongIndices ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT;
    // The null pointer is offset 0 in the index buffer that belongs to the vertex array.
    if (isInstanced)
        glDrawElementsInstanced(GL_TRIANGLES, indexCount, type, nullptr, instances);
    else
        glDrawElements(GL_TRIANGLES, indexCount, type, nullptr);
}

} // namespace Engine
