/*
 * Packs the contacts of a link into bytes or Base64 text and unpacks them again. On the way out,
 * each contact becomes six differences to the one before, these become variable-length integers,
 * and GZip is used only where it makes the body shorter. On the way in, the header is checked
 * first, then the body is unpacked if need be, its CRC compared, and the contacts are added up
 * again from the differences. Each step relies on the bounds that the earlier ones have checked,
 * so their order matters. Both ways of decoding share the same header check and the same private
 * Decode.
 */
#include "voxels/attachments/VoxelAttachmentContactCodec.h"

#include "engine/core/Encoding.h"
#include "engine/core/Errors.h"

#include <array>
#include <bit>
#include <cstring>
#include <fmt/format.h>
#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

// The header and the GZip trailer are copied between memory and bytes as they are, which gives
// little-endian numbers only on such a machine.
static_assert(std::endian::native == std::endian::little);

constexpr std::string_view Magic = "CNAC";
constexpr int CurrentVersion = 1;
constexpr int ValuesPerContact = 6;
constexpr int MaximumVarUInt32Size = 5;

struct Header
{
    char Magic[4];
    std::uint8_t Version;
    VoxelAttachmentContactCompression Compression;
    std::uint16_t HeaderSize;
    std::int32_t ContactCount, UncompressedBodyLength, StoredBodyLength;
    std::uint32_t UncompressedBodyCrc;
};

// The fields fill 4 + 1 + 1 + 2 + 12 + 4 bytes without padding, so the struct can be copied whole.
// A new or reordered field changes the stored format.
static_assert(sizeof(Header) == 24);

/// The numbers of a contact in their stored order.
using Values = std::array<std::int32_t, ValuesPerContact>;
// The bit casts between the two need equal sizes, and they take the stored order from the order of
// the members: VoxelA, then VoxelB.
static_assert(sizeof(VoxelAttachmentContact) == sizeof(Values));

// ---- Writing

void WriteVarUInt32(std::string& body, std::uint32_t value)
{
    // The cast to char keeps the low 8 bits, of which the top one is set here. 300 gives 172 (44
    // with the top bit) and leaves 2, which is written last without it.
    for (; value >= 128; value >>= 7)
        body += static_cast<char>(value | 128);
    body += static_cast<char>(value);
}

// Takes 64 bits because the difference of two Int32 values can need 33. One that doesn't fit is
// refused, as wrapping it would lose the distance.
void WriteDelta(std::string& body, std::int64_t delta)
{
    const auto small = static_cast<std::int32_t>(delta);
    if (small != delta)
        throw ArgumentOutOfRangeError("value", std::to_string(delta), "CNAC delta cannot be represented as Int32.");
    // Moves the sign into the lowest bit, so that small negative numbers stay short too: 3 becomes
    // 6, and -3 becomes 5. The right shift gives all ones for a negative number, which flips the
    // rest.
    WriteVarUInt32(body, static_cast<std::uint32_t>(small) << 1 ^ static_cast<std::uint32_t>(small >> 31));
}

std::string EncodeBody(std::span<const VoxelAttachmentContact> contacts)
{
    std::string body;
    // Every number takes at least one byte, so this is the least that the body can need.
    body.reserve(ValuesPerContact * contacts.size());
    // The first contact is measured from zeros, so it is stored with its full coordinates.
    // DecodeBody has to start from the same zeros.
    Values previous{};
    for (const VoxelAttachmentContact& contact : contacts)
    {
        const auto values = std::bit_cast<Values>(contact);
        for (std::size_t i = 0; i < values.size(); i++)
            WriteDelta(body, std::int64_t(values[i]) - previous[i]);
        previous = values;
    }
    return body;
}

// ---- Reading

Header ReadAndValidateHeader(std::string_view bytes)
{
    // A view without a pointer is the caller's mistake and gets another error than data that is
    // merely too short.
    if (!bytes.data()) throw ArgumentNullError("bytes");
    if (bytes.size() < sizeof(Header)) throw InvalidDataError("CNAC data is shorter than its header.");
    Header header;
    std::memcpy(&header, bytes.data(), sizeof(header));
    if (!bytes.starts_with(Magic)) throw InvalidDataError("CNAC magic is invalid.");
    if (header.Version != CurrentVersion)
        throw InvalidDataError(fmt::format("Unsupported CNAC version {0}.", header.Version));
    // The byte was copied in unchecked, so it can hold a value that the enum doesn't name.
    if (header.Compression > VoxelAttachmentContactCompression::GZip)
        throw InvalidDataError("CNAC compression marker is invalid.");
    if (header.HeaderSize != sizeof(Header))
        throw InvalidDataError(fmt::format("Unsupported CNAC header size {0}.", header.HeaderSize));
    constexpr int most = VoxelAttachmentContactCodec::MaximumContactCount;
    if (header.ContactCount < 0 || header.ContactCount > most)
        throw InvalidDataError(fmt::format("CNAC contact count must be between 0 and {0}.", most));
    // Can't overflow once the count is checked: 6 * 2^25 is 201,326,592, and five times that is
    // 1,006,632,960, still below the largest int. Each number takes one to five bytes, which gives
    // both bounds.
    const int least = ValuesPerContact * header.ContactCount;
    if (header.UncompressedBodyLength < least || header.UncompressedBodyLength > MaximumVarUInt32Size * least)
        throw InvalidDataError("CNAC body length is inconsistent with its contact count.");
    // The sign is tested before the cast, which would turn a negative length into a huge one.
    if (header.StoredBodyLength < 0 ||
        bytes.size() - sizeof(Header) != static_cast<std::size_t>(header.StoredBodyLength))
        throw InvalidDataError("CNAC stored body length does not match the encoded data.");
    return header;
}

