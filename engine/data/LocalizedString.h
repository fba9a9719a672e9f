#pragma once

#include "engine/core/Text.h"
#include "engine/data/Marks.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Engine
{

struct LocalizedString;

/// Changes what is put into a text, such as players' names, so that it can't mean more than its letters.
using TextGuard = std::string (*)(std::string text);

/// What stands for a placeholder of a localized text: a number, a text, or another localized text, which is translated
/// too.
class TextArgument
{
public:
    template <class T>
        requires std::constructible_from<PatternValue, T>
    TextArgument(const T& value) : value(value)
    {}

    TextArgument(LocalizedString text);

    bool operator==(const TextArgument& other) const;

    /// In the language of the moment. Texts go through `guard` if there is one.
    PatternValue ToValue(TextGuard guard) const;

private:
    PatternValue value = 0;
    std::shared_ptr<const LocalizedString> localized;
};

/// A text that people read, named by its entry in a string table. View models and assets hold it in place of the text,
/// so that a change of language reaches the screen. In files it is "@Battle/YourTurn".
///
///     LocalizedString("@Shop/Owned").With(count)                                 "You own {0}."
///     LocalizedString("@Battle/Wins").With("winner", name).With("turn", turn)    "{winner} wins in turn {turn}."
struct LocalizedString
{
    std::string Table, Entry;
    std::vector<TextArgument> Arguments;                         // {0}, {1} …
    std::vector<std::pair<std::string, TextArgument>> Variables; // {name}

    /// Shows as an empty text.
    LocalizedString() = default;

    /// "@Battle/YourTurn", with or without the "@".
    explicit LocalizedString(std::string_view reference);

    LocalizedString(std::string table, std::string entry) : Table(std::move(table)), Entry(std::move(entry)) {}

    /// A copy with one more argument.
    LocalizedString With(TextArgument argument) const;

    /// A copy in which the variable has this value.
    LocalizedString With(std::string_view variable, TextArgument value) const;

    bool IsEmpty() const { return Entry.empty(); }

    /// In the language of the moment, at once.
    std::string ToText(TextGuard guard = nullptr) const;

    /// "@Battle/YourTurn"
    std::string Reference() const;

    bool operator==(const LocalizedString&) const = default;

    static void Mark(Marks<LocalizedString>& marks);
};

} // namespace Engine
