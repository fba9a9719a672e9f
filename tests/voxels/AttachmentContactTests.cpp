/*
 * Pins down the binary form of attachment contacts and how a link reads it. The tests compare
 * encoded bytes with known ones, decode them again, and expect a particular sentence for each kind
 * of damage; random damage may only give an error or the same list. The last test covers links
 * that hold contacts as a plain list beside the encoded form.
 */
#include "engine/core/Encoding.h"
#include "engine/core/Errors.h"
#include "engine/data/Json.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/attachments/VoxelAttachmentContactCodec.h"
#include "voxels/attachments/VoxelAttachmentTypes.h"

#include <gtest/gtest.h>
#include <limits>
#include <random>

using namespace Cindrel;
using namespace Engine;
using namespace std::literals;
using Codec = VoxelAttachmentContactCodec;
using Contacts = std::vector<VoxelAttachmentContact>;

namespace
{

const Contacts One{{{1, 2, 3}, {1, 2, 4}}};
// The 24 bytes of header hold the magic, version, compression marker, header size, contact count,
// two body lengths and the CRC. Six body bytes follow. The sv suffix keeps the zeros, at which a
// plain C string would end.
constexpr std::string_view OneBytes =
    "CNAC\x01\0\x18\0\x01\0\0\0\x06\0\0\0\x06\0\0\0\xEC\x60\xD2\x45\x02\x04\x06\x02\x04\x08"sv;

Contacts Seam(int size)
{
    Contacts contacts;
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++)
            contacts.push_back({{x, y, 0}, {x, y, 7}});
    return contacts;
}

