#include "game/rehearsal/proving/Figures.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <optional>
#include <sstream>
#include <vector>

namespace KV::Skarnhold
{

namespace
{

constexpr double Tolerance = 0.1, Rounding = 0.05; // a part of the number; what is always allowed

std::optional<double> ToNumber(const std::string& word)
{
    char* end = nullptr;
    const double number = std::strtod(word.c_str(), &end);
    return end != word.c_str() && *end == 0 ? std::optional(number) : std::nullopt;
}

bool IsAlike(const std::string& wanted, const std::string& found)
{
    const std::optional<double> a = ToNumber(wanted), b = ToNumber(found);
    return a && b ? std::abs(*a - *b) <= std::max(Tolerance * std::abs(*a), Rounding) : wanted == found;
}

std::vector<std::string> Words(const std::string& line)
{
    std::istringstream words(line);
    return {std::istream_iterator<std::string>(words), {}};
}

/// Without comments.
std::vector<std::string> Lines(std::string_view text)
{
    std::vector<std::string> lines;
    std::istringstream from{std::string(text)};
    for (std::string line; std::getline(from, line);)
        if (!line.empty() && !line.starts_with("//")) lines.push_back(line);
    return lines;
}

} // namespace

std::string FindStrayFigures(std::string_view wanted, std::string_view found)
{
    std::vector<std::string> before = Lines(wanted), now = Lines(found);
    const std::size_t count = std::max(before.size(), now.size());
    before.resize(count);
    now.resize(count);
    std::string strays;
    for (std::size_t i = 0; i < count; i++)
        if (!std::ranges::equal(Words(before[i]), Words(now[i]), IsAlike))
            strays += fmt::format("was  {}\nis   {}\n", before[i], now[i]);
    return strays;
}

} // namespace KV::Skarnhold
