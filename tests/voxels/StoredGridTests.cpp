/*
 * Pins down the two stored forms of a voxel grid. VoxDataCodec turns a grid into CNXD bytes, plain
 * or packed with GZip, and back; RuntimeVoxelBaseline captures it as a list of runs and restores
 * it. Flags can get lost on the way, so where a test sets some, the result is compared with
 * cleaned cells. Bad input goes through SentenceOf, which turns an exception into the text to
 * compare.
 */
#include "engine/core/Encoding.h"
#include "engine/core/Errors.h"
#include "tests/voxels/TestGrids.h"
#include "voxels/grid/RuntimeVoxelBaseline.h"
#include "voxels/grid/VoxDataCodec.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using Engine::DescribeError;

namespace
{

// Cells are listed along x first, then y, then z, and the caller has to give x * y * z of them.
VoxelGrid GridOf(int x, int y, int z, std::vector<std::uint32_t> cells)
{
    return {x, y, z, Engine::NativeArray<std::uint32_t>(std::span<const std::uint32_t>(cells))};
}

// Gives an empty text when nothing is thrown, so a missing exception fails the comparison as well.
template <class Call>
std::string SentenceOf(Call call)
{
    try
    {
        call();
    }
    catch (...)
    {
        return DescribeError(std::current_exception());
    }
    return "";
}

/// What a grid becomes when it is stored.
std::vector<std::uint32_t> Cleaned(const VoxelGrid& grid)
{
    // CleanVoxel decides here which bits go, so the round trip doesn't notice a change of that
    // rule; the literal bytes in the next test do.
    std::vector<std::uint32_t> cells = grid.ToArray();
    std::ranges::transform(cells, cells.begin(), CleanVoxel);
    return cells;
}

TEST(Payload, IsWrittenByteForByte)
{
    using namespace std::literals;
    const std::string bytes = VoxDataCodec::Encode(GridOf(1, 1, 1, {0x11223344}), VoxDataCompression::None);
    // The header takes 24 bytes, the 0x18 at offset 6. Numbers are little-endian, and the cell's
    // low byte 0x44 is stored as 0x40. The s suffix keeps the zero bytes, at which a plain literal
    // would end.
    EXPECT_EQ(bytes, "CNXD\x01\0\x18\0\x01\0\0\0\x01\0\0\0\x01\0\0\0\x01\0\0\0\x40\x33\x22\x11"s);
}

TEST(Payload, ComesBackFromEitherForm)
{
    std::mt19937 random(3);
    VoxelGrid grid = TestGrids::Noise(70, 9, 5, 0.5f, 3, random);
    grid(1, 2, 3) |= 21;
    for (const VoxDataCompression compression : {VoxDataCompression::None, VoxDataCompression::GZip})
    {
        const VoxelGrid back = VoxDataCodec::Decode(VoxDataCodec::Encode(grid, compression));
        EXPECT_EQ(back.SizeX * 10000 + back.SizeY * 100 + back.SizeZ, 700905);
        EXPECT_EQ(back.ToArray(), Cleaned(grid));
    }
}

/// What is neither drawn nor stood on must not be hit either.
TEST(Payload, ReadsCellsWithoutColourAsEmpty)
{
    std::string bytes = VoxDataCodec::Encode(GridOf(4, 1, 1, {0, 64, 64, 64}), VoxDataCompression::None);
    // Cells start at byte 24 and take four bytes each, so these are the low bytes of cells 0, 1
    // and 2. Values below 64 are read as 0, while 65 stays as it is.
    bytes[24] = 1, bytes[28] = 63, bytes[32] = 65;
    EXPECT_EQ(VoxDataCodec::Decode(bytes).ToArray(), (std::vector<std::uint32_t>{0, 0, 65, 64}));
}

TEST(Payload, TellsWhatIsWrong)
{
    const VoxelGrid grid = GridOf(2, 1, 1, {64, 0x33445566});
    const std::string plain = VoxDataCodec::Encode(grid, VoxDataCompression::None),
                      packed = VoxDataCodec::Encode(grid, VoxDataCompression::GZip);
    const auto with = [&](std::size_t place, std::string_view bytes, std::string text) {
        return text.replace(place, bytes.size(), bytes);
    };
    // Two cells need 8 bytes of payload, so 7 are too few and 12 too many.
    const auto holding = [&](std::size_t size) {
        return packed.substr(0, 24) + Engine::ToGZip(std::string(size, 'x'));
    };

    // Some rows break two fields at once and so fix the order of the checks: version before
    // compression, compression before header size. Offset 19 is the top byte of the third
    // dimension, which 0xff makes negative.
    const struct
    {
        std::string Bytes, Sentence;
    } cases[] = {
        {plain.substr(0, 23), "CNXD data is shorter than its header."},
        {"", "CNXD data is shorter than its header."},
        {with(3, "X", plain), "CNXD magic is invalid."},
        {with(4, "\2\2", plain), "Unsupported CNXD version 2."},
        {with(5, "\2\7", plain), "CNXD compression marker is invalid."},
        {with(6, "\x20", plain), "Unsupported CNXD header size 32."},
        {with(8, {"\0\0\0\0", 4}, plain), "CNXD dimensions and value count must be positive."},
        {with(19, "\xff", plain), "CNXD dimensions and value count must be positive."},
        {with(16, "\1\1", plain), "CNXD dimensions cannot exceed 256 on any axis."},
        {with(12, "\2", plain), "CNXD dimensions do not match the declared value count."},
        {plain + "x", "CNXD payload length does not match the declared value count."},
        {packed.substr(0, 24), "CNXD GZip payload is missing."},
        {holding(7), "CNXD payload ended before all declared values were read."},
        {holding(12), "CNXD payload contains more values than declared in the header."},
        {packed.substr(0, packed.size() - 9), "The GZip data ends too early."},
    };

    for (const auto& [bytes, sentence] : cases)
        EXPECT_EQ(SentenceOf([&] { VoxDataCodec::Decode(bytes); }), sentence);

    constexpr auto unknown = static_cast<VoxDataCompression>(2);
    EXPECT_EQ(SentenceOf([&] { VoxDataCodec::Encode({}, unknown); }), "Voxel data must be created before encoding.");
    EXPECT_EQ(SentenceOf([&] { VoxDataCodec::Encode(grid, unknown); }), "Unsupported CNXD compression.");
    EXPECT_EQ(SentenceOf([&] { VoxDataCodec::Encode(VoxelGrid(257, 1, 1), VoxDataCompression::None); }),
              "Voxel dimensions cannot exceed 256 on any axis.");
}

TEST(Baseline, KeepsRunsAndBringsThemBack)
{
    const std::uint32_t tone = 0x11223340;
    // Up to 63 equal cells take one word of four bytes; the 64th costs a second.
    for (const auto& [length, bytes] : {std::pair(1, 4), {63, 4}, {64, 8}, {100, 8}})
    {
        std::vector<std::uint32_t> cells(length, tone);
        cells[length / 2] |= 5; // a flag makes no difference
        const auto baseline = RuntimeVoxelBaseline::Capture(GridOf(length, 1, 1, cells));
        EXPECT_EQ(baseline.ByteLength(), bytes);
        EXPECT_EQ(baseline.Restore().ToArray(), std::vector(length, tone));
    }
    std::mt19937 random(4);
    const VoxelGrid grid = TestGrids::Noise(31, 17, 8, 0.9f, 2, random);
    EXPECT_EQ(RuntimeVoxelBaseline::Capture(grid).Restore().ToArray(), grid.ToArray());
    EXPECT_EQ(SentenceOf([] { RuntimeVoxelBaseline::Capture({}); }),
              "Voxel data must be created before its baseline is captured.");
}

TEST(Baseline, RefusesRunsThatDontFit)
{
    // The low bits hold a run's length less one, so 64 | 8 restores 9 cells. Runs that go past the
    // 10 cells are reported as -1: 64 | 10 would give 11, and so would 9 + 2 in the last row.
    const struct
    {
        std::vector<std::uint32_t> Runs;
        int Restored;
    } cases[] = {{{}, 0}, {{63}, -1}, {{63, 0}, -1}, {{64 | 8}, 9}, {{64 | 10}, -1}, {{64 | 8, 64 | 1}, -1}};

    for (const auto& [runs, restored] : cases)
        EXPECT_EQ(SentenceOf([&] { RuntimeVoxelBaseline(10, 1, 1, runs).Restore(); }),
                  "The runtime voxel baseline restored " + std::to_string(restored) + " values instead of 10.");
}

} // namespace
