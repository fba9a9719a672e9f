/*
 * Lets contestants of one kind meet in seeded battles and sums up how each fares. PlayTournament
 * goes through the contestants in turn as the first of a pair; PlayRound draws the other one, the
 * sides, the level and the equipment, plays the battle and credits both. What isn't compared is
 * drawn once per battle and given to both sides, so a difference in results comes from the
 * contestants, the place and the luck of the battle.
 */
#include "tools/battle/Tournament.h"

#include "engine/core/Errors.h"
#include "game/common/WeightedRandom.h"
#include "game/common/WireboxProvider.h"
#include "game/meta/vehicles/VehicleBuildCalculator.h"

#include <cstdio>
#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr std::string_view Unsteered = "Glider"; // no bot steers it

struct Contestant
{
    std::string Name;
    int Battles = 0, Wins = 0, Undecided = 0;
    BotSide Sum;
};

class Tournament
{
public:
    Tournament(const std::string& kind, std::shared_ptr<BotDifficultyConfig> bot)
        : comparesVehicles(kind == "vehicles"), bot(std::move(bot))
    {
        if (!comparesVehicles && kind != "projectiles")
            throw ArgumentError("A tournament compares either vehicles or projectiles.");
        // Both lists are filled whichever kind is compared: one supplies the contestants, the
        // other the equipment that both sides share.
        for (const auto& vehicle : settings.Vehicles())
            vehicles.push_back(vehicle->Id());
        for (const auto& projectile : settings.Projectiles())
            if (projectile->Id() != Unsteered) projectiles.push_back(projectile->Id());
        for (const std::string& name : comparesVehicles ? vehicles : projectiles)
            contestants.push_back({name});
    }

    int Size() const { return static_cast<int>(contestants.size()); }

    void PlayRound(int first, std::uint64_t seed)
    {
        // These pointers lead into the vector of contestants, which must not grow after
        // construction.
        Contestant* sides[] = {&contestants[static_cast<std::size_t>(first)], nullptr};
        BotBattlePlan plan{.Player = bot, .Opponents = {bot}};
        // The draw is handed over to be made as part of the seeded battle, so that the seed
        // settles the pairing too. It captures by reference, which is why sides and plan can be
        // used after the battle to credit the results and name a fault.
        const auto draw = [&] {
            Random& random = Random::Current();
            // The offset runs from 1 to one less than the size, so nobody meets himself: with 5
            // contestants, first 3 and offset 4 give 7 % 5 = 2. This needs at least two
            // contestants.
            sides[1] = &contestants[static_cast<std::size_t>((first + random.Range(1, Size())) % Size())];
            if (random.Value() < 0.5f) std::swap(sides[0], sides[1]);
            plan.Level = PickAny(WireboxProvider::Resolve<LevelsConfig>()->Configs);
            plan.PlayerStarts = random.Value() < 0.5f;
            Arm(plan, sides[0]->Name, sides[1]->Name);
            return plan;
        };
        const BotBattleReport report = PlayOut(PlaySeededBattleAsync(seed, draw));
        // The outcome is told from the player's view, so a loss for him is the victory of the
        // other side. As the draw may have swapped them, sides[0] is the player here, not
        // necessarily `first`.
        Add(*sides[0], report.Player, report.Outcome, MatchOutcome::PlayerWon);
        Add(*sides[1], report.Opponents, report.Outcome, MatchOutcome::PlayerLost);
        for (const std::string& fault : report.Faults)
            std::printf("%s against %s in %s: %s\n", sides[0]->Name.c_str(), sides[1]->Name.c_str(),
                        plan.Level->Id().c_str(), fault.c_str());
    }

    void Print() const
    {
        std::printf("              battles  won  undecided  hits  damage of a shot\n");
        // Undecided battles don't count towards the win rate: 4 wins in 10 battles with 2
        // undecided are 50 %. Damage is averaged over all shots, misses included. The guards avoid
        // a division by zero.
        for (const Contestant& each : contestants)
            std::printf("%-12s %8d %3d %% %10d %3d %% %17.1f\n", each.Name.c_str(), each.Battles,
                        100 * each.Wins / std::max(each.Battles - each.Undecided, 1), each.Undecided,
                        100 * each.Sum.Hits / std::max(each.Sum.Shots, 1),
                        static_cast<double>(each.Sum.Damage) / std::max(each.Sum.Shots, 1));
    }

private:
    static void Add(Contestant& contestant, const BotSide& side, MatchOutcome outcome, MatchOutcome victory)
    {
        contestant.Battles++;
        contestant.Wins += outcome == victory;
        contestant.Undecided += outcome == MatchOutcome::InProgress;
        contestant.Sum += side;
    }

    /// At any point of a player's progress.
    void Arm(BotBattlePlan& plan, const std::string& player, const std::string& opponent) const
    {
        // The upper bound is exclusive, so MaxStars itself can be drawn. Both sides get the same
        // stars, and the projectile's number follows from them: 3 stars give 6.
        const int stars = Random::Current().Range(0, VehicleProgressionSettings::MaxStars + 1);
        const std::string &vehicle = PickAny(vehicles), &projectile = PickAny(projectiles);
        const auto build = [&](const std::string& name) {
            return builds.TryCalculate(comparesVehicles ? name : vehicle, stars, 0,
                                       {{{0, comparesVehicles ? projectile : name, 2 * stars}}});
        };
        plan.PlayerBuild = build(player);
        plan.OpponentBuild = build(opponent);
        if (!comparesVehicles) return;
        // Only the opponent is adjusted. With a combat power of 300 against 200 the scale is 1.5,
        // so his health of 1000 becomes 1500 and a strongest damage of 80 becomes 120. The cast
        // keeps the fraction.
        const double scale = static_cast<double>(plan.PlayerBuild->CombatPower) / plan.OpponentBuild->CombatPower;
        plan.OpponentBuild =
            builds.CreateAdjusted(*plan.OpponentBuild, ToInt32(RoundHalfAway(plan.OpponentBuild->Stats.Health * scale)),
                                  plan.OpponentBuild->StrongestActionDamage * scale);
    }

    // These are declared before the lists and so are ready when the constructor's body reads them.
    const MetaProgressionConfigProvider& settings = *WireboxProvider::Resolve<MetaProgressionConfigProvider>();
    const VehicleBuildCalculator& builds = *WireboxProvider::Resolve<VehicleBuildCalculator>();
    const bool comparesVehicles;
    const std::shared_ptr<BotDifficultyConfig> bot;
    std::vector<std::string> vehicles, projectiles;
    std::vector<Contestant> contestants;
};

} // namespace

int PlayTournament(const std::string& kind, const std::shared_ptr<BotDifficultyConfig>& bot, int count,
                   std::uint64_t seed)
{
    Tournament tournament(kind, bot);
    // Each battle counts for two contestants, hence the half: 12 of them with a count of 400 make
    // 2400 battles. Each is first in 200 and drawn as the other in about 200 more, so `count`
    // holds on average. The factor keeps runs with different seeds apart for up to a million
    // rounds.
    for (int round = 0; round < count * tournament.Size() / 2; round++)
        tournament.PlayRound(round % tournament.Size(), seed * 1'000'000 + static_cast<std::uint64_t>(round));
    tournament.Print();
    return 0;
}

} // namespace KV
