#include "engine/host/Settings.h"

#include "engine/core/Errors.h"

#include <charconv>
#include <fmt/format.h>

namespace Engine
{

std::string Settings::Text(std::string_view name, std::string_view fallback) const
{
    const auto found = values.find(name);
    return found == values.end() ? std::string(fallback) : found->second;
}

double Settings::Number(std::string_view name, double fallback) const
{
    const auto found = values.find(name);
    if (found == values.end()) return fallback;
    const std::string& text = found->second;
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw InvalidDataError(fmt::format("The setting \"{}\" needs a number.", name));
    return number;
}

bool Settings::Flag(std::string_view name) const
{
    const std::string value = Text(name);
    return value == "true" || value == "yes" || value == "on" || value == "1";
}

bool Settings::Has(std::string_view name) const
{
    return values.contains(name);
}

void Settings::Set(std::string name, std::string value)
{
    values.insert_or_assign(std::move(name), std::move(value));
}

} // namespace Engine
