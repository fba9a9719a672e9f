#include "tools/proving-ground/Script.h"

#include "engine/core/Errors.h"

#include <cstdio>
#include <fmt/format.h>
#include <sstream>

using namespace Engine;

static bool ReadDrag(const std::string& rest, Step& step)
{
    double lift = 0;
    const int read = std::sscanf(rest.c_str(), " %f,%f to %f,%f in %lf, lift after %lf", &step.From.x, &step.From.y,
                                 &step.To.x, &step.To.y, &step.Duration, &lift);
    if (read == 6) step.Lift = lift;
    return read >= 5;
}

static bool ReadStep(const std::string& line, Step& step)
{
    std::istringstream words(line);
    if (!(words >> step.At >> step.Verb)) return false;
    std::string rest;
    if (step.Verb == "drag") return std::getline(words, rest) && ReadDrag(rest, step);
    if (step.Verb == "show")
        return std::getline(words, rest) && std::sscanf(rest.c_str(), " %f,%f", &step.From.x, &step.From.y) == 2;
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
