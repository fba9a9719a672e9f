/*
 * Shows how far purchases carry a player in duels. First ten players who never pay rise through
 * the levels and leave their tanks in a league for each level; then, for each set of purchases,
 * new careers buy at the start, rise in the same way and meet one opponent on each level they
 * reach. The duels are fought by bots with the same settings on both sides. The leagues must be
 * complete before the first Arrange, which only reads them.
 */
#include "tools/career/PaidDuels.h"

#include "engine/host/Application.h"
#include "game/common/WireboxProvider.h"
#include "game/core/granting/GameContentGrantingSystem.h"
#include "game/core/purchases/IapProductsConfig.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/pvp/matchmaking/PvpMatchmaker.h"
#include "game/pvp/server/PvpLeagueTable.h"
#include "game/rehearsal/BotBattle.h"
#include "saves/JsonSaveHandler.h"
#include "saves/LocalSaveSource.h"
#include "saves/RecordStore.h"
#include "tools/career/QuickCareer.h"

#include <cstdio>
#include <fmt/ranges.h>
#include <map>

namespace KV
{

namespace
{

constexpr float Wins = 0.7f; // of the battles on the way
constexpr int FirstLevel = 3, LastLevel = 30;
constexpr int FreePlayers = 10;

// The empty set is recognised by being empty, not by its place; it gets a line of its own but
// stays out of the last total.
const std::vector<std::string> Purchases[] = {{}, // to compare the others with
                                              {"hard_small"},
                                              {"hard_medium"},
                                              {"hard_small", "hard_medium", "hard_large", "vehicle_gecko"}};

/// The tanks of those who never pay, when they have just reached a level.
struct League
{
    std::vector<PvpLeagueCacheRow> Rows;
    // A sum, not a mean: Arrange divides it by the number of rows.
    double Power = 0; // of all
};

struct Duel
{
    VehicleBuildPointer Player, Opponent;
    bool IsAgainstPlayer = false;
    double Strength = 1; // beside the others of his level
};

VehicleBuildPointer TankOf(const QuickCareer& career)
{
    const auto& vehicles = career.Game.Get<PlayerVehicleDataManager>();
    return vehicles.GetBuild(vehicles.Current().Value().Id);
}

int LevelOf(const QuickCareer& career)
{
    return career.Game.Get<PlayerProgressionDataManager>().Level();
}

/// False at the end of what is looked at.
bool ReachNextLevel(QuickCareer& career)
{
    // Fights on until the level differs from the one at the call and is at least FirstLevel. The
    // first call therefore goes straight on to level 3, and reaching 31 makes the answer false.
    for (const int before = LevelOf(career); LevelOf(career) == before || LevelOf(career) < FirstLevel;)
        career.Fight(Random::Current().Value() < Wins);
    return LevelOf(career) <= LastLevel;
}

void Join(std::map<int, League>& leagues, const std::string& name)
{
    QuickCareer career;
    while (ReachNextLevel(career))
    {
        // Taken just as the level is reached, so each player leaves one row for a level, with the
        // tank he had on arrival.
        const VehicleBuildPointer tank = TankOf(career);
        PvpLeagueCacheRow row{.Name = name, .Tank = tank->VehicleId, .Upgrades = {tank->Stars, tank->Step}};
        for (const VehicleBuildProjectile& projectile : tank->Projectiles)
        {
            // Ids and steps go together by index, so both must be added for each projectile.
            row.AmmoIds.push_back(projectile.ProjectileId);
            row.AmmoSteps.push_back(projectile.UpgradeStep);
        }
        League& league = leagues[LevelOf(career)];
        league.Rows.push_back(std::move(row));
        league.Power += tank->CombatPower;
    }
}

/// As if the server had shown it last.
void Show(QuickCareer& career, const std::vector<PvpLeagueCacheRow>& rows)
{
    const PvpLeagueCacheData table{.Shard = 1, .League = 0, .Rows = rows};
    Durabel::LocalSaveSource file(career.Game.Get<Durabel::JsonSaveHandler>(), "pvp_cache", "");
    Durabel::RecordStore(file, TypeOf<PvpLeagueCacheData>()).Save(&table);
    // Comes after saving, so that the restarted game finds the table among its saves.
    career.Restart();
}

void Pay(QuickCareer& career, const std::vector<std::string>& products)
{
    // Grants the rewards of the products directly, before the first battle of the career.
    for (const std::string& product : products)
        career.Game.Get<GameContentGrantingSystem>().Process(
            career.Game.Get<IapProductsConfig>().Find(product)->Rewards, "career");
    career.Player().ExchangeDiamonds();
}

/// One on each level.
std::vector<Duel> Arrange(const std::map<int, League>& leagues, const std::vector<std::string>& products,
                          const PvpBotChallenge& challenge)
{
    std::vector<Duel> duels;
    QuickCareer career;
    Pay(career, products);
    while (ReachNextLevel(career))
    {
        // at() throws if none of the free players has left a tank on this level, instead of making
        // an empty league.
        const League& league = leagues.at(LevelOf(career));
        Show(career, league.Rows);
        const VehicleBuildPointer tank = TankOf(career);
        const PvpOpponentPointer opponent =
            Application::Current().Finish(career.Game.Get<IPvpOpponentProvider>().Find(tank, challenge, {}));
        // The tank's power beside the mean of its league: 120 against ten tanks of 1000 together
        // is 120 * 10 / 1000 = 1.2.
        duels.push_back({tank, opponent->Build, opponent->Source == PvpOpponent::League,
                         tank->CombatPower * static_cast<double>(league.Rows.size()) / league.Power});
    }
    return duels;
}

bool Win(const Duel& duel, const std::shared_ptr<BotDifficultyConfig>& player)
{
    const auto& arenas = WireboxProvider::Resolve<PvpConfig>()->Maps;
    // The arena is drawn at random for each duel; player and opponent share one bot configuration,
    // which leaves the tanks and the first turn to make the difference.
    BotBattlePlan plan{.Level = arenas[static_cast<std::size_t>(Random::Current().Range(0, std::ssize(arenas)))].Level,
                       .Player = player,
                       .Opponents = {player},
                       .PlayerStarts = PvpMatchmaker::IsPlayerFirst(*duel.Player, *duel.Opponent),
                       .PlayerBuild = duel.Player,
                       .OpponentBuild = duel.Opponent};
    return PlayOut(PlayBotBattleAsync(plan)).Outcome == MatchOutcome::PlayerWon;
}

} // namespace

void PlayPaidDuels(const std::shared_ptr<BotDifficultyConfig>& player, int count)
{
    std::map<int, League> leagues;
    for (int i = 0; i < FreePlayers; i++)
        Join(leagues, fmt::format("Player {}", i));

    std::puts("duels  won  against players  strength  has bought");
    int allDuels = 0, allWins = 0;
    for (const std::vector<std::string>& products : Purchases)
    {
        int duels = 0, wins = 0, players = 0;
        double strength = 0;
        // Each of the four sets gets at least a quarter of count, always in whole careers so that
        // no level is left out. If a career gives 28 duels, one for each level from 3 to 30, a
        // count of 400 ends at 112, as 84 * 4 is still below 400.
        while (duels * std::ssize(Purchases) < count)
            for (const Duel& duel : Arrange(leagues, products, {0, player}))
            {
                duels++;
                wins += Win(duel, player);
                players += duel.IsAgainstPlayer;
                strength += duel.Strength;
            }
        // Shares are whole numbers, cut off, as in 2 wins of 3 giving 66 %.
        std::printf("%5d  %2d %%  %13d %%  %8.2f  %s\n", duels, 100 * wins / duels, 100 * players / duels,
                    strength / duels,
                    products.empty() ? "nothing" : fmt::format("{}", fmt::join(products, ", ")).c_str());
        std::fflush(stdout);
        if (products.empty()) continue;
        allDuels += duels;
        allWins += wins;
    }
    std::printf("%5d  %2d %%  of those who have paid\n", allDuels, 100 * allWins / allDuels);
}

} // namespace KV
