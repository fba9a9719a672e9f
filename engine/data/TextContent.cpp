/*
 * Turns the content of a text control into the letters to show, and converts it from and to a
 * single JSON string. ToText undoes what Guard does, so a guarded "<" is shown as itself.
 */
#include "engine/data/TextContent.h"

#include "engine/data/Json.h"

#include <algorithm>
#include <boost/json/string.hpp>
#include <boost/json/value.hpp>

namespace Engine
{

std::string TextContent::ToText() const
{
    std::string text = localized.IsEmpty() ? plain : localized.ToText();
    std::ranges::replace(text, PlainBracket, '<');
    return text;
}

std::string TextContent::Guard(std::string text)
{
    std::ranges::replace(text, '<', PlainBracket);
    return text;
}

void TextContent::Mark(Marks<TextContent>& marks)
{
    // "@Menu/Start" is read as a reference, while "@Menu" has no slash and stays plain text.
    // Writing gives a reference back in its "@" form.
    marks.Shape(
        [](const JsonValue& from, TextContent& to) {
            const auto* text = from.if_string();
            if (!text) throw JsonError("Expected a text");
            const std::string_view written = *text;
            to = IsReference(written) ? TextContent(LocalizedString(written)) : TextContent(written);
        },
        [](const TextContent& from, JsonValue& to) {
            to = from.localized.IsEmpty() ? from.plain : from.localized.Reference();
        });
}

} // namespace Engine
