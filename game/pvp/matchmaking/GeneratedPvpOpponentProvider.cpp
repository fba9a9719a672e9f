/*
 * Makes up an opponent around the player's build, so that health times damage comes out about
 * equal on both sides. Find picks a name, awaits GenerateBuild for the vehicle and adds an avatar
 * and trophies near the player's. GenerateBuild drives a Search, which derives the wanted strength
 * and health from the player, tries vehicles a few a frame and sorts the good ones into close and
 * wider. Choose prefers close, then wider, then a fallback; if even that fails, the player's own
 * build is used.
 */
#include "game/pvp/matchmaking/GeneratedPvpOpponentProvider.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "game/common/WeightedRandom.h"
#include "game/pvp/matchmaking/PvpBattleHits.h"

#include <map>

namespace KV
{

/// One search for a vehicle. Strength is health times damage of a shot.
class GeneratedPvpOpponentProvider::Search
{
public:
    // Each value builds on earlier ones: strength and health need the shot, and the shot needs the
    // player. A shot of 100 and 1000 health make a strength of 100000, which candidates are
    // measured against.
    Search(const GeneratedPvpOpponentProvider& provider, const VehicleBuild& player)
        : provider(provider), config(provider.config), vehicles(provider.settings.Vehicles()), player(player),
          projectiles(FindUnlockableProjectiles()), playerShot(CalculatePlayerShot()),
          strength(playerShot * player.Stats.Health), health(playerShot * provider.power.DamageToHealthFactor()),
          first(Random::Current().Range(0, static_cast<int>(vehicles.size())))
    {}

    bool CanTry() const { return !projectiles.empty() && !vehicles.empty(); }

    /// Makes a vehicle, and keeps it when it is good enough.
    void Try(int attempt)
    {
        // Goes round the list from a random start, so the vehicles take turns: of 5, with first at
        // 3, come 3, 4, 0, 1, 2, then 3 again.
        const std::size_t place = static_cast<std::size_t>(first + attempt) % vehicles.size();
        const VehicleBuildPointer candidate = GenerateCandidate(vehicles[place]->Id());
        if (!candidate || !PvpBattleHits::ArePlayable(config.PlayableHits, player, playerShot, *candidate)) return;
        const double difference = GetDifference(*candidate);
        // With tolerances of 0.1 and 0.3, a difference of 0.05 is close, 0.2 is wider, and 0.4 is
        // dropped.
        if (difference <= config.InitialPowerTolerance)
            close.push_back(candidate);
        else if (difference <= config.MaximumPowerTolerance)
            wider.push_back(candidate);
    }

    /// One of those that were kept, or the best that can be done without any; null when that is nothing.
    VehicleBuildPointer Choose() const
    {
        if (!close.empty()) return PickByVehicle(close);
        return wider.empty() ? CreateFallbackBuild() : PickByVehicle(wider);
    }

private:
    /// A point of a vehicle's progress.
    struct State
    {
        int Stars = 0, Step = 0;
        PlayerVehicleStats Stats;
    };

    struct TunedProjectile
    {
        std::string Id;
        int Step = 0;
        float Weight = 0;
        double Damage = 0;
    };

    /// Those that the player has, or could have by now: whatever they cost, and whether they are bought or dealt.
    std::vector<PvpBotProjectileConfig> FindUnlockableProjectiles() const
    {
        std::vector<PvpBotProjectileConfig> found;
        for (const PvpBotProjectileConfig& each : config.BotProjectiles)
            if (each.IsValid() && IsUnlockable(each.Projectile->Id())) found.push_back(each);
        return found;
    }

    bool IsUnlockable(const std::string& projectile) const
    {
        // HasProjectile comes first because GetProjectile's result is used unchecked. An owned
        // projectile counts whatever its gates say.
        return provider.settings.HasProjectile(projectile) &&
               (provider.projectiles.IsOwned(projectile) ||
                provider.restrictions.IsPassed(provider.settings.GetProjectile(projectile)->Acquisition.Gates));
    }

