#include "tools/proving-ground/Script.h"

#include "engine/core/Errors.h"

#include <cstdio>
#include <fmt/format.h>
#include <sstream>

using namespace Engine;

static bool ReadStep(const std::string& line, Step& step)
{
    std::istringstream words(line);
    if (!(words >> step.At >> step.Verb)) return false;
    std::string rest;
    if (step.Verb == "drag")
    {
        std::getline(words >> std::ws, rest);
        const auto stroke = KV::Skarnhold::ReadStroke(rest);
        step.Drag = stroke.value_or(step.Drag);
        return stroke.has_value();
    }
    if (step.Verb == "show")
        return std::getline(words, rest) && std::sscanf(rest.c_str(), " %f,%f", &step.Aim.x, &step.Aim.y) == 2;
    if (step.Verb == "hold") return static_cast<bool>(words >> step.Name >> step.Duration);
    return (step.Verb == "lane" || step.Verb == "picture") && words >> step.Name;
}

std::vector<Step> ReadScript(const std::string& text)
{
    std::vector<Step> steps;
    std::istringstream lines(text);
    int number = 0;
    for (std::string line; std::getline(lines, line);)
    {
        number++;
        line = line.substr(0, line.find("//"));
        if (line.find_first_not_of(" \t\r") == std::string::npos) continue;
        if (!ReadStep(line, steps.emplace_back())) throw InvalidDataError(fmt::format("Line {}: {}", number, line));
    }
    return steps;
}
