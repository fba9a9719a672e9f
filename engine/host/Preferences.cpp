/*
 * Keeps a map of values in memory and mirrors it in one JSON file. The constructor reads the file
 * once; after that the getters and setters touch only the map. Setters and deletions raise
 * hasChanged, and Flush, which the destructor calls too, writes the whole map when it is raised.
 */
#include "engine/host/Preferences.h"

#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"

#include <boost/json/object.hpp>
#include <boost/json/string.hpp>
#include <boost/json/value.hpp>
#include <fmt/format.h>

namespace Engine
{

Preferences::Preferences(std::filesystem::path file) : file(std::move(file))
{
    try
    {
        Read();
    }
    catch (const std::exception& error)
    {
        // Read may have stored some entries before it threw; a half-read file must not count.
        values.clear();
        std::filesystem::path aside = this->file;
        aside += ".damaged";
        std::error_code ignored;
        // Moves the bad file out of the way, so that the next Flush doesn't overwrite it. A failed
        // rename is ignored, and the program starts with no values either way.
        std::filesystem::rename(this->file, aside, ignored);
        Log::Error(
            fmt::format("The preferences are damaged and were set aside as {}: {}", aside.string(), error.what()));
    }
}

Preferences::~Preferences()
{
    Flush();
}

void Preferences::Read()
{
    const std::optional<std::string> text = ReadFile(file);
    // No file yet, as on a first run, means no values and isn't damage.
    if (!text) return;
    const JsonValue document = ParseTree(*text);
    for (const auto& [key, value] : document.as_object())
    {
        if (value.is_string())
            values.insert_or_assign(key, std::string(value.get_string()));
        else
            values.insert_or_assign(key, value.to_number<double>());
    }
}

std::string Preferences::Text(std::string_view key, std::string_view fallback) const
{
    const auto found = values.find(key);
    const std::string* text = found == values.end() ? nullptr : std::get_if<std::string>(&found->second);
    return text ? *text : std::string(fallback);
}

double Preferences::Number(std::string_view key, double fallback) const
{
    const auto found = values.find(key);
    const double* number = found == values.end() ? nullptr : std::get_if<double>(&found->second);
    return number ? *number : fallback;
}

void Preferences::SetText(std::string_view key, std::string_view value)
{
    Set(key, std::string(value));
}

void Preferences::SetNumber(std::string_view key, double value)
{
    // JSON can't express infinity or NaN.
    if (!std::isfinite(value)) throw ArgumentOutOfRangeError("value", fmt::to_string(value));
    Set(key, value);
}

void Preferences::Set(std::string_view key, Value value)
{
    const auto found = values.find(key);
    // Setting the same value again costs no write. The kind counts as well: the number 1 and the
    // text "1" differ.
    if (found != values.end() && found->second == value) return;
    values.insert_or_assign(std::string(key), std::move(value));
    hasChanged = true;
}

bool Preferences::Has(std::string_view key) const
{
    return values.contains(key);
}

void Preferences::Delete(std::string_view key)
{
    if (const auto found = values.find(key); found != values.end())
    {
        values.erase(found);
        hasChanged = true;
    }
}

void Preferences::DeleteAll()
{
    // An earlier change must stay noted: after Delete took the last key the map is empty, but the
    // file still holds that key.
    hasChanged = hasChanged || !values.empty();
    values.clear();
}

void Preferences::Flush()
{
    if (!hasChanged) return;
    boost::json::object document;
    for (const auto& [key, value] : values)
        std::visit([&](const auto& content) { document[key] = content; }, value);
    LogErrors([&] {
        WriteFile(file, WriteTree(document));
        // Reached only when WriteFile didn't throw, so a failed write leaves the change pending.
        hasChanged = false;
    });
}

} // namespace Engine
