/*
 * Splits a script into lines and offers small readers for the words of one line.
 */
#include "engine/core/ScriptLines.h"

#include "engine/core/Errors.h"

#include <fmt/format.h>
#include <sstream>

namespace Engine
{

void ReadScriptLines(const std::string& text, const std::function<bool(std::istream& words)>& read)
{
    std::istringstream lines(text);
    int number = 0;
    for (std::string line; std::getline(lines, line);)
    {
        number++;
        line = line.substr(0, line.find("//"));
        if (line.find_first_not_of(" \t\r") == std::string::npos) continue;
        std::istringstream words(line);
        std::string rest;
        // Words left over count as an error too, even when `read` was content.
        if (!read(words) || words >> rest)
            throw InvalidDataError(fmt::format("Line {} can't be read: {}", number, line));
    }
}

bool ReadPlace(std::istream& words, Vec3& place)
{
    char comma = 0, other = 0;
    // Blanks are skipped, so "10, 12, 0" is read as well. On false, `place` may be partly
    // overwritten.
    return words >> place.x >> comma >> place.y >> other >> place.z && comma == ',' && other == ',';
}

bool ReadWord(std::istream& words, std::string_view expected)
{
    std::string word;
    return words >> word && word == expected;
}

} // namespace Engine