    double CalculatePlayerShot() const
    {
        // A reference projectile of 80 damage with a bonus of 20 makes a shot of 100. Without a
        // configured reference, or player data for it, the strongest action is used.
        const PlayerProjectileData* reference =
            config.ReferenceProjectile ? provider.projectiles.TryGet(config.ReferenceProjectile->Id()) : nullptr;
        return reference ? player.Stats.DamageBonus + reference->StepData().Value()->Damage
                         : player.StrongestActionDamage;
    }

    double GetDifference(const VehicleBuild& build) const
    {
        // Avoids a division by zero; the huge result keeps the candidate out. Otherwise the
        // difference is relative: 120 damage times 900 health is 108000, which against 100000
        // gives 0.08.
        if (strength <= 0) return std::numeric_limits<double>::max();
        return std::abs(build.StrongestActionDamage * build.Stats.Health - strength) / strength;
    }

    std::vector<State> GetStates(const std::string& vehicleId) const
    {
        std::vector<State> states;
        const auto& groups = provider.settings.GetVehicle(vehicleId)->UpgradeGroups;
        const auto add = [&](int stars, int step) {
            states.push_back({stars, step, provider.builds.CalculateStats(vehicleId, stars, step)});
        };
        for (int stars = 0; stars < std::ssize(groups); stars++)
            for (int step = 0; step < std::ssize(groups[static_cast<std::size_t>(stars)].Steps); step++)
                add(stars, step);
        // The state with all groups done belongs to no group, so it is added separately. Groups of
        // 3 and 2 steps give (0,0), (0,1), (0,2), (1,0), (1,1) and (2,0).
        add(static_cast<int>(groups.size()), 0);
        return states;
    }

    VehicleBuildPointer GenerateCandidate(const std::string& vehicleId)
    {
        auto found = healthyStates.find(vehicleId);
        if (found == healthyStates.end())
        {
            std::vector<State> states = GetStates(vehicleId);
            // A wanted health of 1000 and a tolerance of 0.25 keep 750 to 1250.
            std::erase_if(states, [this](const State& state) {
                return std::abs(state.Stats.Health - health) > config.HealthTolerance * health;
            });
            // Kept even when empty, so a vehicle whose health never fits is worked out only once
            // in a search.
            found = healthyStates.emplace(vehicleId, std::move(states)).first;
        }
        if (found->second.empty()) return nullptr;
        const State& state = PickAny(found->second);
        // Less health asks for more damage: a strength of 100000 over 800 health gives 125 a shot,
        // and a tolerance of 0.2 then allows 100 to 150. The max prevents a division by zero.
        const double targetDamage = strength / std::max(1, state.Stats.Health);
        return CreateBuild(vehicleId, state, targetDamage, targetDamage * config.MaximumPowerTolerance);
    }

    /// Arms the vehicle with projectiles of about that damage; null when there are none.
    VehicleBuildPointer CreateBuild(const std::string& vehicleId, const State& state, double targetDamage,
                                    double allowedDifference) const
    {
        std::vector<int> slots;
        const auto& allSlots = provider.settings.GetVehicle(vehicleId)->ProjectileSlots;
        for (int slot = 0; slot < std::ssize(allSlots); slot++)
            if (allSlots[static_cast<std::size_t>(slot)].RequiredStars <= state.Stars) slots.push_back(slot);
        std::vector<TunedProjectile> choices;
        for (const PvpBotProjectileConfig& each : projectiles)
        {
            TunedProjectile tuned = Tune(each, state.Stats.DamageBonus, targetDamage);
            if (std::abs(tuned.Damage - targetDamage) <= allowedDifference) choices.push_back(std::move(tuned));
        }
        if (slots.empty() || choices.empty()) return nullptr;

        // From one projectile up to one for each open slot, but no more than there are choices, as
        // none is drawn twice. Range excludes its upper end, hence the + 1.
        const std::size_t count = std::min(
            static_cast<std::size_t>(Random::Current().Range(1, static_cast<int>(slots.size()) + 1)), choices.size());
        std::vector<VehicleBuildProjectile> carried;
        for (std::size_t i = 0; i < count; i++)
        {
            // Points into choices, so its values must be copied before the erase below invalidates
            // it.
            const TunedProjectile* drawn = WeightedRandom::Pick(choices, &TunedProjectile::Weight);
            carried.push_back({slots[i], drawn->Id, drawn->Step});
            choices.erase(choices.begin() + (drawn - choices.data()));
        }
        return provider.builds.TryCalculate(vehicleId, state.Stars, state.Step, carried);
    }

