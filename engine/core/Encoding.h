#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

struct z_stream_s;

namespace Engine
{

// Bytes are held as texts, the way files are read and written.

/// The bytes of a plain array.
template <class T>
std::string_view BytesOf(std::span<const T> array)
{
    static_assert(std::is_trivially_copyable_v<T>);
    return {reinterpret_cast<const char*>(array.data()), array.size_bytes()};
}

std::string ToBase64(std::string_view bytes);

/// White space between the characters is skipped; anything else that doesn't belong there throws InvalidDataError.
std::string FromBase64(std::string_view text);

std::string ToGZip(std::string_view bytes);

/// Unpacks a GZip stream. One that unpacks to more than `limit` bytes, is damaged or has something behind it throws
/// InvalidDataError.
std::string FromGZip(std::string_view packed, std::size_t limit);

/// Unpacks one piece by piece, or straight into its place. The packed bytes must stay where they are.
class GZipReader
{
public:
    explicit GZipReader(std::string_view packed);
    ~GZipReader();

    /// Fills `place` and returns its size, or what was left. Damaged data throws InvalidDataError.
    std::size_t Read(std::span<char> place);

    /// The packed bytes that haven't been used yet: once Read has come to the end, what lies behind the stream.
    std::string_view Rest() const { return rest; }

private:
    std::unique_ptr<z_stream_s> stream;
    std::string_view rest;
    bool isOver = false;
};

/// As GZip and zlib have it.
std::uint32_t Crc32(std::string_view bytes);

/// 32 bytes.
std::string Sha256(std::string_view bytes);

/// Two lower-case digits a byte.
std::string ToHex(std::string_view bytes);

/// 32 random bytes as hex digits, which nobody can guess: for keys and tokens.
std::string NewSecret();

} // namespace Engine
