/*
 * Reads a script into steps in order of time. ReadLine fills a step in place and answers false for
 * a line it can't read; ReadScript spreads strips over time and sorts.
 */
#include "tools/levels/Script.h"

#include "engine/core/ScriptLines.h"

#include <algorithm>

using namespace Engine;

namespace
{

bool ReadLine(std::istream& words, Step& step)
{
    if (!(words >> step.At >> step.Verb) || !(step.At >= 0)) return false;
    if (step.Verb == "look") return ReadPlace(words, step.From) && ReadWord(words, "to") && ReadPlace(words, step.To);
    if (!(words >> step.Name)) return false;
    if (step.Verb == "land") return ReadWord(words, "at") && ReadPlace(words, step.To);
    return step.Verb == "picture" || step.Verb == "strip";
}

} // namespace

std::vector<Step> ReadScript(const std::string& text)
{
    std::vector<Step> steps;
    ReadScriptLines(text, [&](std::istream& words) {
        if (!ReadLine(words, steps.emplace_back())) return false;
        if (steps.back().Verb != "strip") return true;
        // Copied, as growing the vector may move its elements. A strip at 0.5 also gives steps at
        // 0.8, 1.2, 2, 3.5 and 7.5.
        const Step first = steps.back();
        for (const double later : {0.3, 0.7, 1.5, 3.0, 7.0})
            steps.emplace_back(first).At += later;
        return true;
    });
    // Stable, so that steps of the same moment keep the order of their lines.
    std::ranges::stable_sort(steps, {}, &Step::At);
    return steps;
}
