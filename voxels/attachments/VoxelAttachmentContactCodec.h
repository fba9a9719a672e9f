#pragma once

#include "voxels/attachments/VoxelAttachmentContact.h"

#include <boost/describe/enum.hpp>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Cindrel
{

enum class VoxelAttachmentContactCompression : std::uint8_t
{
    None,
    GZip
};

BOOST_DESCRIBE_ENUM(VoxelAttachmentContactCompression, None, GZip)

/// The stored form of the contacts of one link, "CNAC". All numbers are little-endian:
///
///      0  "CNAC"
///      4  version: 1
///      5  how the body is packed: VoxelAttachmentContactCompression
///      6  size of this header, 16 bits: 24
///      8  number of contacts, 32 bits
///     12  length of the body before it was packed, 32 bits
///     16  length of what follows, 32 bits
///     20  CRC-32 of the body before it was packed
///     24  the body, as it is or as one GZip stream, whichever is shorter
///
/// The body holds six numbers for each contact: A's x, y and z, then B's. Each is the difference to the same number of
/// the contact before, with its sign in the lowest bit, in groups of 7 bits, lowest first; the top bit of a byte says
/// that another one follows. Whatever an encoder wouldn't have written is refused.
class VoxelAttachmentContactCodec
{
public:
    static constexpr int MaximumContactCount = 1 << 25;

    /// Throws ArgumentError for contacts that can't be stored.
    static std::string Encode(std::span<const VoxelAttachmentContact> contacts);
    static std::string EncodeBase64(std::span<const VoxelAttachmentContact> contacts);

    /// Throws InvalidDataError for damaged bytes.
    static std::vector<VoxelAttachmentContact> Decode(std::string_view bytes);

    /// Also when there aren't as many contacts as expected.
    static std::vector<VoxelAttachmentContact> DecodeBase64(std::string_view encodedContacts, int expectedContactCount);
};

} // namespace Cindrel
