/*
 * Plays one career of duels, in which a player's level climbs step by step, and tallies how he
 * fares. Before each duel the career wins campaign battles until the level fits the duel's number,
 * then it fights and adds the one result to several rows: level band, map, opponent, projectiles
 * met, who began, and the total. Progress lives in the game's own services and carries over from
 * duel to duel, so the numbers have to come in ascending order. The rows only ever grow, so each
 * printed table covers the whole career so far.
 */
#include "tools/battle/Duels.h"

#include "game/common/WireboxProvider.h"
#include "game/meta/chests/DailyChestsService.h"
#include "game/meta/rewards/BattleRewardsService.h"
#include "game/meta/upgrades/PlayerLoadoutService.h"
#include "game/pvp/PvpService.h"
#include "game/rehearsal/BotBattle.h"
#include "game/rehearsal/career/Shopper.h"

#include <cstdio>
#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr int LevelsOfRow = 10;

/// What duels have in common, and how they ended.
struct DuelRecord
{
    int Duels = 0, Wins = 0, Undecided = 0;
    // Both are sums over the duels of a row. Print divides them by Duels, so the wanted rate shown
    // is the mean of targets that may differ from duel to duel.
    float Wanted = 0, Seconds = 0;
    BotSide Player, Opponent;
};

class DuelCareer : public Living
{
public:
    DuelCareer(std::shared_ptr<BotDifficultyConfig> bot, int count, DuelTank tank)
        : bot(std::move(bot)), count(count), tank(tank)
    {}

    Task<> FightAsync(int number)
    {
        const int first = duels.GetUnlockLevel(), last = Get<MetaProgressionConfigProvider>().Player().MaxLevel;
        // Spreads the duels evenly over the levels in whole numbers: from 5 to 45 with a count of
        // 100, duel 50 asks for level 5 + 40 * 50 / 100 = 25. As the number stays below the count,
        // the last duel asks for 44, not 45.
        co_await RiseAsync(first + (last - first) * number / count);
        const float wanted =
            data.Data().Matches < config.EarlyMatches ? config.EarlyTargetWinRate : config.TargetWinRate;
        // Level and target are read before the duel, so that the rows describe the player as he
        // went into it.
        const int level = progression.Level();
        const BotDuel duel = co_await FightInTankAsync();
        for (const std::string& fault : duel.Report.Faults)
            std::printf("Duel %d, in %s: %s\n", number + 1, duel.Match->Map->Id().c_str(), fault.c_str());
        // Whole division rounds down to the start of the band: level 27 gives 27 / 10 * 10 = 20.
        Add(fmt::format("level {:2} on", level / LevelsOfRow * LevelsOfRow), duel, wanted);
        Add(duel.Match->Map->Id(), duel, wanted);
        Add("against " + duel.Match->Opponent->Difficulty->Name(), duel, wanted);
        // An opponent with three projectiles puts the duel into three rows, so these rows don't
        // add up to the total.
        for (const VehicleBuildProjectile& carried : duel.Match->Opponent->Build->Projectiles)
            Add("meets " + carried.ProjectileId, duel, wanted);
        Add(duel.Match->PlayerStarts ? "begins" : "follows", duel, wanted);
        Add("all", duel, wanted);
    }

    void Print() const
    {
        std::printf("                 duels   won  wanted  turns  minutes  hits  theirs  round limit\n");
        // A row comes into being in Add, which counts a duel at once, so Duels is at least 1 here.
        // Shots can still be zero, hence the guard there. The map sorts the rows by name.
        for (const auto& [name, record] : records)
            std::printf("%-16s %5d %3d %% %5.0f %% %6d %8.1f %3d %% %5d %% %12d\n", name.c_str(), record.Duels,
                        100 * record.Wins / record.Duels, 100 * record.Wanted / record.Duels,
                        (record.Player.Turns + record.Opponent.Turns) / record.Duels,
                        record.Seconds / 60 / record.Duels, 100 * record.Player.Hits / std::max(1, record.Player.Shots),
                        100 * record.Opponent.Hits / std::max(1, record.Opponent.Shots), record.Undecided);
    }

private:
    template <class T>
    static T& Get()
    {
        return *WireboxProvider::Resolve<T>();
    }

