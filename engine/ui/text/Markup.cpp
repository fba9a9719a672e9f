/*
 * Splits a marked-up text into spans of equal look. Reader walks from one opening bracket to the
 * next, adds the plain text before it to the spans and lets Take apply the tag to its state: a
 * count for bold, stacks for colours and sizes, one value for opacity. Each new span copies that
 * state; a refused tag is added as ordinary text.
 */
#include "engine/ui/text/Markup.h"

#include "engine/core/Text.h"
#include "engine/data/TextContent.h"
#include "engine/ui/internal/Fonts.h"

#include <charconv>

namespace Engine
{

namespace
{

std::optional<std::uint32_t> ReadHex(std::string_view text, std::size_t digits)
{
    std::uint32_t number = 0;
    if (text.size() != digits + 1 || !text.starts_with('#')) return std::nullopt;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), number, 16);
    // The digits must run to the very end, so "#12g456" is refused rather than read as 0x12.
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

std::optional<Color> ReadColor(std::string_view text)
{
    std::optional<std::uint32_t> number = ReadHex(text, 8);
    // Six digits get full opacity appended: #ff8000 becomes 0xff8000ff.
    if (const std::optional<std::uint32_t> opaque = ReadHex(text, 6)) number = *opaque << 8 | 0xff;
    if (!number) return std::nullopt;
    const auto part = [&](int shift) { return static_cast<float>(*number >> shift & 0xff) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}

class Reader
{
public:
    std::vector<TextSpan> Read(std::string_view text)
    {
        while (!text.empty())
        {
            const std::size_t start = text.find('<');
            Add(text.substr(0, start));
            if (start == std::string_view::npos) break;
            text.remove_prefix(start);
            const std::size_t end = text.find('>');
            const bool isTag = end != std::string_view::npos && Take(text.substr(1, end - 1));
            // Only the bracket itself becomes text and the search resumes right behind it, so a
            // tag that begins before the next closing bracket is still found.
            if (!isTag) Add("<");
            text.remove_prefix(isTag ? end + 1 : 1);
        }
        if (spans.empty()) spans.emplace_back();
        return std::move(spans);
    }

private:
    void Add(std::string_view text)
    {
        if (text.empty()) return;
        if (spans.empty() || !IsLike(spans.back())) spans.push_back(Looking(""));
        // PlainBracket turns into a bracket only here, after the search for tags, so it can't open
        // one.
        for (const char c : text)
            spans.back().Text += c == TextContent::PlainBracket ? '<' : c;
    }

    bool IsLike(const TextSpan& span) const { return span == Looking(span.Text); }

    TextSpan Looking(std::string text) const
    {
        return {.Text = std::move(text),
                .Size = sizes.empty() ? 1 : sizes.back(),
                .IsBold = bold > 0,
                .Color = colors.empty() ? std::nullopt : std::optional(colors.back()),
                .Alpha = alpha};
    }

    bool Take(std::string_view tag)
    {
        if (tag == "b") return ++bold;
        // Without an open bold the closing tag is refused and stays in the text. Openings are
        // counted, so nested ones need as many closings.
        if (tag == "/b") return bold > 0 && bold--;
        if (tag == "/color") return Drop(colors);
        if (tag == "/size") return Drop(sizes);
        const std::size_t equals = tag.find('=');
        if (equals == std::string_view::npos) return false;
        const std::string_view name = tag.substr(0, equals), value = tag.substr(equals + 1);
        if (name == "color") return Push(colors, ReadColor(value));
        if (name == "size") return Push(sizes, ReadShare(value));
        if (name == "alpha") return SetAlpha(ReadHex(value, 2));
        return name == "icon" && AddIcon(value);
    }

    template <class T>
    static bool Push(std::vector<T>& values, std::optional<T> value)
    {
        if (value) values.push_back(*value);
        return value.has_value();
    }

    template <class T>
    static bool Drop(std::vector<T>& values)
    {
        if (values.empty()) return false;
        values.pop_back();
        return true;
    }

    static std::optional<float> ReadShare(std::string_view text)
    {
        if (!text.ends_with('%')) return std::nullopt;
        const std::optional<float> percents = ParseNumber<float>(text.substr(0, text.size() - 1));
        // 80% gives 0.8. Nested shares aren't multiplied, as Looking takes the last one: 50%
        // inside 80% is 0.5.
        return percents && *percents > 0 && *percents <= 1000 ? std::optional(*percents / 100) : std::nullopt;
    }

    bool SetAlpha(std::optional<std::uint32_t> value)
    {
        if (value) alpha = static_cast<float>(*value) / 255;
        return value.has_value();
    }

    bool AddIcon(std::string_view name)
    {
        if (!Fonts::Current().FindIcon(std::string(name)).File) return false;
        // Pushed directly, not through Add, so that an icon gets a span of its own; the object
        // replacement character holds its place in the text.
        spans.push_back(Looking("\uFFFC"));
        spans.back().Icon = name;
        return true;
    }

    std::vector<TextSpan> spans;
    std::vector<Color> colors;
    std::vector<float> sizes;
    int bold = 0;
    float alpha = 1;
};

} // namespace

std::vector<TextSpan> ReadMarkup(std::string_view text)
{
    return Reader().Read(text);
}

} // namespace Engine
