/*
 * Carries values between their described types and the text that the panel and scripts use, with a
 * form for each kind of type: bare text, True or False, an enum's name, and JSON for the rest.
 */
#include "engine/debug/DebugOption.h"

#include "engine/core/Errors.h"
#include "engine/core/Text.h"
#include "engine/data/Json.h"

namespace Engine
{

std::string ToDebugText(const TypeInfo& type, const void* value)
{
    if (type.Kind() == TypeKind::Text) return *static_cast<const std::string*>(value);
    if (type.Kind() == TypeKind::Bool) return *static_cast<const bool*>(value) ? "True" : "False";
    if (type.Kind() == TypeKind::Enum) return EnumName(type, type.GetInteger(value));
    return WriteJson(Json::Authored, type, value);
}

void ReadDebugText(std::string_view text, const TypeInfo& type, void* value)
{
    if (type.Kind() == TypeKind::Text)
        *static_cast<std::string*>(value) = text;
    else if (type.Kind() == TypeKind::Bool)
    {
        // Upper and lower case are the same here, but "1" is refused, before the value is touched.
        const bool isTrue = EqualsIgnoringCase(text, "true");
        if (!isTrue && !EqualsIgnoringCase(text, "false"))
            throw InvalidDataError("\"" + std::string(text) + "\" is neither true nor false.");
        *static_cast<bool*>(value) = isTrue;
    }
    else if (type.Kind() == TypeKind::Enum)
    {
        const std::optional<std::int64_t> known = ParseEnum(type, text);
        if (!known) throw InvalidDataError("There is no \"" + std::string(text) + "\".");
        type.SetInteger(value, *known);
    }
    else
    {
        // Reading JSON may fail halfway through a list or record, so the old content is written
        // down first and read back before the error goes on.
        const std::string before = WriteJson(Json::Authored, type, value);
        try
        {
            ReadJson(text, Json::Authored, type, value);
        }
        catch (...)
        {
            ReadJson(before, Json::Authored, type, value);
            throw;
        }
    }
}

} // namespace Engine
