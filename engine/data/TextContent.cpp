#include "engine/data/TextContent.h"

#include "engine/data/Json.h"

#include <boost/json/string.hpp>
#include <boost/json/value.hpp>

namespace Engine
{

void TextContent::Mark(Marks<TextContent>& marks)
{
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