std::string ReadCompressedBody(const Header& header, std::string_view stored)
{
    // A GZip stream has at least 10 bytes of header and 8 of trailer. The trailer is read from the
    // end below, so a shorter input must be refused first.
    constexpr std::size_t shortestStream = 18, trailerSize = 8, bestRatio = 1040;
    if (stored.size() < shortestStream) throw InvalidDataError("CNAC GZip payload is missing or truncated.");
    // GZip ends with the CRC-32 and the length of the unpacked data. Comparing both with the
    // header finds a mismatch before anything is allocated or unpacked.
    std::array<std::uint32_t, 2> trailer;
    std::memcpy(trailer.data(), stored.data() + stored.size() - trailerSize, trailerSize);
    if (trailer[0] != header.UncompressedBodyCrc)
        throw InvalidDataError("CNAC GZip CRC trailer does not match the header.");
    const auto length = static_cast<std::size_t>(header.UncompressedBodyLength);
    if (trailer[1] != length) throw InvalidDataError("CNAC GZip size trailer does not match the header.");
    // No stream holds more than that, so a damaged length costs no memory.
    if (length / bestRatio > stored.size())
        throw InvalidDataError("CNAC payload ended before its declared body length.");
    // With 18 stored bytes, lengths up to 19,759 get this far; 19,760 / 1040 is 19 and is refused.
    std::string body(length, '\0');
    GZipReader reader(stored);
    std::size_t read, more;
    try
    {
        read = reader.Read(body);
        char next;
        // The body is full by now, so one more byte shows whether the stream goes on beyond the
        // declared length.
        more = read == length ? reader.Read(std::span(&next, 1)) : 0;
    }
    catch (const InvalidDataError&)
    {
        // Keeps the reader's own error as the cause.
        throw InvalidDataError("CNAC GZip payload is invalid.", std::current_exception());
    }
    if (read < length) throw InvalidDataError("CNAC payload ended before its declared body length.");
    if (more > 0) throw InvalidDataError("CNAC GZip payload expands beyond its declared length.");
    if (!reader.Rest().empty()) throw InvalidDataError("CNAC GZip payload contains trailing data.");
    return body;
}

// Takes one number off the front of the caller's view, so that the next call goes on behind it.
std::uint32_t ReadVarUInt32(std::string_view& body)
{
    std::uint32_t value = 0;
    for (int index = 0;; index++)
    {
        if (body.empty()) throw InvalidDataError("CNAC body ended inside a variable-length integer.");
        const auto byte = static_cast<std::uint8_t>(body.front());
        body.remove_prefix(1);
        // The fifth byte is shifted by 28, which leaves room for 4 bits. As 16 and above also
        // covers the top bit, no sixth byte is ever read.
        if (index == MaximumVarUInt32Size - 1 && byte >= 16)
            throw InvalidDataError("CNAC variable-length integer exceeds UInt32.");
        value |= std::uint32_t(byte & 127) << 7 * index;
        if (byte & 128) continue;
        // A last group of zero adds nothing: 133, 0 would read as 5, just like the single byte 5.
        // Only a lone 0 is the number zero itself.
        if (index > 0 && byte == 0) throw InvalidDataError("CNAC variable-length integer is not canonical.");
        return value;
    }
}

std::int32_t ReadDelta(std::string_view& body, std::int32_t previous)
{
    const std::uint32_t value = ReadVarUInt32(body);
    // Undoes the folding of the sign: 5 >> 1 is 2, and flipping all its bits for the odd value
    // gives -3. The sum is made in 64 bits, so that leaving Int32 can be noticed.
    const std::int64_t sum = std::int64_t(previous) + static_cast<std::int32_t>(value >> 1 ^ (0 - (value & 1)));
    if (sum != static_cast<std::int32_t>(sum))
        throw InvalidDataError("CNAC delta reconstructs a coordinate outside Int32.");
    return static_cast<std::int32_t>(sum);
}

