/*
 * Turns the logs of played careers into text: figures over all careers, a table by place, and the
 * longest run of defeats of each player. The helpers at the top each draw one number or range out
 * of a single career; DescribeCareers then takes the middle, the extreme or the total of these.
 * Campaign levels are picked out with CareerLog::Of before runs and windows are looked at, so
 * duels in between neither break nor lengthen them. Battles must be in the order in which they
 * were fought.
 */
#include "tools/career/CareerLog.h"

#include <algorithm>
#include <fmt/format.h>
#include <functional>
#include <map>

namespace KV
{

namespace
{

constexpr std::size_t Century = 100; // levels
constexpr int ChampionTrophies = 450;
constexpr int Week = 7, Ever = 1000; // days

// Takes a copy because it sorts. The index is cut off, not interpolated: the middle of 4 values is
// the second (0.5 * 3 = 1.5, so 1), and 0.9 of 10 values gives the ninth. The share must lie
// within 0 and 1.
double Quantile(std::vector<double> values, double share)
{
    if (values.empty()) return 0;
    std::ranges::sort(values);
    return values[static_cast<std::size_t>(share * static_cast<double>(values.size() - 1))];
}

/// The battle after which he had more of it than at the beginning, from 1; 0 when there was none.
int FindFirst(const CareerLog& career, int Shopper::Wealth::* kind)
{
    // Measured against the start, not the battle before: with 2 at the start and 2, 2, 3 after the
    // battles, the answer is 3.
    const auto found = std::ranges::find_if(
        career.Battles, [&](const CareerBattle& one) { return one.Owns.*kind > career.Start.*kind; });
    return found == career.Battles.end() ? 0 : static_cast<int>(found - career.Battles.begin()) + 1;
}

/// How many battles he fought for each after which he had something new, from one day to another.
double CountForSomethingNew(const CareerLog& career, int firstDay, int lastDay)
{
    int battles = 0, successes = 0;
    const Shopper::Wealth* before = &career.Start;
    for (const CareerBattle& battle : career.Battles)
    {
        // Moves on to this battle before the days are checked, so that the first battle of the
        // range is compared with the one just before it, even if that was on an earlier day.
        const Shopper::Wealth& had = *std::exchange(before, &battle.Owns);
        if (battle.Day < firstDay || battle.Day > lastDay) continue;
        battles++;
        successes += battle.Owns != had;
    }
    // Without any success the count of battles itself comes out; 20 battles with 8 successes give
    // 2.5.
    return static_cast<double>(battles) / std::max(1, successes);
}

/// As he goes on at this pace, if it is still to come.
double FindChampionDay(const CareerLog& career)
{
    // Needs at least one battle in the log. Who isn't there yet is projected in a straight line
    // from his last battle: 300 trophies on day 60 make 60 * 450 / 300 = day 90.
    const auto champion =
        std::ranges::find_if(career.Battles, [](const CareerBattle& one) { return one.Trophies >= ChampionTrophies; });
    if (champion != career.Battles.end()) return champion->Day;
    const CareerBattle& last = career.Battles.back();
    return static_cast<double>(last.Day * ChampionTrophies) / std::max(1, last.Trophies);
}

/// By how many points more he has won than the pools want: the least and the most in any hundred levels.
std::pair<float, float> CompareWithPools(const std::vector<CareerBattle>& levels)
{
    // Starts the wrong way round, so that the first window sets both ends.
    std::pair<float, float> range{100, -100};
    // With fewer than a hundred levels there is a single window, holding all of them; 250 levels
    // give 151 overlapping ones.
    const std::size_t count = std::min(Century, levels.size());
    for (std::size_t first = 0; first + count <= levels.size(); first++)
    {
        float difference = 0;
        // A win counts 100 and what was aimed at is taken off: 60 wins in 100 levels with an aim
        // of 0.5 come to +10.
        for (const CareerBattle& level : std::span(levels).subspan(first, count))
            difference += (level.HasWon ? 100.0f : 0.0f) - 100 * level.Aim;
        difference /= static_cast<float>(count);
        range = {std::min(range.first, difference), std::max(range.second, difference)};
    }
    return range;
}

/// The most in a row.
std::span<const CareerBattle> FindDefeats(std::span<const CareerBattle> levels,
                                          const std::function<bool(const CareerBattle&)>& counts)
{
    std::span<const CareerBattle> most;
    // first is where the current run begins. A win, or a defeat that doesn't count, moves it past
    // itself. For lost, lost, won, lost, lost, lost it becomes 3, and the run ends with 5 + 1 - 3
    // = 3 defeats. Of equally long runs the earliest is kept.
    for (std::size_t first = 0, next = 0; next < levels.size(); next++)
        if (levels[next].HasWon || !counts(levels[next]))
            first = next + 1;
        else if (next + 1 - first > most.size())
            most = levels.subspan(first, next + 1 - first);
    // A view into the caller's levels, which must outlive it.
    return most;
}

bool IsAny(const CareerBattle&)
{
    return true;
}

} // namespace

std::vector<CareerBattle> CareerLog::Of(bool isDuel) const
{
    std::vector<CareerBattle> chosen;
    std::ranges::copy_if(Battles, std::back_inserter(chosen),
                         [isDuel](const auto& one) { return one.IsDuel == isDuel; });
    return chosen;
}

std::string DescribeCareers(std::span<const CareerLog> careers)
{
    // One value from each career, then the middle of those, so a long career weighs no more than a
    // short one. With an even number of careers it is the lower of the two in the middle.
    const auto middle = [&](const std::function<double(const CareerLog&)>& find) {
        std::vector<double> values;
        std::ranges::transform(careers, std::back_inserter(values), find);
        return Quantile(values, 0.5);
    };
    std::vector<double> minutes;
    float least = 100, most = -100;
    std::size_t defeats = 0, weakDefeats = 0;
    std::ptrdiff_t levels = 0, levelsWon = 0, duels = 0, duelsWon = 0;
    for (const CareerLog& career : careers)
    {
        for (const CareerBattle& battle : career.Battles)
        {
            minutes.push_back(battle.Seconds / 60);
            (battle.IsDuel ? duels : levels)++;
            (battle.IsDuel ? duelsWon : levelsWon) += battle.HasWon;
        }
        const std::vector<CareerBattle> campaign = career.Of(false);
        const auto [lower, upper] = CompareWithPools(campaign);
        least = std::min(least, lower);
        most = std::max(most, upper);
        defeats = std::max(defeats, FindDefeats(campaign, &IsAny).size());
        // Here a defeat at strength 1 or more ends the run just as a win does.
        weakDefeats = std::max(weakDefeats, FindDefeats(campaign, &CareerBattle::WasWeaker).size());
    }
    const auto first = [&](int Shopper::Wealth::* kind) {
        // A career that never got such a thing gives 0 and so pulls the middle down, not up.
        return middle([kind](const CareerLog& career) { return FindFirst(career, kind); });
    };
    // Shares won are whole numbers, cut off: 2 of 3 make 66 %. The divisors are at least 1, so
    // careers without levels or duels show 0 %. The tool's Main.cpp stores this text and compares
    // later runs with it, so a change of wording or rounding touches that too.
    return fmt::format("first upgrade       after battle {}\n"
                       "first projectile    after battle {}\n"
                       "first vehicle       after battle {}\n"
                       "a battle            {:.1f} minutes, nine in ten below {:.1f}\n"
                       "levels won          {} %\n"
                       "any hundred levels  {:+.0f} to {:+.0f} points from what the pools want\n"
                       "defeats in a row    {}, and {} by those who were stronger\n"
                       "something new       every {:.1f} battles in the first week, every {:.1f} later\n"
                       "duels won           {} %\n"
                       "Champion            on day {:.0f}\n",
                       first(&Shopper::Wealth::Upgrades), first(&Shopper::Wealth::Projectiles),
                       first(&Shopper::Wealth::Vehicles), Quantile(minutes, 0.5), Quantile(minutes, 0.9),
                       100 * levelsWon / std::max<std::ptrdiff_t>(1, levels), least, most, defeats, weakDefeats,
                       middle([](const CareerLog& career) { return CountForSomethingNew(career, 1, Week); }),
                       middle([](const CareerLog& career) { return CountForSomethingNew(career, Week + 1, Ever); }),
                       100 * duelsWon / std::max<std::ptrdiff_t>(1, duels), middle(&FindChampionDay));
}

std::string DescribePlaces(std::span<const CareerLog> careers)
{
    // A map, so that places come in the order of their names whatever order they were played in.
    std::map<std::string, std::vector<CareerBattle>> places;
    for (const CareerLog& career : careers)
        for (const CareerBattle& battle : career.Battles)
            places[battle.Place].push_back(battle);
    std::string lines = "              battles   won  wanted  weaker  minutes  longest\n";
    for (const auto& [place, battles] : places)
    {
        // Works for fields and for methods such as WasWeaker through std::invoke. Bools count as 0
        // or 1, so their mean is a share. A place only exists once it has a battle, so the divisor
        // isn't 0.
        const auto mean = [&battles](auto value) {
            float sum = 0;
            for (const CareerBattle& battle : battles)
                sum += static_cast<float>(std::invoke(value, battle));
            return sum / static_cast<float>(battles.size());
        };
        lines += fmt::format("{:12} {:8} {:3.0f} % {:5.0f} % {:5.0f} % {:8.1f} {:8.1f}\n", place, battles.size(),
                             100 * mean(&CareerBattle::HasWon), 100 * mean(&CareerBattle::Aim),
                             100 * mean(&CareerBattle::WasWeaker), mean(&CareerBattle::Seconds) / 60,
                             std::ranges::max(battles, {}, &CareerBattle::Seconds).Seconds / 60);
    }
    return lines;
}

std::string DescribeDefeats(std::span<const CareerLog> careers)
{
    std::string lines;
    for (const CareerLog& career : careers)
    {
        // Has to be a variable of its own, as defeats only points into it. The lines follow the
        // order of careers.
        const std::vector<CareerBattle> campaign = career.Of(false);
        const std::span<const CareerBattle> defeats = FindDefeats(campaign, &IsAny);
        lines += fmt::format("{} levels lost in a row:", defeats.size());
        for (const CareerBattle& level : defeats)
            lines += fmt::format(" {} (day {}, strength {:.2f}, difficulty {:.2f})", level.Place, level.Day,
                                 level.Strength, level.Difficulty);
        lines += "\n";
    }
    return lines;
}

} // namespace KV
