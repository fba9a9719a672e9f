#include "engine/data/JsonPlaces.h"

#include "engine/data/JsonReader.h"

#include <algorithm>
#include <fmt/format.h>
#include <ranges>

namespace Engine
{

/// Walks through a text that is known to be valid, comments included.
class JsonWalker
{
public:
    explicit JsonWalker(std::string_view text) : text(text) { SkipSpace(); }

    JsonPlaces::Value ReadValue()
    {
        JsonPlaces::Value value{.Start = at};
        if (Now() == '{')
            ReadMembers(value);
        else if (Now() == '[')
            ReadElements(value);
        else if (Now() == '"')
            SkipString();
        else
            at = std::min(text.find_first_of(",}] \t\r\n/", at + 1), text.size());
        SkipSpace();
        return value;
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
        if (Now() == ',') Next();
    }

    void ReadMembers(JsonPlaces::Value& object)
    {
        for (Next(); Now() == '"'; SkipComma())
        {
            const std::size_t start = at;
            std::string key = ReadString();
            SkipSpace();
            Next(); // the colon
            JsonPlaces::Value member = ReadValue();
            member.Start = start;
            object.Members.insert_or_assign(std::move(key), std::move(member)); // of equal keys the last one counts
        }
        at++;
    }

    void ReadElements(JsonPlaces::Value& list)
    {
        for (Next(); Now() != ']' && at < text.size(); SkipComma())
            list.Elements.push_back(ReadValue());
        at++;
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

    std::string_view text;
    std::size_t at = 0;
};

TextPlace PlaceAt(std::string_view text, std::size_t offset)
{
    const std::string_view before = text.substr(0, std::min(offset, text.size()));
    const std::size_t lineStart = before.rfind('\n') + 1; // 0 for the first line
    return {static_cast<int>(std::ranges::count(before, '\n')) + 1, static_cast<int>(before.size() - lineStart) + 1};
}

JsonPlaces::JsonPlaces(std::string_view text) : lines{0}, top(JsonWalker(text).ReadValue())
{
    for (std::size_t end = text.find('\n'); end != text.npos; end = text.find('\n', end + 1))
        lines.push_back(end + 1);
}

TextPlace JsonPlaces::Find(const JsonStep* last) const
{
    std::vector<const JsonStep*> steps;
    for (const JsonStep* step = last; step; step = step->Outer)
        if (!step->IsImplied) steps.push_back(step);

    const Value* value = &top;
    for (const JsonStep* step : std::views::reverse(steps))
    {
        const Value* const inner = value->Inner(*step);
        if (!inner) break;
        value = inner;
    }
    const auto line = std::ranges::upper_bound(lines, value->Start) - 1;
    return {static_cast<int>(line - lines.begin()) + 1, static_cast<int>(value->Start - *line) + 1};
}

const JsonPlaces::Value* JsonPlaces::Value::Inner(const JsonStep& step) const
{
    if (!step.Key.data()) return step.Index < Elements.size() ? &Elements[step.Index] : nullptr;
    const auto member = Members.find(step.Key);
    return member == Members.end() ? nullptr : &member->second;
}

std::string JsonStep::Path(const JsonStep* last, const JsonStep* first)
{
    if (last == first) return {};
    const std::string outer = Path(last->Outer, first);
    if (!last->Key.data()) return fmt::format("{}[{}]", outer, last->Index);
    return outer.empty() ? std::string(last->Key) : fmt::format("{}.{}", outer, last->Key);
}

} // namespace Engine
