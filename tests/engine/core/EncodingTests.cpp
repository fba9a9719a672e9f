/*
 * Checks Base64, GZip, the checksums and the byte view by known results and by reading back what
 * was written. Noise supplies repeatable bytes for the round trips. Damaged input has to end in
 * InvalidDataError, not in a shortened result.
 */
#include "engine/core/Encoding.h"
#include "engine/core/Errors.h"
#include "engine/core/Random.h"

#include <gtest/gtest.h>

namespace Engine
{

namespace
{

// The size is also the seed, so two calls with the same size give equal bytes. The Base64 test
// relies on this when it calls it once for the input and once for the expectation.
std::string Noise(std::size_t size)
{
    Random random(size);
    std::string bytes;
    while (bytes.size() < size)
        bytes += static_cast<char>(random.Range(0, 256));
    return bytes;
}

TEST(Encoding, Base64ReadsBack)
{
    EXPECT_EQ(ToBase64("any carnal pleas"), "YW55IGNhcm5hbCBwbGVhcw==");
    for (std::size_t size = 0; size < 70; size++)
        EXPECT_EQ(FromBase64(ToBase64(Noise(size))), Noise(size));
    // White space is skipped even between the two padding marks.
    EXPECT_EQ(FromBase64(" YW5\r\n5IA=\t="), "any ");
    for (const char* bad : {"YW5", "YW5=5", "Y===", "YW5_", "====", "=", "YW5\xFF"})
        EXPECT_THROW(FromBase64(bad), InvalidDataError) << bad;
}

TEST(Encoding, GZipKeepsItsLimit)
{
    // The limit is the largest unpacked size allowed: exactly the size passes, one byte less
    // throws. An extra byte behind the data and a cut at any tested length throw too; 9 bytes is
    // one short of the fixed GZip header.
    for (const std::string& bytes : {std::string(), std::string(1'000'000, 'x'), Noise(100'000)})
    {
        const std::string packed = ToGZip(bytes);
        EXPECT_EQ(FromGZip(packed, bytes.size()), bytes);
        EXPECT_THROW(FromGZip(packed + "!", bytes.size()), InvalidDataError);
        if (!bytes.empty()) EXPECT_THROW(FromGZip(packed, bytes.size() - 1), InvalidDataError);
        for (const std::size_t length : {std::size_t{0}, std::size_t{9}, packed.size() / 2, packed.size() - 1})
            EXPECT_THROW(FromGZip(packed.substr(0, length), bytes.size()), InvalidDataError) << length;
    }
    EXPECT_THROW(FromGZip("This is no GZip data at all.", 1000), InvalidDataError);
}

TEST(Encoding, GZipIsReadStraightIntoItsPlace)
{
    const std::string packed = ToGZip("0123456789") + "behind";
    GZipReader reader(packed);
    // Ten bytes into six places come as 6, then 4, then 0 for the end. What follows the packed
    // data stays available through Rest.
    std::array<char, 6> place{};
    EXPECT_EQ(reader.Read(place), 6u);
    EXPECT_EQ(std::string_view(place.data(), 6), "012345");
    EXPECT_EQ(reader.Read(place), 4u);
    EXPECT_EQ(reader.Read(place), 0u);
    EXPECT_EQ(reader.Rest(), "behind");
}

TEST(Encoding, KnowsTheUsualSums)
{
    EXPECT_EQ(Crc32("123456789"), 0xCBF43926u);
    EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    // Little-endian order puts the low byte first, so 0x4142 is stored as 0x42, 0x41, which reads
    // "BA".
    const std::uint16_t numbers[] = {0x4142, 0x4344};
    EXPECT_EQ(BytesOf(std::span<const std::uint16_t>(numbers)), "BADC");
}

} // namespace
} // namespace Engine
