#pragma once

#include <filesystem>
#include <initializer_list>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine
{

/// A setting, declared once beside the code that reads it, outside all functions:
///
///     const Setting RecordSound("record-sound", "FILE", "keeps all that is heard, as a WAV file");
///
/// A program knows the settings of the parts that it is made of, and no others. Without a value it is a switch.
struct Setting
{
    Setting(std::string_view name, std::string_view value, std::string_view meaning);
    Setting(const Setting&) = delete;

    /// All of this program, by name.
    static std::vector<const Setting*> All();

    const std::string_view Name;
    const std::string_view Value;   // what it takes, for people: "FILE"
    const std::string_view Meaning; // "keeps all that is heard", to follow on the name
};

/// What an installation decides and the program only reads: keys of partners, folders, the kind of display. Names are
/// case-sensitive; later values win over earlier ones. Their values are never logged.
///
///     Application application({{"display", "offscreen"}, {"size", "1080x1920"}});
class Settings
{
public:
    /// Without any value: no display, the same random numbers each time, and a fresh data folder that goes with the
    /// application. Made for tests.
    Settings() = default;

    Settings(std::initializer_list<std::pair<const std::string, std::string>> values);

    /// What stands behind a program's name: `--name=value` or `--name value`, `--name` alone for a switch, and words.
    static Settings FromArguments(std::span<const std::string_view> arguments);

    /// What a program for players starts with: a window, and this user's data folder. Reads `name = value` lines from
    /// Settings.txt beside the assets, over it from Settings.txt in the data folder, and over that what is given.
    /// Throws when it can't understand one of them.
    static Settings ForPlayer(std::string_view program, const Settings& given);

    /// These, where they leave something open that `initial` says.
    Settings Over(Settings initial) const;

    /// The value as it was written; `fallback` when nobody set it.
    std::string Text(const Setting& setting, std::string_view fallback = {}) const;

    /// A value that is no number throws InvalidDataError, which names the setting.
    double Number(const Setting& setting, double fallback = 0) const;

    /// How many of something. A value below 1 throws, too.
    int Count(const Setting& setting, int fallback = 0) const;

    /// True for "true", "yes", "on", "1" and for a bare --name.
    bool Flag(const Setting& setting) const;

    bool Has(const Setting& setting) const;

    /// Throws ArgumentError, with the name that was probably meant, when this program has no such setting.
    void Set(std::string name, std::string value);

    /// What was given without a name.
    const std::vector<std::string>& Words() const { return words; }

private:
    enum class Unknown
    {
        IsIgnored, // the file serves several programs
        IsLogged   // other versions may have known it
    };

    void Read(const std::filesystem::path& file, Unknown unknown);

    std::map<std::string, std::string, std::less<>> values;
    std::vector<std::string> words;
};

// Of the engine, for tools that ask as well.
extern const Setting DataSetting, HeadlessSetting, SecondsSetting, SeedSetting;

} // namespace Engine