    /// Between duels he goes on with his strongest tank, and improves only that.
    Task<BotDuel> FightInTankAsync()
    {
        // A copy of the id, taken before the selection changes, so that the same tank can be put
        // back after the duel and the next shopping finds it selected.
        const std::string strongest = vehicles.Current().Value().Id;
        if (tank == DuelTank::Newest) Get<PlayerLoadoutService>().SelectVehicle(FindNewestTank());
        BotDuel duel = co_await PlayDuelAsync(bot);
        Get<PlayerLoadoutService>().SelectVehicle(strongest);
        co_return duel;
    }

    /// The catalogue has them in the order in which they are to be had.
    std::string FindNewestTank() const
    {
        std::string newest;
        // There is no early exit: a later owned tank replaces an earlier one. If he owns the first
        // and third of four, the third is returned; if he owns none, the name stays empty.
        for (const auto& config : Get<MetaProgressionConfigProvider>().Vehicles())
            if (vehicles.IsOwned(config->Id())) newest = config->Id();
        return newest;
    }

    /// Wins in the campaign, which nobody has to play for that, until he is so far.
    Task<> RiseAsync(int level)
    {
        auto& rewards = Get<BattleRewardsService>();
        // Nothing but the level ends this loop, so it relies on the wins and what follows them to
        // raise it. If he is there already, he only goes shopping once, with whatever he has
        // gained since the last time.
        while (progression.Level() < level)
        {
            rewards.CompleteBattle(rewards.BeginBattle(), MatchOutcome::PlayerWon);
            Get<DailyChestsService>().DebugEarn();
            co_await ShopAsync();
        }
        co_await ShopAsync();
    }

    Task<> ShopAsync()
    {
        if (tank != DuelTank::Plain) co_await shopper.ShopAsync();
    }

    void Add(const std::string& name, const BotDuel& duel, float wanted)
    {
        DuelRecord& record = records[name];
        record.Duels++;
        record.Wins += duel.Report.Outcome == MatchOutcome::PlayerWon;
        // The lower number of turns counts, so both sides must have used up their rounds. With a
        // limit of 10, turns of 10 and 9 don't count. This is independent of the outcome, so a
        // duel can be both won and at the limit.
        record.Undecided += std::min(duel.Report.Player.Turns, duel.Report.Opponents.Turns) >= config.MaxRounds;
        record.Wanted += wanted;
        record.Seconds += static_cast<float>(duel.Report.Seconds);
        record.Player += duel.Report.Player;
        record.Opponent += duel.Report.Opponents;
    }

    const std::shared_ptr<BotDifficultyConfig> bot;
    const int count;
    const DuelTank tank;
    const PvpConfig& config = Get<PvpConfig>();
    const PvpService& duels = Get<PvpService>();
    const PvpDataManager& data = Get<PvpDataManager>();
    const PlayerProgressionDataManager& progression = Get<PlayerProgressionDataManager>();
    const PlayerVehicleDataManager& vehicles = Get<PlayerVehicleDataManager>();
    Shopper shopper{Get<Scope>()};
    std::map<std::string, DuelRecord> records;
};

} // namespace

int PlayDuels(const std::shared_ptr<BotDifficultyConfig>& bot, int count, DuelTank tank)
{
    constexpr int Report = 50; // duels after which it tells how things stand
    DuelCareer career(bot, count, tank);
    for (int number = 0; number < count; number++)
    {
        PlayOut(career.FightAsync(number));
        if ((number + 1) % Report == 0) career.Print();
        std::fflush(stdout);
    }
    // Prints the rest unless the loop has just done so: 120 duels give tables after 50, 100 and
    // 120, but 100 duels only after 50 and 100.
    if (count % Report != 0) career.Print();
    return 0;
}

} // namespace KV
