/*
 * Maps trophies to leagues and to the progress between two thresholds, and guards the order those
 * lookups rely on. Thresholds from outside are merged with the present ones and checked as a whole
 * before any is written, so a rejected set leaves the leagues as they were.
 */
#include "game/pvp/leagues/PvpLeaguesConfig.h"

#include "engine/core/Log.h"
#include "engine/data/Assets.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

namespace KV
{

namespace
{

bool StartAtZeroAndGrow(const std::vector<int>& thresholds)
{
    // Equal neighbours fail as well: 0, 100, 100 is rejected, and so is an empty list.
    return !thresholds.empty() && thresholds.front() == 0 &&
           std::ranges::adjacent_find(thresholds, std::greater_equal()) == thresholds.end();
}

} // namespace

std::shared_ptr<Sprite> PvpLeagueConfig::Emblem() const
{
    return Assets::Current().Load<Sprite>(fmt::format("Icons/Leagues/{}", EnumName(Icon)));
}

int PvpLeaguesConfig::IndexOf(int trophies) const
{
    int index = 0;
    // The last threshold reached wins, which is right as long as they grow. Trophies below 0 end
    // up in the first league.
    for (int i = 0; i < Count(); i++)
        if ((*this)[i].TrophyThreshold <= trophies) index = i;
    return index;
}

int PvpLeaguesConfig::GetWidth(int index) const
{
    // At least 1, so that it can serve as a divisor.
    return IsLast(index) ? 1 : std::max(1, (*this)[index + 1].TrophyThreshold - (*this)[index].TrophyThreshold);
}

PvpLeaguesConfig::Progress PvpLeaguesConfig::GetProgress(int index, int trophies) const
{
    if (IsLast(index)) return {.Text = "∞"};
    const int begin = (*this)[index].TrophyThreshold, width = GetWidth(index);
    // With thresholds 100 and 250, 182 trophies give a share of 82 / 150 but the text "182 / 250":
    // the text counts from zero, the share from the league's start.
    const int shown = std::clamp(trophies, begin, begin + width);
    return {static_cast<float>(shown - begin) / static_cast<float>(width),
            fmt::format("{} / {}", shown, begin + width)};
}

bool PvpLeaguesConfig::TryApplyThresholds(const OrderedMap<std::string, int>& thresholds)
{
    std::vector<int> next;
    for (const auto& league : Configs)
    {
        const int* changed = thresholds.Find(league->Id());
        next.push_back(changed ? *changed : league->TrophyThreshold);
    }
    if (!StartAtZeroAndGrow(next))
    {
        Log::Error(fmt::format("PvP league thresholds must start at 0 and grow: {}. Remote thresholds are ignored.",
                               fmt::join(next, ", ")));
        return false;
    }
    for (int i = 0; i < Count(); i++)
        (*this)[i].TrophyThreshold = next[static_cast<std::size_t>(i)];
    return true;
}

std::string PvpLeaguesConfig::GetFault() const
{
    std::vector<int> thresholds;
    // A missing league counts as -1, which fails the check wherever it stands.
    for (const auto& league : Configs)
        thresholds.push_back(league ? league->TrophyThreshold : -1);
    return StartAtZeroAndGrow(thresholds) ? "" : "The thresholds of leagues must start at 0 and grow.";
}

} // namespace KV
