#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// One step from a document's top to a value: into a member or an element. The steps lie on the reader's stack and
/// become a text only when something is wrong.
struct JsonStep
{
    const JsonStep* Outer = nullptr;
    std::string_view Key;
    std::size_t Index = 0;  // where there is no key
    bool IsImplied = false; // the text leaves this key out: "Text": "Play" sets a member of Text

    /// "Entries[0].BaseHealth"; from below `first`, if that is given.
    static std::string Path(const JsonStep* last, const JsonStep* first = nullptr);
};

/// Line and column, from 1.
struct TextPlace
{
    int Line = 0, Column = 0;
};

TextPlace PlaceAt(std::string_view text, std::size_t offset);

/// Where everything stands in a text that has been parsed. It walks through the text once, however many ask.
class JsonPlaces
{
public:
    explicit JsonPlaces(std::string_view text);

    /// The value at the end of the steps; for a member, its key. The nearest place above when there is no such value.
    TextPlace Find(const JsonStep* last) const;

private:
    friend class JsonWalker;

    struct Value
    {
        std::size_t Start = 0;
        std::map<std::string, Value, std::less<>> Members;
        std::vector<Value> Elements;

        const Value* Inner(const JsonStep& step) const;
    };

    std::vector<std::size_t> lines; // where they start
    Value top;
};

} // namespace Engine
