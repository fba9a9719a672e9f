/*
 * Plays the running game one day at a time and keeps a log of the battles. PlayDayAsync walks
 * through the day's timetable, and both kinds of battle end in NoteAsync, which lets the shopper
 * spend before it appends the entry. The log takes its day from `day`, while `nextDay` keeps the
 * game's clock in step with it.
 */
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

/// What the pools want the player to win.
float AimOf(const MissionLevelMode& level)
{
    // A level needs at least one pool, and each must choose with an AdaptiveOpponentBotSelector,
    // or the cast throws.
    float sum = 0;
    for (const auto& pool : level.OpponentPools())
        sum += dynamic_cast<const AdaptiveOpponentBotSelector&>(*pool->BotSelector).TargetWinRate;
    return sum / static_cast<float>(level.OpponentPools().size());
}

/// How good the pools have become for the player.
float DifficultyOf(const MissionLevelMode& level, const MissionDifficultyService& difficulties)
{
    float sum = 0;
    for (const auto& pool : level.OpponentPools())
    {
        const auto& selector = dynamic_cast<const AdaptiveOpponentBotSelector&>(*pool->BotSelector);
        // A pool without a stored difficulty counts with the one it starts from.
        sum += difficulties.GetDifficulty(*pool).value_or(selector.StartDifficulty);
    }
    return sum / static_cast<float>(level.OpponentPools().size());
}

} // namespace

PlayedCareer::PlayedCareer(Scope& game, std::shared_ptr<BotDifficultyConfig> player)
    : game(game), player(std::move(player)), shopper(game), log{.Start = shopper.Owns()},
      nextDay(Clock::Current().UtcTicks() + Day)
{}

Task<> PlayedCareer::PlayDayAsync()
{
    co_await Get<FreeHardOfferService>().ClaimAsync(false, {});
    for (const bool isDuel : IsDuelNext)
        co_await (isDuel ? FightDuelAsync() : PlayLevelAsync());
    day++;
    // Battles may have moved the clock already, so only the rest of the day is skipped, and
    // nothing if they ran past its end. Counting on from `nextDay` rather than from now keeps a
    // long day from shifting the later ones.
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
    // Read before the battle, so that the log tells what he faced and not what the result made of
    // it.
    const float difficulty = DifficultyOf(*mission, Get<MissionDifficultyService>());
    const BotBattleReport report = co_await PlayUnwatchedAsync({next.LevelConfig, next.WindSettings, player, install});
    if (report.Outcome == MatchOutcome::PlayerWon) Get<LevelsDataManager>().CompleteCurrentLevel();
    co_await NoteAsync(report, {.Place = next.LevelConfig->Id(), .Difficulty = difficulty, .Aim = AimOf(*mission)});
}

Task<> PlayedCareer::FightDuelAsync()
{
    // While duels are locked, their slots pass without a battle, shopping or an entry in the log.
    if (!Get<PvpService>().IsUnlocked()) co_return;
    const BotDuel duel = co_await PlayDuelAsync(player);
    co_await NoteAsync(duel.Report,
                       {.Place = duel.Match->Map->Id(), .IsDuel = true, .Aim = Get<PvpConfig>().TargetWinRate});
}

Task<> PlayedCareer::NoteAsync(BotBattleReport report, CareerBattle battle)
{
    for (const std::string& fault : report.Faults)
        std::printf("FAULT in battle %zu: %s\n", log.Battles.size() + 1, fault.c_str());
    // Shopping comes first, so that the entry tells what he owns after he has spent his earnings.
    co_await shopper.ShopAsync();
    battle.Day = day;
    battle.HasWon = report.Outcome == MatchOutcome::PlayerWon;
    // Above 1 the player was the stronger: 1200 against 1000 gives 1.2.
    battle.Strength = static_cast<double>(report.Player.Power) / report.Opponents.Power;
    battle.Seconds = report.Seconds;
    battle.Owns = shopper.Owns();
    battle.Trophies = Get<PvpService>().Trophies();
    log.Battles.push_back(std::move(battle));
}

// ---- Telling of it

std::string PlayedCareer::Heading()
{
    return fmt::format("day  won  duels  trophies  campaign  {}", Shopper::Heading());
}

std::string PlayedCareer::LastDay() const
{
    // PlayDayAsync has already raised `day`, so the day just played is `day - 1`. A win adds 1 to
    // the count of its kind, a loss 0.
    int levels = 0, duels = 0;
    for (const CareerBattle& battle : log.Battles)
        if (battle.Day == day - 1) (battle.IsDuel ? duels : levels) += battle.HasWon;
    return fmt::format("{:3}  {:3}  {:5}  {:8}  {:8}  {}", day - 1, levels, duels, Get<PvpService>().Trophies(),
                       Get<LevelsDataManager>().CurrentLevelNumber().Value(), shopper.Describe());
}

} // namespace KV
