/*
 * Wraps a program's run function: turns the arguments into settings, and exceptions into a message
 * on stderr with exit code 1.
 */
#include "engine/host/Program.h"

#include <algorithm>
#include <fmt/format.h>

namespace Engine
{

namespace
{

void PrintHelp(std::string_view usage)
{
    fmt::print("{}\nSettings, as --name=value or --name value:\n", usage);
    // Name and value are joined first, so that both together fill one column of 24 characters.
    for (const Setting* setting : Setting::All())
        fmt::print("    --{:<24} {}\n", fmt::format("{} {}", setting->Name, setting->Value), setting->Meaning);
}

} // namespace

int RunProgram(int count, char** arguments, int (*run)(const Settings& given), std::string_view usage)
{
    const std::vector<std::string_view> given(arguments + 1, arguments + count);
    try
    {
        // Looked for before parsing, so help appears even beside a setting that nobody knows.
        if (std::ranges::find(given, "--help") != given.end())
        {
            PrintHelp(usage);
            return 0;
        }
        const int result = run(Settings::FromArguments(given));
        if (result == WronglyUsed) fmt::print(stderr, "{}--help tells more.\n", usage);
        return result;
    }
    catch (const std::exception& error)
    {
        fmt::print(stderr, "{}\n", error.what());
        return 1;
    }
}

} // namespace Engine
