#pragma once

#include <filesystem>
#include <initializer_list>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>

namespace Engine
{

/// What an installation decides and the program only reads: keys of partners, folders, the kind of display. Names are
/// case-sensitive; later values win over earlier ones. Their values are never logged.
///
///     Application application({{"display", "offscreen"}, {"width", "1080"}});
///
/// The engine itself knows: display (window, offscreen, none), width, height, data, headless, seconds,
/// seed (of all random numbers, to see a run again), version (of the program, to see what an older one does).
class Settings
{
public:
    /// Without any value: no display, the same random numbers each time, and a fresh data folder that goes with the
    /// application. Made for tests.
    Settings() = default;

    Settings(std::initializer_list<std::pair<const std::string, std::string>> values) : values(values) {}

    /// What a program for players starts with: a window, and this user's data folder. Reads `name = value` lines from
    /// Settings.txt beside the assets, over it from Settings.txt in the data folder, and over that the command line:
    /// `--name=value`, or `--name` for "true". Throws when it can't understand one of them.
    static Settings ForPlayer(std::string_view program, std::span<const std::string_view> arguments);

    /// The value as it was written; `fallback` when nobody set it.
    std::string Text(std::string_view name, std::string_view fallback = {}) const;

    /// A value that is no number throws InvalidDataError, which names the setting.
    double Number(std::string_view name, double fallback = 0) const;

    /// True for "true", "yes", "on", "1" and for a bare --name.
    bool Flag(std::string_view name) const;

    bool Has(std::string_view name) const;
    void Set(std::string name, std::string value);

private:
    void Read(const std::filesystem::path& file);

    std::map<std::string, std::string, std::less<>> values;
};

} // namespace Engine
