/*
 * Tells which top share of players a trophy count or a league belongs to. Leagues get whole
 * percents, taken from the table or their defaults and spread out where they lie too close
 * together. A player's share is counted in tenths of a percent and kept between the percents of
 * his league and the next, so that the two displays agree.
 */
#include "game/pvp/leagues/PvpTopPlayers.h"

#include "engine/core/Math.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr int TenthsPerPercent = 10;

/// Whole percents from one percent on, and never less than it is.
int RoundUp(double tenths)
{
    // Keeps a tiny floating-point excess from adding a whole step: 300.0000001 stays 300, while
    // 325 becomes 330 and 3.2 becomes 4.
    constexpr double tolerance = 0.001;
    if (tenths < TenthsPerPercent) return ToInt32(std::ceil(tenths - tolerance));
    return ToInt32(std::ceil(tenths / TenthsPerPercent - tolerance)) * TenthsPerPercent;
}

LocalizedString Format(const LocalizedString& text, int tenths)
{
    // Below one percent the digit goes in as a decimal: 4 tenths are passed on as 0 and 4.
    if (tenths < TenthsPerPercent) return text.With(LocalizedString("@Game/Decimal").With(0).With(tenths));
    return text.With(tenths / TenthsPerPercent);
}

} // namespace

LocalizedString PvpTopPlayers::Describe(int trophies) const
{
    return Format(config.TopPlayersFormat, GetPlayerTenths(trophies));
}

LocalizedString PvpTopPlayers::DescribeLeague(const PvpLeagueConfig& league) const
{
    const auto index = static_cast<std::size_t>(leagues.IndexOf(league.TrophyThreshold));
    return Format(config.LeagueTopPercentFormat, GetLeaguePercents()[index] * TenthsPerPercent);
}

int PvpTopPlayers::RealPercent(int league) const
{
    const PvpLeagueConfig& asked = leagues[league];
    // Everybody reaches a threshold of 0, so neither the table nor the default is asked.
    return asked.TrophyThreshold == 0
               ? 100
               : table.TryGetShareReaching(asked.TrophyThreshold).value_or(asked.DefaultTopPercent);
}

/// From the top down: a league keeps its real percent when there is room for all between it and the last that did.
std::vector<int> PvpTopPlayers::GetLeaguePercents() const
{
    std::vector<int> percents(static_cast<std::size_t>(leagues.Count()));
    int anchor = leagues.Count() - 1;
    const auto at = [&](int league) -> int& { return percents[static_cast<std::size_t>(league)]; };
    at(anchor) = RealPercent(anchor);
    for (int league = anchor - 1; league >= 0; league--)
    {
        const int real = RealPercent(league);
        // Each step down needs at least one percent more. From the top, real percents of 10, 10,
        // 40 and 100 skip the second league and later give it 25, halfway between 10 and 40. The
        // lowest league is exempt, so that the loop leaves no gap unfilled.
        if (league > 0 && real - at(anchor) < anchor - league) continue;
        for (int between = league + 1; between < anchor; between++)
        {
            const double share = static_cast<double>(anchor - between) / (anchor - league);
            at(between) = ToInt32(std::floor(share * (real - at(anchor)) + at(anchor) + 0.5));
        }
        at(league) = real;
        anchor = league;
    }
    return percents;
}

int PvpTopPlayers::GetPlayerTenths(int trophies) const
{
    const int league = leagues.IndexOf(trophies);
    const bool isLast = leagues.IsLast(league);
    const std::vector<int> percents = GetLeaguePercents();
    const int upperPercent = percents[static_cast<std::size_t>(league)];
    const int lowerPercent = isLast ? 0 : percents[static_cast<std::size_t>(league) + 1];
    const int upper = upperPercent * TenthsPerPercent, lower = lowerPercent * TenthsPerPercent;
    // One whole percent above the next league's, or a tenth in the last league. When this exceeds
    // upper, it still wins.
    const int least = lower > 0 ? lower + TenthsPerPercent : 1;
    const auto limit = [&](int tenths) { return tenths < least ? least : std::min(tenths, upper); };

    const std::optional<int> known = table.TryGetTopPercent(trophies);
    // The table's figure fits only if both edges are real percents; between adjusted ones it could
    // contradict what the leagues show.
    if (known && !isLast && upperPercent == RealPercent(league) && lowerPercent == RealPercent(league + 1))
        return limit(*known * TenthsPerPercent);

    // The last league has no end, so it borrows the width of the one before.
    const int width = leagues.GetWidth(isLast && league > 0 ? league - 1 : league);
    const double progress =
        std::clamp((static_cast<double>(trophies) - leagues[league].TrophyThreshold) / width, 0.0, 1.0);
    // Halfway from 40 to 25 percent gives 325 tenths, rounded up to 33 percent.
    return limit(RoundUp((lower - upper) * progress + upper));
}

} // namespace KV
