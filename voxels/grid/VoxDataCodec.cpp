/*
 * Turns a grid into a block of bytes with a fixed header, and such bytes back into a grid. Encode
 * refuses bad arguments before it writes anything. Decode checks the whole header before it
 * allocates by the count found there, then requires the payload to fill the cells exactly. Neither
 * keeps state between calls.
 */
#include "voxels/grid/VoxDataCodec.h"

#include "engine/core/Encoding.h"
#include "engine/core/Errors.h"
#include "voxels/grid/Voxel.h"

#include <bit>
#include <cstring>
#include <fmt/format.h>

namespace Cindrel
{

using namespace Engine;

namespace
{

// Header and cells are copied as raw memory, so the machine's byte order has to be that of the
// format.
static_assert(std::endian::native == std::endian::little);

constexpr std::string_view Magic = "CNXD";
constexpr int CurrentVersion = 1;

struct Header
{
    char Magic[4];
    std::uint8_t Version;
    VoxDataCompression Compression;
    std::uint16_t HeaderSize;
    std::int32_t SizeX, SizeY, SizeZ, Count;
};

// 4 + 1 + 1 + 2 + 4 * 4 = 24: each member falls on its own alignment and no padding gets into the
// stored bytes.
static_assert(sizeof(Header) == 24);

void ValidateCompression(VoxDataCompression compression)
{
    // Relies on GZip being the last enumerator; one added after it is refused until this bound
    // moves.
    if (compression <= VoxDataCompression::GZip) return;
    throw ArgumentOutOfRangeError("compression", std::to_string(static_cast<int>(compression)),
                                  "Unsupported CNXD compression.");
}

void ValidateSource(const VoxelGrid& grid)
{
    if (!grid.IsCreated()) throw ArgumentError("Voxel data must be created before encoding.", "data");
    const int least = std::min({grid.SizeX, grid.SizeY, grid.SizeZ}),
              most = std::max({grid.SizeX, grid.SizeY, grid.SizeZ});
    if (least < 1) throw ArgumentOutOfRangeError("data", std::to_string(least), "Voxel dimensions must be positive.");
    if (most > VoxDataCodec::MaxDimension)
        throw ArgumentOutOfRangeError(
            "data", std::to_string(most),
            fmt::format("Voxel dimensions cannot exceed {0} on any axis.", VoxDataCodec::MaxDimension));
    // The product comes after the limit on each side: 256 * 256 * 256 = 16,777,216 still fits an
    // int.
    if (grid.NativeArray.Length() != grid.SizeX * grid.SizeY * grid.SizeZ)
        throw ArgumentError("Voxel dimensions do not match the native array length.", "data");
}

Header ReadAndValidateHeader(std::string_view bytes)
{
    if (!bytes.data()) throw ArgumentNullError("bytes");
    if (bytes.size() < sizeof(Header)) throw InvalidDataError("CNXD data is shorter than its header.");
    Header header;
    // Copied out, since nothing guarantees that the bytes are aligned for a Header.
    std::memcpy(&header, bytes.data(), sizeof(header));
    if (!bytes.starts_with(Magic)) throw InvalidDataError("CNXD magic is invalid.");
    if (header.Version != CurrentVersion)
        throw InvalidDataError(fmt::format("Unsupported CNXD version {0}.", header.Version));
    // The shared check reports a caller's mistake. Here the value comes from the data, so the
    // error becomes InvalidDataError and carries the first one along.
    try
    {
        ValidateCompression(header.Compression);
    }
    catch (const ArgumentOutOfRangeError&)
    {
        throw InvalidDataError("CNXD compression marker is invalid.", std::current_exception());
    }
    if (header.HeaderSize != sizeof(Header))
        throw InvalidDataError(fmt::format("Unsupported CNXD header size {0}.", header.HeaderSize));
    if (std::min({header.SizeX, header.SizeY, header.SizeZ, header.Count}) < 1)
        throw InvalidDataError("CNXD dimensions and value count must be positive.");
    if (std::max({header.SizeX, header.SizeY, header.SizeZ}) > VoxDataCodec::MaxDimension)
        throw InvalidDataError(
            fmt::format("CNXD dimensions cannot exceed {0} on any axis.", VoxDataCodec::MaxDimension));
    // Must stay below the limit on the sizes, without which this product could overflow.
    if (header.Count != header.SizeX * header.SizeY * header.SizeZ)
        throw InvalidDataError("CNXD dimensions do not match the declared value count.");
    return header;
}

/// Inflates straight into the cells, which must come out exactly full.
void ReadPacked(std::string_view packed, std::span<char> cells)
{
    if (packed.empty()) throw InvalidDataError("CNXD GZip payload is missing.");
    GZipReader reader(packed);
    if (reader.Read(cells) < cells.size())
        throw InvalidDataError("CNXD payload ended before all declared values were read.");
    // Asks for one byte beyond the full cells; otherwise a stream that goes on would pass as
    // complete.
    char more;
    if (reader.Read(std::span(&more, 1)) > 0)
        throw InvalidDataError("CNXD payload contains more values than declared in the header.");
}

} // namespace

std::string VoxDataCodec::Encode(const VoxelGrid& grid, VoxDataCompression compression)
{
    ValidateSource(grid);
    ValidateCompression(compression);
    Header header{.Version = CurrentVersion,
                  .Compression = compression,
                  .HeaderSize = sizeof(Header),
                  .SizeX = grid.SizeX,
                  .SizeY = grid.SizeY,
                  .SizeZ = grid.SizeZ,
                  .Count = grid.NativeArray.Length()};
    // Copies the four characters without a terminator, for which the array has no room.
    Magic.copy(header.Magic, Magic.size());
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof(header));

    std::vector<std::uint32_t> cells(grid.NativeArray.Length());
    std::ranges::transform(grid.NativeArray, cells.begin(), CleanVoxel);
    // Only a view: `cells` has to live until the body has been appended.
    const std::string_view body = BytesOf(std::span<const std::uint32_t>(cells));
    return bytes += compression == VoxDataCompression::GZip ? ToGZip(body) : std::string(body);
}

VoxelGrid VoxDataCodec::Decode(std::string_view bytes)
{
    const Header header = ReadAndValidateHeader(bytes);
    const std::string_view body = bytes.substr(sizeof(Header));
    const bool isPacked = header.Compression == VoxDataCompression::GZip;
    const std::size_t size = sizeof(std::uint32_t) * static_cast<std::size_t>(header.Count);
    // Plain cells have a known size: a 2 x 2 x 2 grid takes 8 * 4 = 32 bytes after the header. A
    // packed length says nothing about the count, so ReadPacked checks what comes out instead.
    if (!isPacked && body.size() != size)
        throw InvalidDataError("CNXD payload length does not match the declared value count.");

    const NativeArray<std::uint32_t> cells(header.Count, Fill::None);
    if (isPacked)
        ReadPacked(body, cells.As<char>());
    else
        std::memcpy(cells.Data(), body.data(), size);
    // A stored value below 64, such as 5, becomes 0, because readers of many cells test for 0
    // alone. Other cells stay as they were stored, low bits included.
    for (std::uint32_t& cell : cells)
        cell = IsEmpty(cell) ? 0 : cell;
    return {header.SizeX, header.SizeY, header.SizeZ, cells};
}

} // namespace Cindrel
