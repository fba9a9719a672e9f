#include "game/rehearsal/proving/Figures.h"

#include "engine/core/ScriptLines.h"
#include "engine/core/Text.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <iterator>
#include <vector>

namespace KV
{

namespace
{

constexpr double Tolerance = 0.1, Rounding = 0.05; // a part of the number; what is always allowed

bool IsAlike(const std::string& wanted, const std::string& found)
{
    const auto a = Engine::ParseNumber<double>(wanted), b = Engine::ParseNumber<double>(found);
    return a && b ? std::abs(*a - *b) <= std::max(Tolerance * std::abs(*a), Rounding) : wanted == found;
}

/// The words of each line.
std::vector<std::vector<std::string>> Lines(const std::string& text)
{
    std::vector<std::vector<std::string>> lines;
    Engine::ReadScriptLines(text, [&](std::istream& words) {
        lines.emplace_back(std::istream_iterator<std::string>(words), std::istream_iterator<std::string>());
        return true;
    });
    return lines;
}

} // namespace

std::string FindStrayFigures(const std::string& wanted, const std::string& found)
{
    auto before = Lines(wanted), now = Lines(found);
    const std::size_t count = std::max(before.size(), now.size());
    before.resize(count);
    now.resize(count);
    std::string strays;
    for (std::size_t i = 0; i < count; i++)
        if (!std::ranges::equal(before[i], now[i], IsAlike))
            strays += fmt::format("was  {}\nis   {}\n", fmt::join(before[i], " "), fmt::join(now[i], " "));
    return strays;
}

} // namespace KV
