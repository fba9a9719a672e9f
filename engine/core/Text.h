#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

namespace Engine
{

// Texts are UTF-8 throughout. Numbers are written and read alike in every language and country.

template <class T>
concept Number = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;

/// The shortest text that reads back equal: 0.1, 100000, 1e+20, NaN, -Infinity.
template <Number T>
std::string ToText(T number);

/// Nothing unless the whole text is a number that fits into T.
template <Number T>
std::optional<T> ParseNumber(std::string_view text);

// ---- Patterns

/// A number or a text that stands for a placeholder.
class PatternValue
{
public:
    template <Number T>
    PatternValue(T number) : text(ToText(number)), isNumber(true)
    {}

    PatternValue(std::same_as<bool> auto value) : text(value ? "True" : "False") {}

    PatternValue(std::string text) : text(std::move(text)) {}

    PatternValue(const char* text) : text(text) {}

    const std::string& Text() const { return text; }

    bool IsNumber() const { return isNumber; }

private:
    std::string text;
    bool isNumber = false;
};

/// Finds the value of a placeholder by its name or number; null when there is none.
using PatternLookup = std::function<const PatternValue*(std::string_view name)>;

/// Fills an authored pattern; nothing when the pattern is bad or names a value that doesn't exist.
///
/// | placeholder | 7.25 | 1234567 |
/// | --- | --- | --- |
/// | {0} or {name} | 7.25 | 1234567 |
/// | {0:00} | 07 | 1234567 |
/// | {0:0.0} | 7.3 | 1234567.0 |
/// | {0:0.###} | 7.25 | 1234567 |
/// | {0:#,0} | 7 | 1,234,567 |
/// | {0|chest|chests} | chests | chests; the first for 1 alone |
///
/// Halves are rounded away from zero. {{ and }} stand for the braces themselves.
std::optional<std::string> TryFillPattern(std::string_view pattern, const PatternLookup& find);

/// FillPattern("{0:00}:{1:00}", minutes, seconds). A bad pattern is returned as it stands.
template <class... Values>
std::string FillPattern(std::string_view pattern, const Values&... values)
{
    const std::array<PatternValue, sizeof...(Values)> list{PatternValue(values)...};
    return TryFillPattern(pattern,
                          [&](std::string_view name) {
                              const std::optional<std::size_t> index = ParseNumber<std::size_t>(name);
                              return index && *index < list.size() ? &list[*index] : nullptr;
                          })
        .value_or(std::string(pattern));
}

// ---- Characters

/// Takes the first character off a text that isn't empty. Damaged bytes become U+FFFD.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

std::u16string ToUtf16(std::string_view text);

/// Without white space of any script at both ends.
std::string_view Trim(std::string_view text);

/// Line breaks and tabs are control characters too.
bool HasControlCharacters(std::string_view text);

/// Letter by letter, in all scripts; a letter that would become two stays as it is.
std::string ToLower(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

} // namespace Engine
