/*
 * Holds the name of a text with its arguments, and translates only when ToText is called. That
 * call hands the whole object to the current Localization, which asks each argument it needs for
 * its value through TextArgument::ToValue. Both With methods change a copy, so one text can serve
 * as the base of many.
 */
#include "engine/data/LocalizedString.h"

#include "engine/data/Json.h"
#include "engine/data/Localization.h"

#include <boost/json/string.hpp>
#include <boost/json/value.hpp>

namespace Engine
{

// Held by pointer because a LocalizedString itself contains TextArguments.
TextArgument::TextArgument(LocalizedString text) : localized(std::make_shared<LocalizedString>(std::move(text))) {}

bool TextArgument::operator==(const TextArgument& other) const
{
    if (localized && other.localized) return *localized == *other.localized;
    // The number 1 and the text "1" read alike but aren't equal.
    return !localized && !other.localized && value.Text() == other.value.Text() &&
           value.IsNumber() == other.value.IsNumber();
}

PatternValue TextArgument::ToValue(TextGuard guard) const
{
    // The translation itself skips the guard, which is passed on to the arguments inside it.
    if (localized) return localized->ToText(guard);
    return guard && !value.IsNumber() ? PatternValue(guard(value.Text())) : value;
}

LocalizedString::LocalizedString(std::string_view reference)
{
    if (reference.starts_with('@')) reference.remove_prefix(1);
    const std::size_t slash = reference.find('/');
    // "Battle/YourTurn" splits at 6 into "Battle" and "YourTurn". Without a slash everything
    // becomes the table, and the text counts as empty.
    Table = reference.substr(0, slash);
    if (slash != std::string_view::npos) Entry = reference.substr(slash + 1);
}

LocalizedString LocalizedString::With(TextArgument argument) const
{
    LocalizedString copy = *this;
    copy.Arguments.push_back(std::move(argument));
    return copy;
}

LocalizedString LocalizedString::With(std::string_view variable, TextArgument value) const
{
    LocalizedString copy = *this;
    // Keeps each variable name single, since Localization::ToText takes the first match.
    std::erase_if(copy.Variables, [&](const auto& known) { return known.first == variable; });
    copy.Variables.emplace_back(variable, std::move(value));
    return copy;
}

std::string LocalizedString::ToText(TextGuard guard) const
{
    const Localization* localization = Localization::Find();
    return localization ? localization->ToText(*this, guard) : Entry;
}

std::string LocalizedString::Reference() const
{
    return IsEmpty() ? std::string() : "@" + Table + "/" + Entry;
}

void LocalizedString::Mark(Marks<LocalizedString>& marks)
{
    marks.Shape(
        [](const JsonValue& from, LocalizedString& to) {
            const auto* text = from.if_string();
            const bool isReference = text && text->starts_with('@') && text->find('/') != text->npos;
            // An empty string is accepted as the empty text, but a plain "Play" is refused.
            if (!text || (!text->empty() && !isReference))
                throw JsonError("Expected the name of a text, \"@Table/Entry\"");
            to = LocalizedString(std::string_view(*text));
        },
        [](const LocalizedString& from, JsonValue& to) { to = from.Reference(); });
}

} // namespace Engine
