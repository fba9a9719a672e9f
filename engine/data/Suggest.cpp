/*
 * Finds the name closest to a misspelt one by counting edited letters, and puts it into a message.
 * DescribeMissing hands its names to Suggest, which calls Distance for each and keeps the smallest
 * count below a limit.
 */
#include "engine/data/Suggest.h"

#include <algorithm>
#include <cctype>
#include <fmt/format.h>
#include <utility>

namespace Engine
{

namespace
{

// Levenshtein distance without regard to case, kept in one row: after round i, row[j] is the cost
// of turning the first i letters of `a` into the first j of `b`. "Quary" and "Quarry" are 1 apart.
int Distance(std::string_view a, std::string_view b)
{
    // std::tolower is undefined for negative values, which a plain char may have.
    const auto isSame = [](char x, char y) {
        return std::tolower(static_cast<unsigned char>(x)) == std::tolower(static_cast<unsigned char>(y));
    };
    std::vector<int> row(b.size() + 1);
    for (std::size_t j = 0; j <= b.size(); j++)
        row[j] = static_cast<int>(j);
    for (std::size_t i = 1; i <= a.size(); i++)
    {
        int diagonal = std::exchange(row[0], static_cast<int>(i));
        for (std::size_t j = 1; j <= b.size(); j++)
        {
            const int changed = diagonal + (isSame(a[i - 1], b[j - 1]) ? 0 : 1);
            diagonal = std::exchange(row[j], std::min({changed, row[j] + 1, row[j - 1] + 1}));
        }
    }
    return row.back();
}

} // namespace

std::string_view Suggest(std::string_view wrong, std::span<const std::string_view> names)
{
    constexpr std::size_t longestName = 100; // no typing error, but a text from outside
    if (wrong.size() > longestName) return {};
    std::string_view best;
    const std::string_view word = wrong.substr(wrong.rfind('/') + 1); // many names share their folders
    // For "Maps/Quary" the word has 5 letters, so the limit is 5 / 3 + 2 = 3 and two edits are
    // still accepted.
    int least = static_cast<int>(word.size()) / 3 + 2;                // from here on it is another word
    // The strict comparison keeps the first of equally close names. The distance must also stay
    // below the name's length, or "a" would suggest "b" after one edit.
    for (const std::string_view name : names)
        if (const int distance = Distance(wrong, name); distance < least && distance < static_cast<int>(name.size()))
        {
            least = distance;
            best = name;
        }
    return best;
}

std::string DescribeMissing(std::string_view kind, std::string_view wrong, const std::vector<std::string>& names)
{
    const std::string_view meant = Suggest(wrong, std::vector<std::string_view>(names.begin(), names.end()));
    return fmt::format("There is no {} \"{}\".{}", kind, wrong,
                       meant.empty() ? "" : fmt::format(" Did you mean \"{}\"?", meant));
}

} // namespace Engine
