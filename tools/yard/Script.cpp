/*
 * Reads the text of a script into steps. ReadLine takes the time and the verb, and the verb
 * decides which readers take the rest of the line. Each reader fills the step in place and returns
 * false at the first word that doesn't fit, which is passed up to ReadScriptLines. The steps come
 * out in the order of their lines, not of their times.
 */
#include "tools/yard/Script.h"

#include "engine/core/ScriptLines.h"

#include <cstdio>
#include <iomanip>

using namespace Engine;

namespace
{

bool ReadPaint(std::istream& words, Cindrel::DamageColorFill& paint)
{
    std::string color;
    float distance = 0;
    unsigned r = 0, g = 0, b = 0;
    // All three parts of the color are needed: "#402018" gives 64, 32 and 24, while "#4020" gives
    // only two and is refused.
    if (!(words >> color >> distance) || std::sscanf(color.c_str(), "#%2x%2x%2x", &r, &g, &b) != 3) return false;
    paint = {{static_cast<std::uint8_t>(r), static_cast<std::uint8_t>(g), static_cast<std::uint8_t>(b)}, distance};
    return true;
}

/// The rest of the line: radius, depth and paint in any order.
bool ReadShot(std::istream& words, Shot& shot)
{
    for (std::string word; words >> word;)
    {
        // The depth is optional, so emplace first makes a number for the stream to write into.
        // Without the word it stays untouched. If a word comes twice, the later value holds.
        const bool isRead = word == "radius"  ? static_cast<bool>(words >> shot.Radius)
                            : word == "depth" ? static_cast<bool>(words >> shot.Depth.emplace())
                            : word == "paint" ? ReadPaint(words, shot.Paint)
                                              : false;
        if (!isRead) return false;
    }
    return true;
}

bool ReadSwitch(std::istream& words, float& value)
{
    std::string word;
    if (!(words >> word)) return false;
    // Kept as 1 or 0, as a step has a number for its value and no flag.
    value = word == "on";
    return word == "on" || word == "off";
}

bool ReadLine(std::istream& words, Step& step)
{
    // Written as a negated comparison so that a NaN would be refused as well as a negative time.
    if (!(words >> step.At >> step.Verb) || !(step.At >= 0)) return false;
    const std::string& verb = step.Verb;
    if (verb == "look") return ReadPlace(words, step.From) && ReadWord(words, "to") && ReadPlace(words, step.To);
    if (verb == "shoot" || verb == "pierce" || verb == "roll")
    {
        if (!ReadWord(words, "from") || !ReadPlace(words, step.From)) return false;
        if (!ReadWord(words, "to") || !ReadPlace(words, step.To)) return false;
        return verb == "roll" ? static_cast<bool>(words >> step.Value) : ReadShot(words, step.Shot);
    }
    // All verbs from here on begin with a name, which needs quotes if it has spaces. An unknown
    // verb gets this far too and is refused by the last line.
    if (!(words >> std::quoted(step.Name))) return false;
    if (verb == "hit") return ReadWord(words, "at") && ReadPlace(words, step.To) && ReadShot(words, step.Shot);
    if (verb == "volley") return words >> step.Value && ReadShot(words, step.Shot);
    if (verb == "collapse" || verb == "protect") return ReadSwitch(words, step.Value);
    if (verb == "threshold") return static_cast<bool>(words >> step.Value);
    return verb == "picture" || verb == "recover" || verb == "debris" || verb == "falls" || verb == "strip";
}

/// A strip is six steps.
void AddMoments(std::vector<Step>& steps)
{
    // A copy, not a reference: the vector may move its elements as it grows.
    const Step first = steps.back();
    // A strip at 2 gives steps at 2, 2.2, 2.6, 3.5, 6 and 9. Later lines may fall between these,
    // so the list has to be sorted before it is played.
    for (const double later : {0.2, 0.6, 1.5, 4.0, 7.0})
        steps.emplace_back(first).At += later;
}

} // namespace

std::vector<Step> ReadScript(const std::string& text)
{
    std::vector<Step> steps;
    ReadScriptLines(text, [&](std::istream& words) {
        // The step is added first and read in place, so the last element is the one of this line.
        if (!ReadLine(words, steps.emplace_back())) return false;
        if (steps.back().Verb == "strip") AddMoments(steps);
        return true;
    });
    return steps;
}