/// A payload with a body of one's own and the right numbers for it.
std::string With(int count, std::string_view body, int version = 1)
{
    // Copies the number as it lies in memory, which matches the format on a little-endian machine:
    // 1 becomes 01 00 00 00.
    const auto bytesOf = [](std::uint32_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
    const auto length = static_cast<std::uint32_t>(body.size());
    return "CNAC" + std::string(1, static_cast<char>(version)) + "\0\x18\0"s + bytesOf(count) + bytesOf(length) +
           bytesOf(length) + bytesOf(Crc32(body)) + std::string(body);
}

TEST(AttachmentContacts, AreWrittenByteForByte)
{
    EXPECT_EQ(Codec::Encode({}), "CNAC\x01\0\x18\0"s + std::string(16, '\0'));
    // 24 bytes of header make 8 groups of three, each written as 4 characters.
    EXPECT_EQ(Codec::EncodeBase64({}).size(), 32u);
    EXPECT_EQ(Codec::Encode(One), OneBytes);
    EXPECT_EQ(Codec::EncodeBase64(One), "Q05BQwEAGAABAAAABgAAAAYAAADsYNJFAgQGAgQI");
    // Each end of a contact is stored as the difference from the same end of the contact before,
    // with the sign in the lowest bit. In the second contact, z of VoxelB goes from 4 to 3: -1
    // becomes 1. In the third, x of VoxelA goes from 1 to 65: 64 becomes 128, which takes the two
    // bytes 80 01.
    const std::string two = Codec::Encode(Contacts{One[0], {{1, 2, 3}, {1, 2, 3}}, {{65, 2, 3}, {1, 2, 3}}});
    EXPECT_EQ(two.substr(30), "\0\0\0\0\0\x01\x80\x01\0\0\0\0\0"s);
    const int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    // The step from the least to the greatest int doesn't fit in 32 bits. Within one contact the
    // two are fine, as the list below shows, because VoxelA and VoxelB are counted separately.
    EXPECT_THROW(Codec::Encode(Contacts{{{least, 0, 0}, {}}, {{most, 0, 0}, {}}}), ArgumentOutOfRangeError);
    for (const Contacts& contacts : {Contacts(), One, Seam(60), Contacts{{{least, 0, 0}, {most, 0, 0}}}})
    {
        EXPECT_EQ(Codec::Decode(Codec::Encode(contacts)), contacts);
        EXPECT_EQ(Codec::DecodeBase64(Codec::EncodeBase64(contacts), static_cast<int>(contacts.size())), contacts);
    }
}

TEST(AttachmentContacts, TellWhatIsWrong)
{
    const std::string one(OneBytes), packed = Codec::Encode(Seam(60));
    // The two GZip cases at the end of the list need a compressed body.
    ASSERT_EQ(packed[5], 1);
    const auto with = [](std::string text, std::size_t place, char byte) {
        text[place] = byte;
        return text;
    };
    // Cases made by With carry a matching length and CRC, so that the decoder gets as far as the
    // body. The one with two contacts starts at 2147483647 and then adds 1.
    const std::vector<std::pair<std::string, std::string>> cases{
        {one.substr(0, 23), "CNAC data is shorter than its header."},
        {with(one, 0, 'X'), "CNAC magic is invalid."},
        {With(1, "\x02\x04\x06\x02\x04\x08", 2), "Unsupported CNAC version 2."},
        {with(one, 5, 2), "CNAC compression marker is invalid."},
        {with(one, 6, 25), "Unsupported CNAC header size 25."},
        {with(one, 11, '\xFF'), "CNAC contact count must be between 0 and 33554432."},
        {with(one, 8, 2), "CNAC body length is inconsistent with its contact count."},
        {one.substr(0, 29), "CNAC stored body length does not match the encoded data."},
        {with(one, 20, 0), "CNAC body CRC is invalid."},
        {With(1, "\x02\x04\x06\x02\x04\x08\0"sv), "CNAC body contains trailing data."},
        {With(1, "\x02\x04\x06\x02\x04\x80"sv), "CNAC body ended inside a variable-length integer."},
        {With(1, "\x80\0\x06\x02\x04\x08\0"sv), "CNAC variable-length integer is not canonical."},
        {With(1, "\x80\x80\x80\x80\x10\0\0\0\0\0"sv), "CNAC variable-length integer exceeds UInt32."},
        {With(2, "\xFE\xFF\xFF\xFF\x0F\0\0\0\0\0\x02\0\0\0\0\0"sv),
         "CNAC delta reconstructs a coordinate outside Int32."},
        {with(packed, packed.size() - 8, static_cast<char>(packed[packed.size() - 8] + 1)),
         "CNAC GZip CRC trailer does not match the header."},
        {with(packed, 24, 'X'), "CNAC GZip payload is invalid."}};
    // EXPECT_THROW sees only the type, so the sentence is compared inside and the error thrown on.
    // An error of another type passes the inner catch and fails the test.
    for (const auto& [bytes, sentence] : cases)
        EXPECT_THROW(
            {
                try
                {
                    (void)Codec::Decode(bytes);
                }
                catch (const InvalidDataError& error)
                {
                    EXPECT_EQ(error.Sentence(), sentence);
                    throw;
                }
            },
            InvalidDataError);
    const std::string text = Codec::EncodeBase64(One);
    for (const std::string& damaged : {""s, text + "\n", text + "?", text.substr(4)})
        EXPECT_THROW(Codec::DecodeBase64(damaged, 1), InvalidDataError);
    // The text is sound but holds one contact, not the two that are asked for.
    EXPECT_THROW(Codec::DecodeBase64(text, 2), InvalidDataError);
}

/// Whatever happens to a payload, it gives an error or the same list.
TEST(AttachmentContacts, SurviveDamage)
{
    std::mt19937 random(7);
    const Contacts seam = Seam(12);
    for (const std::string& whole : {Codec::Encode(seam), Codec::Encode(One)})
        for (int i = 0; i < 20000; i++)
        {
            std::string damaged = whole;
            // A new byte may equal the old one, so a payload can come through unharmed; that is
            // why an equal list is accepted.
            for (unsigned hits = 1 + random() % 3; hits > 0; hits--)
                damaged[random() % damaged.size()] = static_cast<char>(random());
            // The new length runs from 0 to just under double; added bytes are zeros.
            if (random() % 4 == 0) damaged.resize(random() % (2 * damaged.size()));
            try
            {
                EXPECT_EQ(Codec::Decode(damaged), Codec::Decode(whole));
            }
            catch (const InvalidDataError&)
            {}
        }
}

TEST(AttachmentContacts, AreReadFromEitherForm)
{
    VoxelAttachmentLink link(1, 1, 2);
    EXPECT_EQ(link.ContactCount() + link.Contacts().size(), 0u);
    link.SetBakedData({}, {}, Seam(3));
    EXPECT_TRUE(link.HasBakeData() && link.IsContactDataDecoded());
    EXPECT_EQ(link.ContactCount(), 9);

    const auto read = [](const std::string& json) { return ReadJson<VoxelAttachmentLink>(json, Json::Authored); };
    // The plain list wins over the encoded fields, whose text and count don't fit it.
    VoxelAttachmentLink plain = read(R"({ "Contacts": [{ "VoxelA": { "X": 1, "Y": 2, "Z": 3 },
        "VoxelB": { "X": 1, "Y": 2, "Z": 4 } }], "EncodedContacts": "unused", "EncodedContactCount": 7 })");
    EXPECT_TRUE(plain.HasLegacyContactData());
    EXPECT_EQ(plain.Contacts(), One);
    EXPECT_TRUE(plain.UpgradeLegacyContactData());
    // The first upgrade has used up the plain list, so a second finds nothing to do.
    EXPECT_FALSE(plain.UpgradeLegacyContactData());
    EXPECT_EQ(plain.Contacts(), One);
    EXPECT_THROW((void)read(R"({ "EncodedContactCount": -1 })").ContactCount(), InvalidDataError);
    EXPECT_THROW((void)read(R"({ "EncodedContactCount": 5 })").Contacts(), InvalidDataError);
}

} // namespace
