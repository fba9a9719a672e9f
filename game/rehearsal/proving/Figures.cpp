/*
 * Compares two texts of figures line by line and tells which lines have changed, come or gone,
 * while small shifts in numbers pass. Lines are split into words, a table finds the cheapest way
 * to pair them, and a walk through that table writes the differences. It also writes new figures
 * to a file and keeps the comment at its top.
 */
#include "game/rehearsal/proving/Figures.h"

#include "engine/core/Files.h"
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

// Measured against the wanted number: 2.66 allows 0.266 either way, so 2.90 passes and 2.95 does
// not; 0.2 allows 0.05, as a tenth would be only 0.02. Unless both are numbers, the words must be
// equal.
bool IsAlike(const std::string& wanted, const std::string& found)
{
    const auto a = Engine::ParseNumber<double>(wanted), b = Engine::ParseNumber<double>(found);
    return a && b ? std::abs(*a - *b) <= std::max(Tolerance * std::abs(*a), Rounding) : wanted == found;
}

using Line = std::vector<std::string>; // its words

std::vector<Line> ReadLines(const std::string& text)
{
    std::vector<Line> lines;
    Engine::ReadScriptLines(text, [&](std::istream& words) {
        lines.emplace_back(std::istream_iterator<std::string>(words), std::istream_iterator<std::string>());
        return true;
    });
    return lines;
}

/// 0 for lines that are alike, 1 for new figures of the same thing, 2 for two things.
int Difference(const Line& before, const Line& now)
{
    if (std::ranges::equal(before, now, IsAlike)) return 0;
    // To pair two things costs as much as one line gone and one come, while new figures of the
    // same thing cost less, so these are paired. Both lines need at least one word.
    return before.front() == now.front() ? 1 : 2;
}

} // namespace

std::string FindStrayFigures(const std::string& wanted, const std::string& found)
{
    const std::vector<Line> before = ReadLines(wanted), now = ReadLines(found);
    // How many lines come or go from here on, when as many as possible find their like.
    std::vector<std::vector<int>> changes(before.size() + 1, std::vector<int>(now.size() + 1));
    // Filled from the end, as each place needs those after it. At the border one text is used up,
    // and each line left in the other counts 1.
    for (std::size_t i = before.size() + 1; i-- > 0;)
        for (std::size_t k = now.size() + 1; k-- > 0;)
        {
            if (i == before.size() || k == now.size())
                changes[i][k] = static_cast<int>(before.size() - i + now.size() - k);
            else
                changes[i][k] = std::min({changes[i + 1][k] + 1, changes[i][k + 1] + 1,
                                          changes[i + 1][k + 1] + Difference(before[i], now[k])});
        }

    std::string strays;
    for (std::size_t i = 0, k = 0; i < before.size() || k < now.size();)
    {
        const bool mayMeet = i < before.size() && k < now.size();
        const int difference = mayMeet ? Difference(before[i], now[k]) : 0;
        // Follows a cheapest way from the start. With A, B before and A, C, B now, A meets A, C
        // comes alone and B meets B, so the only stray is C.
        const bool meet = mayMeet && changes[i][k] == changes[i + 1][k + 1] + difference;
        const bool goes = meet || (i < before.size() && changes[i][k] == changes[i + 1][k] + 1), comes = meet || !goes;
        if (goes && (!meet || difference > 0)) strays += fmt::format("was  {}\n", fmt::join(before[i], " "));
        if (comes && (!meet || difference > 0)) strays += fmt::format("is   {}\n", fmt::join(now[k], " "));
        i += goes;
        k += comes;
    }
    return strays;
}

void RenewFigures(const std::string& file, const std::string& figures)
{
    const std::string old = Engine::ReadFile(file).value_or("");
    // The heading reaches to the first blank line, which is kept. Without a file, a comment at its
    // top or a blank line, the figures are all that is written.
    const std::size_t heading = old.starts_with("//") ? old.find("\n\n") : std::string::npos;
    Engine::WriteFile(file, (heading == std::string::npos ? "" : old.substr(0, heading + 2)) + figures);
}

} // namespace KV
