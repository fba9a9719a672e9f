#include "engine/data/JsonReader.h"

#include <algorithm>
#include <fmt/format.h>
#include <ranges>

namespace Engine
{

namespace
{

/// Walks through a text that is known to be valid, comments included, and skips what isn't asked for.
class TextWalker
{
public:
    explicit TextWalker(std::string_view text) : text(text) { SkipSpace(); }

    std::size_t Position() const { return at; }

    /// To the start of a member's value, which stands behind its key. False when there is none.
    bool EnterMember(std::string_view key, std::size_t& keyPosition)
    {
        if (Now() != '{') return false;
        std::size_t found = 0; // of several with the same key, the last one counts
        for (Next(); Now() == '"'; SkipComma())
        {
            const std::size_t start = at;
            const bool isIt = ReadString() == key;
            SkipSpace();
            Next(); // the colon
            if (isIt)
            {
                found = at;
                keyPosition = start;
            }
            SkipValue();
        }
        if (found == 0) return false;
        at = found;
        return true;
    }

    bool EnterElement(std::size_t index)
    {
        if (Now() != '[') return false;
        for (Next(); Now() != ']' && at < text.size(); SkipComma(), index--)
        {
            if (index == 0) return true;
            SkipValue();
        }
        return false;
    }

private:
    char Now() const { return at < text.size() ? text[at] : '\0'; }

    void Next()
    {
        at++;
        SkipSpace();
    }

    void SkipComma()
    {
        SkipSpace();
        if (Now() == ',') Next();
    }

    void SkipSpace()
    {
        while (at < text.size())
        {
            if (text.substr(at, 2) == "//")
                at = std::min(text.find('\n', at), text.size());
            else if (text.substr(at, 2) == "/*")
                at = std::min(text.find("*/", at + 2), text.size() - 2) + 2;
            else if (std::string_view(" \t\r\n").contains(text[at]))
                at++;
            else
                return;
        }
    }

    /// With its escapes resolved, as far as keys have any.
    std::string ReadString()
    {
        const std::size_t start = at;
        SkipString();
        const std::string_view token = text.substr(start, at - start);
        if (!token.contains('\\')) return std::string(token.substr(1, token.size() - 2));
        return ParseTree(token).as_string().c_str();
    }

    void SkipString()
    {
        for (at++; at < text.size() && text[at] != '"'; at++)
            if (text[at] == '\\') at++;
        at++;
    }

    void SkipValue()
    {
        int depth = 0;
        do
        {
            const char c = Now();
            if (c == '"')
                SkipString();
            else
            {
                if (c == '{' || c == '[') depth++;
                if (c == '}' || c == ']') depth--;
                at++;
            }
            SkipSpace();
        } while (at < text.size() && (depth > 0 || !std::string_view(",}]").contains(text[at])));
    }

    std::string_view text;
    std::size_t at = 0;
};

} // namespace

TextPlace PlaceAt(std::string_view text, std::size_t offset)
{
    const std::string_view before = text.substr(0, std::min(offset, text.size()));
    const std::size_t lineStart = before.rfind('\n') + 1; // 0 for the first line
    return {static_cast<int>(std::ranges::count(before, '\n')) + 1, static_cast<int>(before.size() - lineStart) + 1};
}

TextPlace FindPlace(std::string_view text, const JsonStep* last)
{
    std::vector<const JsonStep*> steps;
    for (const JsonStep* step = last; step; step = step->Outer)
        if (!step->IsImplied) steps.push_back(step);

    TextWalker walker(text);
    std::size_t place = walker.Position();
    for (const JsonStep* step : std::views::reverse(steps))
    {
        if (!step->Key.data())
        {
            if (!walker.EnterElement(step->Index)) break;
            place = walker.Position();
        }
        else if (!walker.EnterMember(step->Key, place))
            break;
    }
    return PlaceAt(text, place);
}

std::string JsonStep::Path(const JsonStep* last, const JsonStep* first)
{
    if (last == first) return {};
    const std::string outer = Path(last->Outer, first);
    if (!last->Key.data()) return fmt::format("{}[{}]", outer, last->Index);
    return outer.empty() ? std::string(last->Key) : fmt::format("{}.{}", outer, last->Key);
}

} // namespace Engine