std::vector<VoxelAttachmentContact> DecodeBody(std::string_view body, int count)
{
    std::vector<VoxelAttachmentContact> contacts;
    // The count is backed by the body by now, which has at least six bytes for each contact.
    contacts.reserve(static_cast<std::size_t>(count));
    Values values{};
    for (int i = 0; i < count; i++)
    {
        // The values stay from one contact to the next, and each is replaced by its own sum.
        for (std::int32_t& value : values)
            value = ReadDelta(body, value);
        contacts.push_back(std::bit_cast<VoxelAttachmentContact>(values));
    }
    if (!body.empty()) throw InvalidDataError("CNAC body contains trailing data.");
    return contacts;
}

std::vector<VoxelAttachmentContact> Decode(const Header& header, std::string_view stored)
{
    // Owns the unpacked bytes that the view points to from then on, so it must live until
    // DecodeBody is done.
    std::string unpacked;
    if (header.Compression == VoxelAttachmentContactCompression::GZip)
        stored = unpacked = ReadCompressedBody(header, stored);
    else if (header.StoredBodyLength != header.UncompressedBodyLength)
        throw InvalidDataError("CNAC uncompressed payload length is invalid.");
    // Checks the body's actual bytes, packed or not; the comparison in ReadCompressedBody only set
    // two stored numbers against each other.
    if (Crc32(stored) != header.UncompressedBodyCrc) throw InvalidDataError("CNAC body CRC is invalid.");
    return DecodeBody(stored, header.ContactCount);
}

} // namespace

std::string VoxelAttachmentContactCodec::Encode(std::span<const VoxelAttachmentContact> contacts)
{
    if (contacts.size() > MaximumContactCount)
        throw ArgumentOutOfRangeError(
            "contacts", std::to_string(contacts.size()),
            fmt::format("A voxel attachment link cannot contain more than {0} contacts.", MaximumContactCount));
    // On a tie the body stays unpacked. Without contacts it is empty, nothing can be shorter, and
    // the result is the header alone.
    const std::string body = EncodeBody(contacts), packed = ToGZip(body);
    const bool isShorter = packed.size() < body.size();
    const std::string& stored = isShorter ? packed : body;
    // The casts can't cut anything off, since the limit on contacts keeps the body at
    // 1,006,632,960 bytes or less.
    Header header{.Version = CurrentVersion,
                  .Compression =
                      isShorter ? VoxelAttachmentContactCompression::GZip : VoxelAttachmentContactCompression::None,
                  .HeaderSize = sizeof(Header),
                  .ContactCount = static_cast<std::int32_t>(contacts.size()),
                  .UncompressedBodyLength = static_cast<std::int32_t>(body.size()),
                  .StoredBodyLength = static_cast<std::int32_t>(stored.size()),
                  .UncompressedBodyCrc = Crc32(body)};
    // Copies four characters without a terminating zero, for which the field has no room.
    Magic.copy(header.Magic, Magic.size());
    return std::string(reinterpret_cast<const char*>(&header), sizeof(header)) += stored;
}

std::string VoxelAttachmentContactCodec::EncodeBase64(std::span<const VoxelAttachmentContact> contacts)
{
    return ToBase64(Encode(contacts));
}

std::vector<VoxelAttachmentContact> VoxelAttachmentContactCodec::Decode(std::string_view bytes)
{
    const Header header = ReadAndValidateHeader(bytes);
    return Cindrel::Decode(header, bytes.substr(sizeof(Header)));
}

std::vector<VoxelAttachmentContact> VoxelAttachmentContactCodec::DecodeBase64(std::string_view encodedContacts,
                                                                              int expectedContactCount)
{
    if (encodedContacts.empty()) throw InvalidDataError("CNAC Base64 payload is missing.");
    std::string bytes;
    try
    {
        bytes = FromBase64(encodedContacts);
    }
    catch (const InvalidDataError&)
    {
        throw InvalidDataError("CNAC Base64 payload is invalid.", std::current_exception());
    }
    // Encoding the bytes again must give the same text, so each block of bytes has just one
    // accepted spelling.
    if (ToBase64(bytes) != encodedContacts) throw InvalidDataError("CNAC Base64 payload is not canonical.");
    // The count is compared before the body is touched, so a mismatch costs no unpacking.
    const Header header = ReadAndValidateHeader(bytes);
    if (header.ContactCount != expectedContactCount)
        throw InvalidDataError(fmt::format("CNAC contact count {0} does not match serialized count {1}.",
                                           header.ContactCount, expectedContactCount));
    return Cindrel::Decode(header, std::string_view(bytes).substr(sizeof(Header)));
}

} // namespace Cindrel
