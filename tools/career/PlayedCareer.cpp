#include "tools/career/PlayedCareer.h"

#include "engine/core/Clock.h"
#include "game/battle/BattleRules.h"
#include "game/campaign/MissionBattleParticipants.h"
#include "game/campaign/MissionBattleSession.h"
#include "game/levels/ILevelSetupProvider.h"
#include "game/levels/LevelsDataManager.h"
#include "game/pvp/PvpService.h"
#include "game/shop/gifts/FreeHardOfferService.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr std::int64_t Day = 24 * 3600 * Clock::TicksPerSecond;
constexpr bool IsDuelNext[] = {false, false, true, false, true, false, true, false, true, false}; // in a day
constexpr std::size_t Century = 100;                                                              // levels
constexpr int ChampionTrophies = 450;

/// What the pools want the player to win.
float AimOf(const MissionLevelMode& level)
{
    float sum = 0;
    for (const auto& pool : level.OpponentPools())
        sum += dynamic_cast<const AdaptiveOpponentBotSelector&>(*pool->BotSelector).TargetWinRate;
    return sum / static_cast<float>(level.OpponentPools().size());
}

double Quantile(std::vector<double> values, double share)
{
    if (values.empty()) return 0;
    std::ranges::sort(values);
    return values[static_cast<std::size_t>(share * static_cast<double>(values.size() - 1))];
}

} // namespace

PlayedCareer::PlayedCareer(Scope& game, std::shared_ptr<BotDifficultyConfig> player)
    : game(game), player(std::move(player)), shopper(game), start(shopper.Owns()),
      nextDay(Clock::Current().UtcTicks() + Day)
{}

Task<> PlayedCareer::PlayDayAsync()
{
    co_await Get<FreeHardOfferService>().ClaimAsync(false, {});
    for (const bool isDuel : IsDuelNext)
        co_await (isDuel ? FightDuelAsync() : PlayLevelAsync());
    days.push_back(battles.size());
    Clock::Current().Skip(std::max<std::int64_t>(0, nextDay - Clock::Current().UtcTicks()));
    nextDay += Day;
}

Task<> PlayedCareer::PlayLevelAsync()
{
    const ResolvedLevelSetup next = Get<ILevelSetupProvider>().ResolveLevelSetup();
    const auto mission = std::dynamic_pointer_cast<MissionLevelMode>(next.Mode);
    const auto install = [mission](Builder& level) {
        level.Use(mission);
        level.Use(BattleRules{.ReviveEnabled = false});
        level.Add<MissionBattleParticipants>().As<IBattleParticipants>();
        level.Add<MissionBattleSession>().As<IBattleSession>();
    };
    const BotBattleReport report = co_await PlayUnwatchedAsync({next.LevelConfig, next.WindSettings, player, install});
    if (report.Outcome == MatchOutcome::PlayerWon) Get<LevelsDataManager>().CompleteCurrentLevel();
    co_await NoteAsync(report, false, AimOf(*mission));
}

Task<> PlayedCareer::FightDuelAsync()
{
    if (!Get<PvpService>().IsUnlocked()) co_return;
    const BotDuel duel = co_await PlayDuelAsync(player);
    co_await NoteAsync(duel.Report, true, Get<PvpConfig>().TargetWinRate);
}

Task<> PlayedCareer::NoteAsync(BotBattleReport report, bool isDuel, float aim)
{
    for (const std::string& fault : report.Faults)
        std::printf("FAULT in battle %zu: %s\n", battles.size() + 1, fault.c_str());
    co_await shopper.ShopAsync();
    battles.push_back({isDuel, report.Outcome == MatchOutcome::PlayerWon, aim, report.Seconds, shopper.Owns(),
                       Get<PvpService>().Trophies()});
}

// ---- Telling of it

std::string PlayedCareer::Heading()
{
    return fmt::format("day  won  duels  trophies  campaign  {}", Shopper::Heading());
}

std::string PlayedCareer::LastDay() const
{
    const std::size_t first = days.size() > 1 ? days[days.size() - 2] : 0;
    int levels = 0, duels = 0;
    for (std::size_t i = first; i < battles.size(); i++)
        (battles[i].IsDuel ? duels : levels) += battles[i].HasWon;
    return fmt::format("{:3}  {:3}  {:5}  {:8}  {:8}  {}", days.size(), levels, duels, Get<PvpService>().Trophies(),
                       Get<LevelsDataManager>().CurrentLevelNumber().Value(), shopper.Describe());
}

