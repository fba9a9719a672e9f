#include "engine/data/TypeRegistry.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <set>

namespace Engine
{

namespace
{

/// The keys of all secret members that a document of the type can hold.
class SecretKeys
{
public:
    explicit SecretKeys(const TypeInfo& type) { Visit(type); }

    /// Where the first of them stands at or after `start`, and where it ends; npos when there is none.
    std::pair<std::size_t, std::size_t> Find(std::string_view text, std::size_t start) const
    {
        std::pair first(std::string_view::npos, std::string_view::npos);
        for (const std::string_view key : keys)
            if (const std::size_t found = text.find(key, start); found < first.first)
                first = {found, found + key.size()};
        return first;
    }

private:
    void Visit(const TypeInfo& type)
    {
        if (!visited.insert(&type).second) return;
        for (const Member& member : type.Members())
        {
            if (member.IsSecret)
            {
                keys.insert(member.Key);
                keys.insert(member.FormerKeys.begin(), member.FormerKeys.end());
            }
            Visit(member.Type());
        }
        if (type.HasElement()) Visit(type.Element());
        if (type.Kind() == TypeKind::Pointer && type.Element().IsAbstract())
            for (const TypeInfo* derived : TypeRegistry::Current().Derived(type.Element()))
                Visit(*derived);
    }

    std::set<std::string_view> keys;
    std::set<const TypeInfo*> visited;
};

/// "\\u004b" is a way to write "K", and so to hide a key.
std::string WithPlainLetters(std::string_view text)
{
    std::string plain(text);
    for (std::size_t at = 0; (at = plain.find("\\u00", at)) != std::string::npos; at++)
    {
        unsigned code = 0;
        const char* const digits = plain.data() + at + 4;
        if (plain.size() - at >= 6 && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2 && code < 0x7F &&
            std::isalnum(static_cast<int>(code)))
            plain.replace(at, 6, 1, static_cast<char>(code));
    }
    return plain;
}

std::size_t Skip(std::string_view text, std::size_t start, std::string_view characters)
{
    return std::min(text.find_first_not_of(characters, start), text.size());
}

/// The end of the string that starts here, with the escapes of its quotes where it lies inside another one.
std::size_t EndOfString(std::string_view text, std::size_t start)
{
    const std::size_t opening = Skip(text, start, "\\");
    const std::size_t escapes = opening - start;
    std::size_t backslashes = 0;
    for (std::size_t at = opening + 1; at < text.size(); at++)
    {
        if (text[at] == '"' && (escapes == 0 ? backslashes % 2 == 0 : backslashes <= escapes)) return at + 1;
        backslashes = text[at] == '\\' ? backslashes + 1 : 0;
    }
    return text.size();
}

/// The end of the value that starts here. In doubt it ends late: the text may be broken, or lie inside a string of
/// another text, where quotes are escaped.
std::size_t EndOfValue(std::string_view text, std::size_t start)
{
    const std::size_t opening = Skip(text, start, "\\");
    if (opening == text.size()) return text.size();
    if (text[opening] == '"') return EndOfString(text, start);
    if (text[opening] != '{' && text[opening] != '[') return std::min(text.find_first_of(",}]\n", start), text.size());

    int depth = 0;
    for (std::size_t at = opening; at < text.size();)
    {
        const std::size_t sign = Skip(text, at, "\\");
        const char c = sign < text.size() ? text[sign] : '\0';
        if (c == '{' || c == '[') depth++;
        if ((c == '}' || c == ']') && --depth == 0) return sign + 1;
        at = c == '"' ? EndOfString(text, at) : sign + 1;
    }
    return text.size();
}

} // namespace

std::string Redacted(std::string_view text, const TypeInfo& type)
{
    const SecretKeys keys(type);
    const std::string plain = WithPlainLetters(text);
    const std::string_view rest = plain;
    std::string result;
    std::size_t copied = 0;
    for (;;)
    {
        const auto [found, end] = keys.Find(rest, copied);
        if (found == std::string_view::npos) break;
        const std::size_t value = Skip(rest, Skip(rest, end, "\\\"'"), " \t\r\n:=");
        result += rest.substr(copied, value - copied);
        result += "\"***\"";
        copied = EndOfValue(rest, value);
    }
    return result += rest.substr(copied);
}

} // namespace Engine
