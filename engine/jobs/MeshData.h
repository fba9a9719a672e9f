#pragma once

#include "engine/jobs/NativeArray.h"
#include "engine/jobs/VertexLayout.h"

#include <array>
#include <memory>
#include <mutex>

namespace Engine
{

enum class IndexFormat
{
    UInt16,
    UInt32
};

/// Triangles, written once, by a job as a rule, and then sealed:
///
///     data->Allocate(VoxelMeshVertex::Layout, 4 * quads, 6 * quads, IndexFormat::UInt16);
///     std::span<VoxelMeshVertex> vertices = data->Vertices<VoxelMeshVertex>();
///     std::span<std::uint16_t> indices = data->Indices<std::uint16_t>();
///     data->SetBounds(box);
///
/// Sealed data never changes again, so whoever holds it, such as a collider, can't be hurt by later edits. Front faces
/// are clockwise.
class MeshData
{
public:
    MeshData() = default;
    MeshData(const MeshData&) = delete;
    MeshData& operator=(const MeshData&) = delete;

    /// Makes room for this many vertices and indices, whose values are undefined until they are written. Throws
    /// ArgumentOutOfRangeError for counts that don't fit.
    void Allocate(const VertexLayout& layout, int vertices, int indices, IndexFormat format);

    /// The vertices, as the struct of the allocated layout. Throws InvalidOperationError for another one, and for
    /// writing to sealed data.
    template <class Vertex>
    std::span<Vertex> Vertices()
    {
        CheckWritable(Vertex::Layout);
        return vertices.As<Vertex>();
    }

    template <class Vertex>
    std::span<const Vertex> Vertices() const
    {
        CheckLayout(Vertex::Layout);
        return vertices.As<const Vertex>();
    }

    /// The indices, as std::uint16_t or std::uint32_t, whichever was allocated.
    template <class Index>
    std::span<Index> Indices()
    {
        CheckWritable(layout);
        CheckFormat(sizeof(Index));
        return indices.As<Index>();
    }

    template <class Index>
    std::span<const Index> Indices() const
    {
        CheckFormat(sizeof(Index));
        return indices.As<const Index>();
    }

    /// The box around all vertices. Nobody computes it: writers know it.
    void SetBounds(const Box& box);

    const Box& Bounds() const { return bounds; }

    int VertexCount() const { return vertices.Length() / layout.Size; }

    int IndexCount() const { return indices.Length() / IndexSize(); }

    /// One position, in any layout.
    Vec3 PositionOf(int vertex) const
    {
        return *reinterpret_cast<const Vec3*>(vertices.Data() + static_cast<std::ptrdiff_t>(vertex) * layout.Size);
    }

    /// One index, in any format.
    int Index(int place) const
    {
        return format == IndexFormat::UInt16 ? indices.As<const std::uint16_t>()[place]
                                             : static_cast<int>(indices.As<const std::uint32_t>()[place]);
    }

    const VertexLayout& Layout() const { return layout; }

    IndexFormat Format() const { return format; }

    /// Raw memory, for readers of any layout: positions lie at the start of each vertex.
    std::span<const std::byte> VertexBytes() const { return vertices.As<const std::byte>(); }

    std::span<const std::byte> IndexBytes() const { return indices.As<const std::byte>(); }

    /// From now on the data is read only. Development builds check bounds and indices here.
    void Seal();

    /// What others computed from the sealed data and want to find again as long as it lives: the baked surface and the
    /// baked hull of physics. Callable on workers, under the mutex.
    std::array<std::shared_ptr<const void>, 2>& Derived() const { return derived; }

    std::mutex& DerivedMutex() const { return derivedMutex; }

private:
    int IndexSize() const { return format == IndexFormat::UInt16 ? 2 : 4; }

    void CheckWritable(const VertexLayout& wanted) const;
    void CheckLayout(const VertexLayout& wanted) const;
    void CheckFormat(std::size_t size) const;

    NativeArray<std::byte> vertices, indices;
    VertexLayout layout;
    IndexFormat format = IndexFormat::UInt16;
    Box bounds;
    bool isSealed = false;
    mutable std::array<std::shared_ptr<const void>, 2> derived;
    mutable std::mutex derivedMutex;
};

} // namespace Engine
