/*
 * Turns bytes into Base64, GZip, hex digits, checksums and hashes, and the first two back again,
 * with zlib and OpenSSL packing and hashing. FromGZip works through a GZipReader, which holds
 * zlib's state between calls and moves its view of the packed bytes forward as they are used up.
 * Input that can't be decoded ends in InvalidDataError, a lack of memory that zlib reports in
 * std::bad_alloc.
 */
#include "engine/core/Encoding.h"

#include "engine/core/Errors.h"

#include <algorithm>
#include <array>
#include <openssl/sha.h>
#include <sys/random.h>
#include <zlib.h>

namespace Engine
{

namespace
{

constexpr std::string_view Base64Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr int GZipFormat = 15 + 16; // the largest window, with header and trailer of GZip
// zlib counts a buffer in a uInt of 32 bits, so longer ones go in steps that fit.
constexpr std::size_t LargestStep = 1 << 30;

// The way back from letter to value: 'A' gives 0, '/' gives 63, and -1 marks all others, '=' and
// white space included.
constexpr std::array<std::int8_t, 256> Base64Values = [] {
    std::array<std::int8_t, 256> values;
    values.fill(-1);
    for (std::size_t i = 0; i < Base64Letters.size(); i++)
        values[static_cast<unsigned char>(Base64Letters[i])] = static_cast<std::int8_t>(i);
    return values;
}();

// zlib takes its input without const though it only reads it. Where it writes, the bytes must
// belong to a writable buffer.
Bytef* ZlibBytes(const char* bytes)
{
    return reinterpret_cast<Bytef*>(const_cast<char*>(bytes));
}

} // namespace

std::string ToBase64(std::string_view bytes)
{
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3)
    {
        std::uint32_t group = 0;
        for (std::size_t j = i; j < i + 3; j++)
            group = group << 8 | (j < bytes.size() ? static_cast<unsigned char>(bytes[j]) : 0);
        // Missing bytes count as zero: "f" makes the group 0x660000, whose first two letters are Z
        // and g, and the two places beyond the data become '=', so "Zg==".
        for (std::size_t j = 0; j < 4; j++)
            text += i + j <= bytes.size() ? Base64Letters[group >> (18 - 6 * j) & 63] : '=';
    }
    return text;
}

std::string FromBase64(std::string_view text)
{
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t bits = 0;
    std::size_t letters = 0, padding = 0;
    for (const char letter : text)
    {
        if (letter == ' ' || letter == '\t' || letter == '\r' || letter == '\n') continue;
        const int value = Base64Values[static_cast<unsigned char>(letter)];
        // The table has -1 for '=' too, so it must be told apart before the check. No letter may
        // follow it.
        if (letter == '=')
            padding++;
        else if (value < 0 || padding > 0)
            throw InvalidDataError("The text is no Base64: a character doesn't belong there.");
        // Padding counts as a letter of six zero bits: "Zg==" fills a group of three bytes, and
        // the last two are cut off at the end.
        letters++;
        bits = bits << 6 | static_cast<std::uint32_t>(std::max(value, 0));
        if (letters % 4 != 0) continue;
        for (const int shift : {16, 8, 0})
            bytes += static_cast<char>(bits >> shift);
    }
    if (letters % 4 != 0 || padding > 2) throw InvalidDataError("The text is no Base64: its length is wrong.");
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string ToGZip(std::string_view bytes)
{
    if (bytes.size() > LargestStep) throw ArgumentError("More than 1 GiB can't be packed at once.", "bytes");
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZipFormat, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    // With room for the largest possible result, a single call with Z_FINISH packs everything.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = ZlibBytes(bytes.data());
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = ZlibBytes(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::string FromGZip(std::string_view packed, std::size_t limit)
{
    GZipReader reader(packed);
    std::string bytes;
    std::size_t length = 0;
    while (length == bytes.size())
    {
        if (length > limit) throw InvalidDataError("The GZip data unpacks to more than it may.");
        // The one byte beyond the limit tells too much from just enough: with a limit of 10, 11
        // bytes filled means an error in the next round, while 10 leave a byte free and end the
        // loop.
        bytes.resize(std::min(std::max(2 * length, 4 * packed.size()), limit) + 1);
        length += reader.Read(std::span(bytes).subspan(length));
    }
    if (!reader.Rest().empty()) throw InvalidDataError("There is something behind the GZip data.");
    bytes.resize(length);
    return bytes;
}

GZipReader::GZipReader(std::string_view packed) : stream(std::make_unique<z_stream>()), rest(packed)
{
    if (inflateInit2(stream.get(), GZipFormat) != Z_OK) throw std::bad_alloc();
}

GZipReader::~GZipReader()
{
    inflateEnd(stream.get());
}

std::size_t GZipReader::Read(std::span<char> place)
{
    std::size_t length = 0;
    while (!isOver && length < place.size())
    {
        const std::size_t offered = std::min(rest.size(), LargestStep),
                          room = std::min(place.size() - length, LargestStep);
        stream->next_in = ZlibBytes(rest.data());
        stream->avail_in = static_cast<uInt>(offered);
        stream->next_out = ZlibBytes(place.data() + length);
        stream->avail_out = static_cast<uInt>(room);
        const int result = inflate(stream.get(), Z_NO_FLUSH);
        if (result == Z_MEM_ERROR) throw std::bad_alloc();
        // There is room in the place, so no progress means that the input ran out before the end
        // of the stream.
        if (result == Z_BUF_ERROR) throw InvalidDataError("The GZip data ends too early.");
        if (result != Z_OK && result != Z_STREAM_END) throw InvalidDataError("The GZip data is damaged.");
        isOver = result == Z_STREAM_END;
        rest.remove_prefix(offered - stream->avail_in);
        length += room - stream->avail_out;
    }
    return length;
}

std::uint32_t Crc32(std::string_view bytes)
{
    return static_cast<std::uint32_t>(crc32_z(0, ZlibBytes(bytes.data()), bytes.size()));
}

std::string Sha256(std::string_view bytes)
{
    std::string hash(SHA256_DIGEST_LENGTH, '\0');
    SHA256(ZlibBytes(bytes.data()), bytes.size(), ZlibBytes(hash.data()));
    return hash;
}

std::string ToHex(std::string_view bytes)
{
    std::string text;
    text.reserve(2 * bytes.size());
    // A byte above 127 may be a negative char; the mask drops the copies of its sign: 0xAF gives
    // a, then f.
    for (const char byte : bytes)
        for (const int shift : {4, 0})
            text += "0123456789abcdef"[byte >> shift & 15];
    return text;
}

std::string NewSecret()
{
    char bytes[32];
    if (getentropy(bytes, sizeof(bytes)) != 0) throw Error("The system gives no random bytes.");
    return ToHex({bytes, sizeof(bytes)});
}

} // namespace Engine