std::vector<PlayedCareer::Battle> PlayedCareer::Of(bool isDuel) const
{
    std::vector<Battle> chosen;
    std::ranges::copy_if(battles, std::back_inserter(chosen),
                         [isDuel](const Battle& battle) { return battle.IsDuel == isDuel; });
    return chosen;
}

/// The battle after which he had more of it than at the beginning, from 1; 0 when there was none.
int PlayedCareer::FindFirst(int Shopper::Wealth::* kind) const
{
    const auto found = std::ranges::find_if(battles, [&](const Battle& one) { return one.Owns.*kind > start.*kind; });
    return found == battles.end() ? 0 : static_cast<int>(found - battles.begin()) + 1;
}

/// After how many of these battles he had something new.
int PlayedCareer::CountShopping(std::size_t from, std::size_t to) const
{
    int count = 0;
    for (std::size_t i = from; i < to; i++)
    {
        const Shopper::Wealth &before = i > 0 ? battles[i - 1].Owns : start, &now = battles[i].Owns;
        count +=
            now.Upgrades > before.Upgrades || now.Projectiles > before.Projectiles || now.Vehicles > before.Vehicles;
    }
    return count;
}

std::string PlayedCareer::DescribeLosses() const
{
    const std::vector<Battle> levels = Of(false);
    float most = 0, least = 0;
    int losses = 0, mostLosses = 0;
    for (std::size_t i = 0; i < levels.size(); i++)
    {
        losses = levels[i].HasWon ? 0 : losses + 1;
        mostLosses = std::max(mostLosses, losses);
        if (i + 1 < std::min(Century, levels.size())) continue;
        float difference = 0;
        const std::size_t count = std::min(Century, levels.size());
        for (std::size_t j = i + 1 - count; j <= i; j++)
            difference += (levels[j].HasWon ? 1.0f : 0.0f) - levels[j].Aim;
        difference *= 100 / static_cast<float>(count);
        most = i + 1 == count ? difference : std::max(most, difference);
        least = i + 1 == count ? difference : std::min(least, difference);
    }
    return fmt::format("any hundred levels  {:+.0f} to {:+.0f} points from what the pools want\n"
                       "defeats in a row    {}\n",
                       least, most, mostLosses);
}

/// As he goes on at this pace, if it is still to come.
int PlayedCareer::FindChampionDay() const
{
    const auto champion =
        std::ranges::find_if(battles, [](const Battle& one) { return one.Trophies >= ChampionTrophies; });
    const auto day = std::ranges::upper_bound(days, static_cast<std::size_t>(champion - battles.begin()));
    if (day != days.end()) return static_cast<int>(day - days.begin()) + 1;
    return static_cast<int>(days.size()) * ChampionTrophies / std::max(1, battles.back().Trophies);
}

std::string PlayedCareer::Figures() const
{
    std::vector<double> lengths;
    for (const Battle& battle : battles)
        lengths.push_back(battle.Seconds / 60);
    const std::size_t week = days[std::min<std::size_t>(days.size(), 7) - 1];
    const auto every = [&](std::size_t from, std::size_t to) {
        return static_cast<double>(to - from) / std::max(1, CountShopping(from, to));
    };
    const std::vector<Battle> duels = Of(true);
    return fmt::format("first upgrade       after battle {}\n"
                       "first projectile    after battle {}\n"
                       "first vehicle       after battle {}\n"
                       "a battle            {:.1f} minutes, nine in ten below {:.1f}\n"
                       "{}"
                       "something new       every {:.1f} battles in the first week, every {:.1f} later\n"
                       "duels won           {} %\n"
                       "Champion            on day {}\n",
                       FindFirst(&Shopper::Wealth::Upgrades), FindFirst(&Shopper::Wealth::Projectiles),
                       FindFirst(&Shopper::Wealth::Vehicles), Quantile(lengths, 0.5), Quantile(lengths, 0.9),
                       DescribeLosses(), every(0, week), every(week, battles.size()),
                       100 * std::ranges::count(duels, true, &Battle::HasWon) /
                           std::max<std::ptrdiff_t>(1, std::ssize(duels)),
                       FindChampionDay());
}

} // namespace KV