    /// The upgrade step at which it does nearly the damage that is wanted. Each step does more than the last.
    TunedProjectile Tune(const PvpBotProjectileConfig& projectile, int damageBonus, double targetDamage) const
    {
        const ProjectileProgressionSettings& figures = *provider.settings.GetProjectile(projectile.Projectile->Id());
        const auto damageAt = [&](int step) { return static_cast<double>(damageBonus) + figures.GetDamage(step); };
        TunedProjectile best{projectile.Projectile->Id(), 0, projectile.Weight, damageAt(0)};
        // A binary search that remembers the nearest step seen, on either side of the target; it
        // relies on damage rising with the step. With damages of 10, 20, 30 and 40 and a target of
        // 27, it looks at step 1, then at step 2, and keeps step 2, which is 3 off.
        for (int least = 0, most = figures.MaxStep(); least <= most;)
        {
            const int middle = least + (most - least) / 2;
            const double damage = damageAt(middle);
            if (std::abs(damage - targetDamage) < std::abs(best.Damage - targetDamage))
                best.Step = middle, best.Damage = damage;
            if (damage < targetDamage)
                least = middle + 1;
            else
                most = middle - 1;
        }
        return best;
    }

    /// All vehicles are equally likely, however many were made of each.
    static VehicleBuildPointer PickByVehicle(std::vector<VehicleBuildPointer> builds)
    {
        // Draws the vehicle first and then one of its builds, so nine builds of one vehicle don't
        // outweigh a single build of another. The string chosen lives in ids, so erasing from
        // builds leaves it valid.
        std::vector<std::string> ids;
        for (const VehicleBuildPointer& build : builds)
            if (std::ranges::count(ids, build->VehicleId) == 0) ids.push_back(build->VehicleId);
        const std::string& chosen = PickAny(ids);
        std::erase_if(builds, [&](const VehicleBuildPointer& build) { return build->VehicleId != chosen; });
        return PickAny(builds);
    }

    /// The vehicle whose health fits best, made as strong as it has to be.
    VehicleBuildPointer CreateFallbackBuild() const
    {
        std::string vehicleId;
        State nearest;
        const auto gap = [this](const State& state) { return std::abs(state.Stats.Health - health); };
        // The health tolerance doesn't apply here. The empty id lets the first state in, while
        // nearest holds no real one yet.
        for (const auto& vehicle : vehicles)
            for (const State& state : GetStates(vehicle->Id()))
                if (vehicleId.empty() || gap(state) < gap(nearest)) vehicleId = vehicle->Id(), nearest = state;
        if (vehicleId.empty()) return nullptr;
        const double targetDamage = strength / std::max(1, nearest.Stats.Health);
        // With an infinite allowance no projectile is refused for its damage, but each is still
        // tuned as near to the target as it gets.
        const auto build = CreateBuild(vehicleId, nearest, targetDamage, std::numeric_limits<double>::infinity());
        return build ? ClampToPlayableHits(*build) : nullptr;
    }

    VehicleBuildPointer ClampToPlayableHits(const VehicleBuild& bot) const
    {
        const double toDestroyBot = PvpBattleHits::Calculate(bot.Stats.Health, playerShot);
        const double toDestroyPlayer = PvpBattleHits::Calculate(player.Stats.Health, bot.StrongestActionDamage);
        const auto clamp = [this](double hits) { return config.PlayableHits.Clamp(static_cast<float>(hits)); };
        int botHealth = bot.Stats.Health;
        // Rounded down so that no extra hit is needed. If 3 to 6 hits are playable and the shot is
        // 100, a bot of 1000 health needs 10, so it gets 600.
        if (!PvpBattleHits::IsWithin(config.PlayableHits, toDestroyBot))
            botHealth = std::max(1, ToInt32(std::floor(clamp(toDestroyBot) * playerShot)));
        double strongest = bot.StrongestActionDamage;
        // Rounded up for the same reason: to destroy 1000 health in 6 hits takes 1000 / 6, which
        // becomes 167 a shot.
        if (!PvpBattleHits::IsWithin(config.PlayableHits, toDestroyPlayer))
            strongest = std::max(1.0, std::ceil(player.Stats.Health / static_cast<double>(clamp(toDestroyPlayer))));
        return provider.builds.CreateAdjusted(bot, botHealth, strongest);
    }

