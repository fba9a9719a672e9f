#pragma once

#include "voxels/grid/NativeArray3d.h"

#include <boost/describe/enum.hpp>
#include <cstdint>
#include <string>
#include <string_view>

namespace Cindrel
{

enum class VoxDataCompression : std::uint8_t
{
    None,
    GZip
};

BOOST_DESCRIBE_ENUM(VoxDataCompression, None, GZip)

/// The stored form of a grid, "CNXD". All numbers are little-endian:
///
///      0  "CNXD"
///      4  version: 1
///      5  how the cells are packed: VoxDataCompression
///      6  size of this header, 16 bits: 24
///      8  sizes along x, y and z, 32 bits each: 1 to 256
///     20  number of cells, 32 bits
///     24  the cells in the grid's order, 32 bits each: as they are, or as one GZip stream
///
/// Transient flags aren't written, and a cell that holds nothing else is read as empty. Callable on any thread.
class VoxDataCodec
{
public:
    static constexpr int MaxDimension = 256;

    /// Throws ArgumentError for a grid that can't be stored.
    static std::string Encode(const VoxelGrid& grid, VoxDataCompression compression);

    /// Throws InvalidDataError for damaged bytes.
    static VoxelGrid Decode(std::string_view bytes);
};

} // namespace Cindrel
