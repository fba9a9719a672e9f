/*
 * Writes and reads numbers, fills patterns with values, and handles UTF-8 character by character.
 * TakeCharacter and AppendCharacter carry the functions for case, trimming and UTF-16: the first
 * shortens a view by at least one byte, so loops over it end. TryFillPattern passes each
 * placeholder to FillPlaceholder, which reads the format with NumberFormat and lays out the
 * written digits with Decimal.
 */
#include "engine/core/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fmt/format.h>
#include <locale.h>
#include <wctype.h>

namespace Engine
{

namespace
{

constexpr char32_t Replacement = 0xFFFD;

/// Letters of all scripts, whatever the user's settings.
locale_t AllLetters()
{
    // Made once and kept until the program ends.
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

char32_t ToLower(char32_t character)
{
    return towlower_l(static_cast<wint_t>(character), AllLetters());
}

char32_t ToUpper(char32_t character)
{
    return towupper_l(static_cast<wint_t>(character), AllLetters());
}

// The result may differ from the text in bytes, so the reserved size is only an estimate. Broken
// bytes come out as Replacement.
std::string Convert(std::string_view text, char32_t (*convert)(char32_t))
{
    std::string result;
    result.reserve(text.size());
    while (!text.empty())
        AppendCharacter(result, convert(TakeCharacter(text)));
    return result;
}

bool IsWhiteSpace(char32_t c)
{
    return (c >= 9 && c <= 13) || c == ' ' || c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) ||
           c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

bool IsControl(char32_t c)
{
    // Needs whole characters: the bytes 80 to 9F also occur inside other letters in UTF-8.
    return c < 0x20 || (c >= 0x7F && c < 0xA0);
}

/// What a pattern such as "#,0.0#" asks for.
struct NumberFormat
{
    // Whole is the least number of digits before the point. "#,0.0#" gives 1, 1 and 2, and is
    // grouped.
    int Whole = 0, LeastDecimals = 0, MostDecimals = 0;
    bool IsGrouped = false;

    static std::optional<NumberFormat> Parse(std::string_view text)
    {
        if (text.empty() || text.find_first_not_of("0#,.") != std::string_view::npos) return std::nullopt;
        const std::size_t point = std::min(text.find('.'), text.size());
        // Without a point, `point` is the size, and the decimals are empty.
        const std::string_view whole = text.substr(0, point), decimals = text.substr(std::min(point + 1, text.size()));
        if (decimals.find_first_of(".,") != std::string_view::npos) return std::nullopt;

        NumberFormat format;
        // Each # before the first 0 demands no digit: "#,000" gives 3, and "#" gives 0, which
        // writes nothing before the point for 0.
        const std::size_t firstZero = std::min(whole.find('0'), whole.size());
        format.Whole =
            static_cast<int>(std::ranges::count_if(whole.substr(firstZero), [](char c) { return c != ','; }));
        format.IsGrouped = whole.find(',') != std::string_view::npos;
        // Without a 0, rfind gives npos, and adding 1 wraps it to 0.
        format.LeastDecimals = static_cast<int>(decimals.rfind('0') + 1);
        format.MostDecimals = static_cast<int>(decimals.size());
        return format;
    }
};

/// A number as people write it: the digits, and how many of them stand before the point.
class Decimal
{
public:
    /// Reads what ToText has written of a finite number.
    explicit Decimal(std::string_view text)
    {
        isNegative = text.starts_with('-');
        if (isNegative) text.remove_prefix(1);
        if (const std::size_t e = text.find('e'); e != std::string_view::npos)
        {
            // from_chars refuses a plus sign, so it is stepped over. "1.5e+20" gives the digits 15
            // and, with the 1 added below, 21 places before the point; "1e-07" gives -6.
            std::from_chars(text.data() + e + (text[e + 1] == '+' ? 2 : 1), text.data() + text.size(), whole);
            text = text.substr(0, e);
        }
        whole += static_cast<int>(std::min(text.find('.'), text.size()));
        std::ranges::copy_if(text, std::back_inserter(digits), [](char c) { return c != '.'; });
    }

    std::string Format(const NumberFormat& format)
    {
        Round(format.MostDecimals);
        // The sign is chosen after rounding, so -0.001 with "0.0" becomes "0.0" and not "-0.0".
        std::string text(isNegative && digits.find_first_not_of('0') != std::string::npos ? "-" : "");
        // Starts further left when the pattern wants more digits: 7 with "000" begins at place -2
        // and gives "007".
        const int first = std::min(FirstDigit(), whole - format.Whole);
        for (int place = first; place < whole; place++)
        {
            text += Digit(place);
            // A comma follows when the digits left before the point are a multiple of three: in
            // 1234 that is after the 1.
            if (format.IsGrouped && place + 1 < whole && (whole - place - 1) % 3 == 0) text += ',';
        }

        int decimals = format.MostDecimals;
        // Drops zeros at the end, but keeps the decimals that the pattern demands.
        while (decimals > format.LeastDecimals && Digit(whole + decimals - 1) == '0')
            decimals--;
        if (decimals > 0) text += '.';
        for (int place = whole; place < whole + decimals; place++)
            text += Digit(place);
        return text;
    }

private:
    char Digit(int place) const
    {
        // Places on either side of the stored digits count as zeros; padding and large exponents
        // rely on it.
        return place >= 0 && place < static_cast<int>(digits.size()) ? digits[static_cast<std::size_t>(place)] : '0';
    }

    /// The first one before the point that isn't a leading zero.
    int FirstDigit() const
    {
        int place = std::min(0, whole);
        while (place < whole && Digit(place) == '0')
            place++;
        return place;
    }

    // Rounds halves away from zero by the written digits: 1.005 to two decimals gives 1.01,
    // although the nearest double lies slightly below 1.005.
    void Round(int decimals)
    {
        const int kept = whole + decimals;
        if (kept >= static_cast<int>(digits.size())) return;
        const bool up = Digit(kept) >= '5';
        digits.resize(static_cast<std::size_t>(std::max(kept, 0)));
        if (!up) return;
        std::size_t place = digits.size();
        // Carries through nines: 9.99 to one decimal leaves 99, which turns to 00, gets a 1 in
        // front and has its point moved, giving 10.0.
        while (place > 0 && digits[place - 1] == '9')
            digits[--place] = '0';
        if (place > 0)
            digits[place - 1]++;
        else
        {
            digits.insert(digits.begin(), '1');
            whole = kept < 0 ? 1 - decimals : whole + 1;
        }
    }

    std::string digits;
    // May be negative or exceed the number of digits; Digit supplies the zeros between.
    int whole = 0;
    bool isNegative = false;
};

/// What stands between two braces: `name`, `name:format` or `name|one|many`.
bool FillPlaceholder(std::string_view placeholder, const PatternLookup& find, std::string& text)
{
    const std::size_t end = std::min(placeholder.find_first_of(":|"), placeholder.size());
    const PatternValue* value = find(placeholder.substr(0, end));
    if (!value) return false;
    if (end == placeholder.size())
    {
        text += value->Text();
        return true;
    }

    const std::string_view rest = placeholder.substr(end + 1);
    if (placeholder[end] == '|')
    {
        // Only the first bar divides, so the form for many may contain bars itself.
        const std::size_t middle = rest.find('|');
        if (middle == std::string_view::npos) return false;
        text += value->Text() == "1" ? rest.substr(0, middle) : rest.substr(middle + 1);
        return true;
    }

    const std::optional<NumberFormat> format = NumberFormat::Parse(rest);
    if (!format) return false;
    const bool isFinite = value->IsNumber() && value->Text().find_first_of("Na") == std::string::npos;
    text += isFinite ? Decimal(value->Text()).Format(*format) : value->Text();
    return true;
}

} // namespace

template <Number T>
std::string ToText(T number)
{
    if constexpr (std::is_floating_point_v<T>)
    {
        // fmt itself would write "nan" and "inf".
        if (std::isnan(number)) return "NaN";
        if (std::isinf(number)) return number < 0 ? "-Infinity" : "Infinity";
    }
    // For floating point these are the shortest digits that read back as the same number.
    return fmt::format("{}", number);
}

template <Number T>
std::optional<T> ParseNumber(std::string_view text)
{
    T number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number: "12px", " 12" and an empty text give nothing.
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

// The templates are defined in this file, so other files can link only to the types listed here.
#define ENGINE_NUMBER(T)                                                                                               \
    template std::string ToText(T);                                                                                    \
    template std::optional<T> ParseNumber(std::string_view)
ENGINE_NUMBER(signed char);
ENGINE_NUMBER(unsigned char);
ENGINE_NUMBER(short);
ENGINE_NUMBER(unsigned short);
ENGINE_NUMBER(int);
ENGINE_NUMBER(unsigned);
ENGINE_NUMBER(long);
ENGINE_NUMBER(unsigned long);
ENGINE_NUMBER(long long);
ENGINE_NUMBER(unsigned long long);
ENGINE_NUMBER(float);
ENGINE_NUMBER(double);
#undef ENGINE_NUMBER

// One bad placeholder or stray brace gives up the whole text; nothing half filled is returned.
std::optional<std::string> TryFillPattern(std::string_view pattern, const PatternLookup& find)
{
    std::string text;
    while (!pattern.empty())
    {
        const std::size_t brace = std::min(pattern.find_first_of("{}"), pattern.size());
        text += pattern.substr(0, brace);
        pattern.remove_prefix(brace);
        if (pattern.empty()) break;
        // Doubled braces stand for one: "{{a}}" gives "{a}".
        if (pattern.starts_with("{{") || pattern.starts_with("}}"))
        {
            text += pattern[0];
            pattern.remove_prefix(2);
            continue;
        }
        const std::size_t end = pattern.find('}');
        // The end is 0 for a closing brace that nothing opened, and npos for an opening one that
        // is never closed.
        if (end == 0 || end == std::string_view::npos) return std::nullopt;
        if (!FillPlaceholder(pattern.substr(1, end - 1), find, text)) return std::nullopt;
        pattern.remove_prefix(end + 1);
    }
    return text;
}

// The text must not be empty. A bad sequence costs one byte and gives Replacement, so the bytes C3
// 41 give that and then an A.
char32_t TakeCharacter(std::string_view& text)
{
    // Past the end this gives 0, which can't continue a character, so a sequence cut short is
    // found unsound.
    const auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    const unsigned first = byte(0);
    // Length 0 marks bytes that can't begin a character: 80 to BF continue one, C0 and C1 begin
    // only overlong forms, and F5 upwards lies beyond 10FFFF.
    const std::size_t length = first < 0x80   ? 1
                               : first < 0xC2 ? 0
                               : first < 0xE0 ? 2
                               : first < 0xF0 ? 3
                               : first < 0xF5 ? 4
                                              : 0;
    // The mask removes the length bits, leaving five, four or three bits of the character. C3 A9
    // gives 3, then 3 << 6 | 0x29, which is E9.
    char32_t character = length < 2 ? first : first & (0x7F >> length);
    bool isSound = length > 0;
    for (std::size_t i = 1; i < length; i++)
    {
        isSound = isSound && (byte(i) & 0xC0) == 0x80;
        character = character << 6 | (byte(i) & 0x3F);
    }

    // Overlong forms of two bytes were already refused by their first byte.
    const bool isTooLong = (length == 3 && character < 0x800) || (length == 4 && character < 0x10000);
    const bool isSurrogate = character >= 0xD800 && character < 0xE000;
    if (!isSound || isTooLong || isSurrogate || character > 0x10FFFF)
    {
        text.remove_prefix(1);
        return Replacement;
    }
    text.remove_prefix(length);
    return character;
}

void AppendCharacter(std::string& text, char32_t c)
{
    const auto rest = [&](int shift) { text += static_cast<char>(0x80 | (c >> shift & 0x3F)); };
    // `rest` holds `c` by reference, so it writes the replaced character too.
    if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = Replacement;
    if (c < 0x80)
        text += static_cast<char>(c);
    else if (c < 0x800)
        text += static_cast<char>(0xC0 | c >> 6), rest(0);
    else if (c < 0x10000)
        text += static_cast<char>(0xE0 | c >> 12), rest(6), rest(0);
    else
        text += static_cast<char>(0xF0 | c >> 18), rest(12), rest(6), rest(0);
}

std::u16string ToUtf16(std::string_view text)
{
    std::u16string units;
    // Enough for all: no character takes more units than it had bytes.
    units.reserve(text.size());
    while (!text.empty())
    {
        const char32_t character = TakeCharacter(text);
        if (character < 0x10000)
            units += static_cast<char16_t>(character);
        else
        {
            // D7C0 is D800 less the 40 that 10000 >> 10 would add. 1F600 gives D83D and DE00.
            units += static_cast<char16_t>(0xD7C0 + (character >> 10));
            units += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
        }
    }
    return units;
}

// Goes forward only, since a white space may take several bytes: `end` moves behind each other
// character. The result is a view into the same text.
std::string_view Trim(std::string_view text)
{
    const char* end = text.data();
    const char* start = nullptr;
    for (std::string_view rest = text; !rest.empty();)
    {
        const char* place = rest.data();
        if (IsWhiteSpace(TakeCharacter(rest))) continue;
        if (!start) start = place;
        end = rest.data();
    }
    return start ? std::string_view(start, end) : std::string_view();
}

bool HasControlCharacters(std::string_view text)
{
    while (!text.empty())
        if (IsControl(TakeCharacter(text))) return true;
    return false;
}

std::string ToLower(std::string_view text)
{
    // The parameter type of Convert picks the overload for one character.
    return Convert(text, ToLower);
}

// Lengths aren't compared first, because the two cases of a letter may differ in bytes.
bool EqualsIgnoringCase(std::string_view a, std::string_view b)
{
    while (!a.empty() && !b.empty())
        if (ToUpper(TakeCharacter(a)) != ToUpper(TakeCharacter(b))) return false;
    return a.empty() && b.empty();
}

} // namespace Engine
