/*
 * Holds the registry of declared settings and the values given to them. Each Setting enters itself
 * into the registry when it is constructed, and Set, the argument parser and the file reader check
 * names against it. Values stay text in a map until a getter converts them, so a malformed number
 * shows up when it is asked for, not when it is read.
 */
#include "engine/host/Settings.h"

#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/data/Suggest.h"

#include <algorithm>
#include <fmt/format.h>
#include <ranges>

namespace Engine
{

namespace
{

/// Those that have been made so far: they stand in many files.
std::vector<const Setting*>& Declared()
{
    // Made on first use, because settings in other files are constructed before main in no fixed
    // order between files, and each needs the list to exist.
    static std::vector<const Setting*> declared;
    return declared;
}

const Setting* Find(std::string_view name)
{
    const auto found = std::ranges::find(Declared(), name, &Setting::Name);
    return found == Declared().end() ? nullptr : *found;
}

std::string DescribeUnknown(std::string_view name)
{
    std::vector<std::string> names;
    for (const Setting* setting : Setting::All())
        names.emplace_back(setting->Name);
    return DescribeMissing("setting", name, names);
}

const Setting& Get(std::string_view name)
{
    const Setting* setting = Find(name);
    if (!setting) throw ArgumentError(DescribeUnknown(name));
    return *setting;
}

} // namespace

Setting::Setting(std::string_view name, std::string_view value, std::string_view meaning)
    : Name(name), Value(value), Meaning(meaning)
{
    // The registry keeps the address, so a setting has to stay where it is for as long as the
    // program may look it up.
    Declared().push_back(this);
}

std::vector<const Setting*> Setting::All()
{
    // A copy is sorted; the registry keeps its own order.
    std::vector<const Setting*> all = Declared();
    std::ranges::sort(all, {}, &Setting::Name);
    return all;
}

Settings::Settings(std::initializer_list<std::pair<const std::string, std::string>> values)
{
    for (const auto& [name, value] : values)
        Set(name, value);
}

Settings Settings::FromArguments(std::span<const std::string_view> arguments)
{
    Settings given;
    for (std::size_t i = 0; i < arguments.size(); i++)
    {
        std::string_view argument = arguments[i];
        if (!argument.starts_with("--"))
        {
            given.words.emplace_back(argument);
            continue;
        }
        argument.remove_prefix(2);
        const std::size_t equals = argument.find('=');
        // Without an equals sign substr takes the whole rest as the name.
        const Setting& setting = Get(argument.substr(0, equals));
        // Only the first equals sign divides: --data=a=b sets data to "a=b".
        if (equals != std::string_view::npos)
            given.Set(std::string(setting.Name), std::string(argument.substr(equals + 1)));
        else if (setting.Value.empty())
            given.Set(std::string(setting.Name), "true");
        else if (i + 1 < arguments.size())
            given.Set(std::string(setting.Name), std::string(arguments[++i]));
        else
            throw ArgumentError(fmt::format("The setting \"{}\" needs a value: {}.", setting.Name, setting.Value));
    }
    return given;
}

/// Empty lines and those that begin with # don't count. A line's text is never quoted: it may hold a key.
void Settings::Read(const std::filesystem::path& file, Unknown unknown)
{
    // A missing file reads as an empty one, since each place for settings is optional.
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
        // Asks Find first because Set would throw, and an unknown name in a file must not stop the
        // program. When a name stands twice, the later line wins.
        if (Find(name))
            Set(std::string(name), std::string(Trim(line.substr(equals + 1))));
        else if (unknown == Unknown::IsLogged)
            Log::Warning(fmt::format("{}, line {}: {}", file.string(), number, DescribeUnknown(name)));
    }
}

Settings Settings::Over(Settings initial) const
{
    // Goes past Set: these names were checked when they entered this object.
    for (const auto& [name, value] : values)
        initial.values.insert_or_assign(name, value);
    // Words aren't merged; those of `initial` are dropped.
    initial.words = words;
    return initial;
}

std::string Settings::Text(const Setting& setting, std::string_view fallback) const
{
    const auto found = values.find(setting.Name);
    return found == values.end() ? std::string(fallback) : found->second;
}

double Settings::Number(const Setting& setting, double fallback) const
{
    const auto found = values.find(setting.Name);
    if (found == values.end()) return fallback;
    const std::optional<double> number = ParseNumber<double>(found->second);
    if (!number) throw InvalidDataError(fmt::format("The setting \"{}\" needs a number.", setting.Name));
    return *number;
}

int Settings::Count(const Setting& setting, int fallback) const
{
    const int count = ToInt32(Number(setting, fallback));
    // The limit holds for a value that was set, not for the fallback: with nothing set, the
    // default of 0 comes back, while a written 0 throws.
    if (Has(setting) && count < 1)
        throw InvalidDataError(fmt::format("The setting \"{}\" must be 1 or more.", setting.Name));
    return count;
}

bool Settings::Flag(const Setting& setting) const
{
    const std::string value = Text(setting);
    // The comparison is exact, so "TRUE" or any other text counts as off, as does a setting that
    // nobody set.
    return value == "true" || value == "yes" || value == "on" || value == "1";
}

bool Settings::Has(const Setting& setting) const
{
    return values.contains(setting.Name);
}

void Settings::Set(std::string name, std::string value)
{
    // Called only for its exception, before the map is touched.
    Get(name);
    values.insert_or_assign(std::move(name), std::move(value));
}

} // namespace Engine