    // The order of these members is the order of their initialisation, and later ones are
    // calculated from earlier ones, so they can't be rearranged freely.
    const GeneratedPvpOpponentProvider& provider;
    const PvpMatchmakingConfig& config;
    const PlayerVehiclesConfig::List& vehicles;
    const VehicleBuild& player;
    const std::vector<PvpBotProjectileConfig> projectiles;
    const double playerShot, strength;
    const double health;                                     // that an opponent should have
    const int first;                                         // vehicle
    std::map<std::string, std::vector<State>> healthyStates; // by vehicle, those with about that health
    std::vector<VehicleBuildPointer> close, wider;           // by their difference in strength
};

Task<PvpOpponentPointer> GeneratedPvpOpponentProvider::Find(VehicleBuildPointer player, PvpBotChallenge challenge,
                                                            Token token)
{
    if (token.IsCancelled() || !player || player->Projectiles.empty()) co_return nullptr;
    std::string name = PickName();
    if (name.empty())
    {
        Log::Error("PvP matchmaking requires opponent names.");
        co_return nullptr;
    }
    VehicleBuildPointer build = co_await GenerateBuild(player, token);
    if (!build) co_return nullptr;

    const int trophies = duels.Data().Trophies;
    // The upper end is excluded, so a spread of 50 shifts by -50 to 50. For a player with 30
    // trophies that gives -20 to 80, and what is below zero becomes 0.
    const int shift = Random::Current().Range(-config.TrophySpread, SaturatingAdd(config.TrophySpread, 1));
    co_return std::make_shared<PvpOpponent>(PvpOpponent{.Name = std::move(name),
                                                        .Avatar = avatars.PickRandom(),
                                                        .Trophies = std::max(0, SaturatingAdd(trophies, shift)),
                                                        .Build = std::move(build),
                                                        .Difficulty = challenge.Config,
                                                        .DifficultyTier = challenge.Tier,
                                                        .Source = PvpOpponent::Generated});
}

/// Without anything to choose from the player meets his own vehicle.
Task<VehicleBuildPointer> GeneratedPvpOpponentProvider::GenerateBuild(VehicleBuildPointer player, Token token)
{
    constexpr int attemptsAFrame = 8;
    Search search(*this, *player);
    // Makes at least one attempt even if the config says 0, provided there is something to try.
    // The waits before attempts 0, 8, 16 and so on spread the work over frames and notice a
    // cancelled token.
    for (int attempt = 0; search.CanTry() && attempt < std::max(1, config.CandidateAttempts); attempt++)
    {
        if (attempt % attemptsAFrame == 0 && !co_await UnlessCancelled(NextFrame(token))) co_return nullptr;
        search.Try(attempt);
    }
    // The loop doesn't run when there is nothing to try, so cancellation is checked here too. Null
    // therefore means cancelled, never that no vehicle was found.
    if (token.IsCancelled()) co_return nullptr;
    VehicleBuildPointer build = search.Choose();
    co_return build ? build : player;
}

std::string GeneratedPvpOpponentProvider::PickName() const
{
    if (!config.Names || config.Names->Names.empty()) return {};
    const std::vector<std::string>& names = config.Names->Names;
    // Goes round the list once from a random start, so it ends even when every name is the
    // player's: of 3, from 2, it looks at 2, 0 and 1.
    const std::size_t first = static_cast<std::size_t>(Random::Current().Range(0, static_cast<int>(names.size())));
    for (std::size_t i = 0; i < names.size(); i++)
        if (const std::string& name = names[(first + i) % names.size()];
            !EqualsIgnoringCase(name, profile.PublicName()))
            return name;
    return {};
}

} // namespace KV
