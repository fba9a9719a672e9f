/*
 * Reads a script into a list of steps. ReadScript has each line's words go to ReadStep, which
 * fills a step that already stands at the end of the list and tells by its result whether the line
 * made sense.
 */
#include "tools/proving-ground/Script.h"

#include "engine/core/ScriptLines.h"

#include <cstdio>

using namespace Engine;

static bool ReadStep(std::istream& words, Step& step)
{
    if (!(words >> step.At >> step.Verb)) return false;
    std::string rest;
    if (step.Verb == "drag")
    {
        // A stroke contains spaces, so the rest of the line is taken whole.
        std::getline(words >> std::ws, rest);
        const auto stroke = KV::ReadStroke(rest);
        step.Drag = stroke.value_or(step.Drag);
        return stroke.has_value();
    }
    if (step.Verb == "show")
        return std::getline(words, rest) && std::sscanf(rest.c_str(), " %f,%f", &step.Aim.x, &step.Aim.y) == 2;
    if (step.Verb == "hold") return static_cast<bool>(words >> step.Name >> step.Duration);
    if (step.Verb == "put") return static_cast<bool>(words >> step.Name >> step.Distance);
    if (step.Verb == "wind") return static_cast<bool>(words >> step.Degrees);
    // An unknown verb ends here as false, and so does a missing name.
    return (step.Verb == "lane" || step.Verb == "load" || step.Verb == "picture") && words >> step.Name;
}

std::vector<Step> ReadScript(const std::string& text)
{
    std::vector<Step> steps;
    ReadScriptLines(text, [&](std::istream& words) { return ReadStep(words, steps.emplace_back()); });
    return steps;
}
