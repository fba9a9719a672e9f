/*
 * Makes the memory of a mesh, guards access to it and ends its writing. Allocate records the
 * layout and index format that the typed views are later checked against. Bounds have to be set
 * before Seal, which refuses later writes and, without HOUSE_RELEASE, compares the indices and
 * positions with what was allocated and set.
 */
#include "engine/jobs/MeshData.h"

#include <cmath>
#include <limits>

namespace Engine
{

#ifndef HOUSE_RELEASE
namespace
{

template <class T>
std::uint32_t Highest(std::span<const T> indices)
{
    // Also the result for no indices, so the caller has to look at the count.
    std::uint32_t highest = 0;
    for (const T index : indices)
        highest = std::max<std::uint32_t>(highest, index);
    return highest;
}

} // namespace
#endif

std::array<std::int8_t, 4> PackNormal(Vec3 normal)
{
    const auto pack = [](float part) {
        // Clamping lets NaN through, so it becomes 0 first. The ends map to -127 and 127; -128
        // never comes out.
        return static_cast<std::int8_t>(std::lrint(std::clamp(std::isnan(part) ? 0 : part, -1.f, 1.f) * 127));
    };
    return {pack(normal.x), pack(normal.y), pack(normal.z), 0};
}

void MeshData::Allocate(const VertexLayout& newLayout, int vertexCount, int indexCount, IndexFormat newFormat)
{
    if (isSealed) throw InvalidOperationError("Sealed mesh data can't be written.");
    const int indexSize = newFormat == IndexFormat::UInt16 ? 2 : 4;
    constexpr int most = std::numeric_limits<int>::max();
    // 16-bit indices reach vertices 0 to 65535. Otherwise the size in bytes has to fit an int: 32
    // bytes per vertex allow 67108863 vertices.
    const int mostVertices = newFormat == IndexFormat::UInt16 ? 65536 : most / newLayout.Size;
    if (vertexCount < 0 || vertexCount > mostVertices)
        throw ArgumentOutOfRangeError("vertices", std::to_string(vertexCount));
    if (indexCount < 0 || indexCount > most / indexSize)
        throw ArgumentOutOfRangeError("indices", std::to_string(indexCount));
    vertices = NativeArray<std::byte>(vertexCount * newLayout.Size, Fill::None);
    indices = NativeArray<std::byte>(indexCount * indexSize, Fill::None);
    layout = newLayout;
    format = newFormat;
}

void MeshData::SetBounds(const Box& box)
{
    if (isSealed) throw InvalidOperationError("Sealed mesh data can't be written.");
    bounds = box;
}

void MeshData::Seal()
{
    // The flag is set before the checks, so data that fails them stays sealed, and a second call
    // returns without checking again.
    if (std::exchange(isSealed, true)) return;
#ifndef HOUSE_RELEASE
    const std::uint32_t last = format == IndexFormat::UInt16
                                   ? Highest<std::uint16_t>(indices.As<const std::uint16_t>())
                                   : Highest<std::uint32_t>(indices.As<const std::uint32_t>());
    // Without the count, an empty mesh would fail, as 0 >= 0.
    if (IndexCount() > 0 && last >= static_cast<std::uint32_t>(VertexCount()))
        throw InvalidDataError("A mesh refers to a vertex that it doesn't have.");
    // The margin grows with the box to forgive rounding: a diagonal of 9 gives 0.01.
    const Vec3 margin(1e-3f * (1 + Length(bounds.Size()))), least = bounds.Min - margin, most = bounds.Max + margin;
    bool isInside = true; // without branches, since meshes are made while somebody plays
    for (int i = 0; i < VertexCount(); i++)
    {
        const Vec3 at = PositionOf(i);
        // A NaN coordinate fails its comparisons and so counts as outside.
        isInside &= (at.x >= least.x) & (at.y >= least.y) & (at.z >= least.z) & (at.x <= most.x) & (at.y <= most.y) &
                    (at.z <= most.z);
    }
    if (!isInside) throw InvalidDataError("A mesh has a vertex outside its bounds.");
#endif
}

void MeshData::CheckWritable(const VertexLayout& wanted) const
{
    if (isSealed) throw InvalidOperationError("Sealed mesh data can't be written.");
    CheckLayout(wanted);
}

void MeshData::CheckLayout(const VertexLayout& wanted) const
{
    if (wanted != layout) throw InvalidOperationError("The mesh data has another vertex layout.");
}

void MeshData::CheckFormat(std::size_t size) const
{
    // Compares the size alone, 2 or 4 bytes, not the type.
    if (static_cast<int>(size) != IndexSize()) throw InvalidOperationError("The mesh data has another index format.");
}

} // namespace Engine
