#include "engine/host/Settings.h"

#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Text.h"
#include "engine/host/Folders.h"

#include <fmt/format.h>
#include <ranges>

namespace Engine
{

namespace
{

std::pair<std::string, std::string> ReadArgument(std::string_view argument)
{
    if (!argument.starts_with("--") || argument.size() < 3)
        throw ArgumentError(fmt::format("\"{}\" isn't a setting: write --name=value.", argument));
    argument.remove_prefix(2);
    const std::size_t equals = argument.find('=');
    if (equals == std::string_view::npos) return {std::string(argument), "true"};
    return {std::string(argument.substr(0, equals)), std::string(argument.substr(equals + 1))};
}

} // namespace

Settings Settings::ForPlayer(std::string_view program, std::span<const std::string_view> arguments)
{
    Settings given;
    for (const std::string_view argument : arguments)
    {
        auto [name, value] = ReadArgument(argument);
        given.Set(std::move(name), std::move(value));
    }
    const std::filesystem::path data =
        given.Has("data") ? std::filesystem::path(given.Text("data")) : UserFolder(program);

    Settings settings{{"display", "window"}};
    for (const std::filesystem::path& assets : FindAssetFolders())
        settings.Read(assets / "Settings.txt");
    settings.Read(data / "Settings.txt");
    for (const auto& [name, value] : given.values)
        settings.Set(name, value);
    settings.Set("data", data.string());
    if (settings.Flag("headless")) settings.Set("display", "none");
    return settings;
}

/// Empty lines and those that begin with # don't count. A line's text is never quoted: it may hold a key.
void Settings::Read(const std::filesystem::path& file)
{
    const std::string text = ReadFile(file).value_or("");
    std::size_t number = 0;
    for (const auto part : std::views::split(text, '\n'))
    {
        number++;
        const std::string_view line = Trim(std::string_view(part));
        if (line.empty() || line.starts_with('#')) continue;
        const std::size_t equals = line.find('=');
        const std::string_view name = Trim(line.substr(0, equals));
        if (equals == std::string_view::npos || name.empty())
            throw InvalidDataError(fmt::format("{}, line {}: write name = value.", file.string(), number));
        Set(std::string(name), std::string(Trim(line.substr(equals + 1))));
    }
}

std::string Settings::Text(std::string_view name, std::string_view fallback) const
{
    const auto found = values.find(name);
    return found == values.end() ? std::string(fallback) : found->second;
}

double Settings::Number(std::string_view name, double fallback) const
{
    const auto found = values.find(name);
    if (found == values.end()) return fallback;
    const std::optional<double> number = ParseNumber<double>(found->second);
    if (!number) throw InvalidDataError(fmt::format("The setting \"{}\" needs a number.", name));
    return *number;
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
