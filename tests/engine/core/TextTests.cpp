/*
 * Checks the conversions between numbers and text, the filling of patterns, the handling of UTF-8
 * and the names of classes. Most tests are tables or short lists of inputs with the exact result
 * beside them, so a change of format shows up as a changed row. Input that can't be understood has
 * a defined result too: no number, a pattern left as written, or replacement characters.
 */
#include "engine/core/ClassName.h"
#include "engine/core/Text.h"

#include <gtest/gtest.h>
#include <limits>
#include <memory>

namespace Engine
{

namespace
{

TEST(Text, NumbersReadBackEqual)
{
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(0.1), "0.1");
    EXPECT_EQ(ToText(100000.0), "100000");
    EXPECT_EQ(ToText(-std::numeric_limits<double>::infinity()), "-Infinity");
    // A std::uint8_t is a character type to the language, so a careless conversion would give "A"
    // here.
    EXPECT_EQ(ToText(std::uint8_t{65}), "65");
    for (const double number : {1.0 / 3, 5e-324, 1.7976931348623157e308, -123456789.123456789})
        EXPECT_EQ(ParseNumber<double>(ToText(number)), number);
    EXPECT_EQ(ParseNumber<int>("-12"), -12);
    // The whole text has to be a number: blanks, a comma or a fraction spoil it, and 2147483648 is
    // one above the largest int.
    for (const char* bad : {"", " 1", "1 ", "1,5", "2147483648", "0x1", "1.5"})
        EXPECT_EQ(ParseNumber<int>(bad), std::nullopt) << bad;
}

TEST(Text, FillsPatterns)
{
    // Halves round away from zero, as -2.5 to "-3". The double 2.675 lies slightly below its
    // decimal form and still has to give "2.68", so rounding goes by the shortest decimal digits.
    // A result of zero loses its minus, as -0.04 does. Patterns that are malformed or ask for an
    // absent value come back unchanged.
    struct
    {
        const char* Pattern;
        PatternValue Value;
        const char* Text;
    } cases[] = {
        {"{0}", 0.1f, "0.1"},
        {"{0:00}:{0:00}", 7, "07:07"},
        {"{0:0.##}", 2.675, "2.68"},
        {"{0:0.##}", 3, "3"},
        {"{0:0.0}", 9.96, "10.0"},
        {"{0:0.00}", 0.005, "0.01"},
        {"{0:0.00}", 0.0049, "0.00"},
        {"{0:0.0}", -0.04, "0.0"},
        {"{0:0}", -2.5, "-3"},
        {"{0:0}", 0.5, "1"},
        {"{0:0}", 0.05, "0"},
        {"{0:####.##}", 0.5, ".5"},
        {"{0:#,0}", 1234567, "1,234,567"},
        {"{0:#,0}", 999, "999"},
        {"{0:#,0}", -1e15, "-1,000,000,000,000,000"},
        {"{0:#,0}", 1e18, "1,000,000,000,000,000,000"},
        {"{0:#,0}", std::numeric_limits<std::int64_t>::min(), "-9,223,372,036,854,775,808"},
        {"{0:0.0}", std::numeric_limits<float>::quiet_NaN(), "NaN"},
        {"{0:00}", "text", "text"},
        {"{0} {0|chest|chests}", 1, "1 chest"},
        {"{0} {0|chest|chests}", 0, "0 chests"},
        {"{{{0}}}", 5, "{5}"},
        {"{0", 5, "{0"},
        {"0}", 5, "0}"},
        {"{1}", 5, "{1}"},
        {"{}", 5, "{}"},
        {"{-1}", 5, "{-1}"},
        {"{0:0.0.0}", 5, "{0:0.0.0}"},
        {"{0:x}", 5, "{0:x}"},
        {"{0|chest}", 5, "{0|chest}"},
    };

    for (const auto& [pattern, value, text] : cases)
        EXPECT_EQ(FillPattern(pattern, value), text) << pattern;

    // The braces in the name must survive: a value that was filled in is not searched for places
    // again.
    const PatternValue name = "Kurt {0}";
    const auto find = [&](std::string_view key) { return key == "player" ? &name : nullptr; };
    EXPECT_EQ(TryFillPattern("Go, {player}!", find), "Go, Kurt {0}!");
    EXPECT_EQ(TryFillPattern("Go, {enemy}!", find), std::nullopt);
}

TEST(Text, SurvivesAnyBytes)
{
    // Each byte that belongs to no valid character becomes one U+FFFD, so the three bytes ED A0 80
    // give three of them. The emoji takes two units in UTF-16.
    struct
    {
        const char* Text;
        std::u16string Units;
    } cases[] = {
        {"aä€😀", u"aä€😀"},
        {"\xC0\x80", u"\uFFFD\uFFFD"},             // too long a form
        {"\xED\xA0\x80!", u"\uFFFD\uFFFD\uFFFD!"}, // half of a pair
        {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"},
        {"\xE2\x82", u"\uFFFD\uFFFD"}, // cut off
    };

    for (const auto& [text, units] : cases)
        EXPECT_EQ(ToUtf16(text), units) << text;
}

TEST(Text, ComparesAndTrimsInAllScripts)
{
    EXPECT_EQ(Trim("\t\u00A0 Ä b\u3000\n"), "Ä b");
    EXPECT_EQ(Trim(" \u2003 "), "");
    EXPECT_TRUE(HasControlCharacters("a\tb"));
    // U+0085 is a control character beyond ASCII. In the last check Ä ends with the byte 0x84, so
    // the test must go by characters, not bytes.
    EXPECT_TRUE(HasControlCharacters("a\u0085"));
    EXPECT_FALSE(HasControlCharacters("Ää €"));
    EXPECT_TRUE(EqualsIgnoringCase("ÄRGER Жук", "ärger жУК"));
    EXPECT_FALSE(EqualsIgnoringCase("you", "your"));
    EXPECT_EQ(ToLower("ÉCLAIR"), "éclair");
}

struct Vehicle
{
    // The virtual destructor makes the class polymorphic; without it typeid would give the static
    // type and not that of the object.
    virtual ~Vehicle() = default;
};

template <class T>
struct Tank : Vehicle
{};

TEST(ClassName, IsThatOfTheObjectItself)
{
    const std::unique_ptr<Vehicle> tank = std::make_unique<Tank<std::string>>();
    EXPECT_EQ(ShortClassName(*tank), "Tank");
    EXPECT_EQ(ShortClassName(Vehicle()), "Vehicle");
    EXPECT_EQ(FullClassName(typeid(PatternValue)), "Engine::PatternValue");
}

} // namespace
} // namespace Engine
