/*
 * Assembles what a battle needs to know about an opponent, either from a pool and the progression
 * profile of the level or from a finished vehicle build. On the first way the pool gives a manual
 * entity or SelectVehicle finds one by rank, CreateArsenal fills the weapons up to the vehicle's
 * slots, and CreateProjectile scales their damage to the level. Combat power comes last, since it
 * depends on health and on the strongest weapon. The second way takes over the build's figures
 * without scaling them.
 */
#include "game/levels/opponents/OpponentEntitySetupFactory.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "game/common/WeightedRandom.h"
#include "game/levels/bots/BotDifficultyConfig.h"
#include "game/meta/vehicles/VehicleBuildCalculator.h"

#include <algorithm>
#include <fmt/format.h>
#include <limits>
#include <ranges>

namespace KV
{

namespace
{

// An empty arsenal gives 0.
double StrongestOf(const std::vector<OpponentProjectileSetup>& arsenal)
{
    double strongest = 0;
    for (const OpponentProjectileSetup& projectile : arsenal)
        strongest = std::max(strongest, projectile.ActionDamage);
    return strongest;
}

/// With how many kinds he comes, when there can be no more than so many.
int SelectCount(std::vector<BotProjectileCountConfig> options, int maximum)
{
    // The options came by value, so the difficulty keeps its own list. With a maximum of 3,
    // options for 2 and 3 stay and one for 4 goes; the weights of the rest decide between them.
    std::erase_if(options, [maximum](const BotProjectileCountConfig& option) { return option.Count > maximum; });
    if (!options.empty()) return WeightedRandom::Pick(options, &BotProjectileCountConfig::Weight)->Count;
    Log::Warning(fmt::format("No configured arsenal count fits the available limit of {} weapons.", maximum));
    // When no option fits, he takes as many as there can be, which may be 0.
    return maximum;
}

} // namespace

OpponentEntitySetup OpponentEntitySetupFactory::Create(const OpponentPoolConfig& pool,
                                                       std::shared_ptr<BotDifficultyConfig> difficulty,
                                                       std::string name,
                                                       const OpponentProgressionProfile& profile) const
{
    if (const std::string fault = pool.GetFault(); !fault.empty())
        throw InvalidOperationError(fmt::format("Opponent pool '{}': {}", pool.Name(), fault));
    OpponentEntitySetup setup{.EntityConfig = pool.ManualEntity,
                              .Stats = {pool.ManualHealth},
                              .BasicShotDamage = profile.BasicShotDamage,
                              .DifficultyConfig = std::move(difficulty),
                              .Name = std::move(name)};
    // A manual entity has no slots to count, so its arsenal is not limited by them.
    int capacity = std::numeric_limits<int>::max();
    if (!pool.IsManual())
    {
        // Entity and health given above for a manual pool are replaced here by those of the rank
        // and the profile.
        const PlayerVehicleConfig& vehicle = SelectVehicle(profile.Rank);
        setup.EntityConfig = vehicle.SharedConfig;
        setup.Stats = {profile.Health};
        capacity = static_cast<int>(settings.GetVehicle(vehicle.Id())->ProjectileSlots.size());
    }
    // Without a difficulty, or when the entity is no VehicleConfig, the arsenal stays empty and
    // counts as 0 in the combat power.
    if (setup.DifficultyConfig && dynamic_cast<const VehicleConfig*>(setup.EntityConfig.get()))
        setup.Projectiles = CreateArsenal(*setup.DifficultyConfig, capacity, profile);
    setup.Avatar = avatars.PickRandom();
    // Has to follow the choice of vehicle and arsenal, from which both figures come.
    setup.CombatPower = power.Calculate(setup.Stats.MaxHealth, StrongestOf(setup.Projectiles));
    return setup;
}

OpponentEntitySetup OpponentEntitySetupFactory::Create(const VehicleBuild& build,
                                                       std::shared_ptr<BotDifficultyConfig> difficulty,
                                                       std::string name, std::shared_ptr<AvatarConfig> avatar) const
{
    OpponentEntitySetup setup{.EntityConfig = build.VehicleConfig,
                              .Stats = {build.Stats.Health},
                              .DifficultyConfig = std::move(difficulty),
                              .Name = std::move(name),
                              .Avatar = std::move(avatar),
                              .CombatPower = build.CombatPower,
                              .FuelSeconds = build.FuelSeconds};
    // Equal weights: no weapon of a build is preferred over another.
    for (const ArmamentEntryPointer& entry : build.Armament.Entries())
        setup.Projectiles.push_back({entry->Config, entry->ActionDamage, 1});
    return setup;
}

/// One of the best that this rank allows.
const PlayerVehicleConfig& OpponentEntitySetupFactory::SelectVehicle(int rank) const
{
    std::vector<const PlayerVehicleConfig*> candidates;
    int bestRank = 0;
    for (const auto& vehicle : settings.Vehicles())
    {
        const int vehicleRank = settings.GetVehicle(vehicle->Id())->Rank;
        // Ranks 1, 3, 2, 3 under a limit of 3: the first 3 drops the 1, the 2 is passed over, and
        // both vehicles of rank 3 remain to choose from.
        if (vehicleRank > rank || vehicleRank < bestRank) continue;
        if (vehicleRank > bestRank) candidates.clear();
        bestRank = vehicleRank;
        candidates.push_back(vehicle.get());
    }
    if (candidates.empty())
        throw InvalidOperationError(fmt::format("No opponent vehicle exists at rank {} or below.", rank));
    return *PickAny(candidates);
}

OpponentEntitySetupFactory::Arsenal
OpponentEntitySetupFactory::CreateArsenal(const BotDifficultyConfig& difficulty, int capacity,
                                          const OpponentProgressionProfile& profile) const
{
    if (const std::string fault = difficulty.GetArsenalFault(); !fault.empty())
        throw InvalidOperationError(fmt::format("Bot difficulty '{}': {}", difficulty.Name(), fault));
    // The count is unsigned and the capacity signed, hence the comparison that heeds the sign. Too
    // many weapons are only worth a warning; the surplus at the end of the list is cut off below.
    if (const std::size_t count = difficulty.ExplicitProjectiles.size(); std::cmp_greater(count, capacity))
        Log::Warning(fmt::format("Bot difficulty '{}': The complete arsenal contains {} weapons, but the vehicle "
                                 "supports only {}.",
                                 difficulty.Name(), count, capacity));
    Arsenal arsenal;
    for (const BotProjectileConfig& entry : difficulty.ExplicitProjectiles | std::views::take(capacity))
        arsenal.push_back(CreateProjectile(*entry.Projectile, entry.ShotWeight, profile));
    if (!difficulty.UsesAutomaticArsenal()) return arsenal;

    // A copy, because entries are taken out of it below while the schedule has to stay whole for
    // other opponents.
    std::vector<OpponentProjectileScheduleEntry> candidates = progression.Config().ProjectileSchedule;
    std::erase_if(candidates, [&](const auto& entry) { return entry.StartStage > profile.LevelNumber; });
    // With 4 slots and 3 weapons open at this level, at most 3 can be drawn.
    const int maximum = std::min(capacity, static_cast<int>(candidates.size()));
    // Draws without putting back, so one entry of the schedule comes at most once and the weights
    // of those left decide the next draw. The limit above keeps the candidates from running out.
    for (int left = SelectCount(difficulty.ArsenalSizeOptions, maximum); left > 0; left--)
    {
        const auto* chosen = WeightedRandom::Pick(candidates, &OpponentProjectileScheduleEntry::InclusionWeight);
        arsenal.push_back(CreateProjectile(*chosen->Projectile, chosen->ShotWeight, profile));
        // The chosen entry is a pointer into the candidates, and its distance from their start is
        // the index to remove. Erasing moves the entries behind it, so the projectile has to be
        // made first.
        candidates.erase(candidates.begin() + (chosen - candidates.data()));
    }
    return arsenal;
}

/// As much stronger than the level's basic shot as the player's own projectile is.
OpponentProjectileSetup OpponentEntitySetupFactory::CreateProjectile(const PlayerProjectileConfig& projectile,
                                                                     float shotWeight,
                                                                     const OpponentProgressionProfile& profile) const
{
    const PlayerProjectileConfig& basic = *progression.Config().BasicProjectile;
    // Both damages are read from the player's catalog, so both projectiles have to be in it.
    if (!settings.HasProjectile(projectile.Id()) || !settings.HasProjectile(basic.Id()))
        throw InvalidOperationError("Opponent weapons must belong to the player projectile catalog.");
    // Both are measured at the same upgrade step, so that only the difference between the weapons
    // counts.
    const int reference = settings.GetProjectile(basic.Id())->GetDamage(profile.ReferenceAmmoUpgradeStep);
    const int own = settings.GetProjectile(projectile.Id())->GetDamage(profile.ReferenceAmmoUpgradeStep);
    // With damages of 30 for this one and 20 for the basic one, a basic shot of 50 becomes 75. The
    // cast comes first so that the division keeps its fraction. The basic projectile itself comes
    // out at the basic shot's damage.
    return {projectile.SharedConfig, static_cast<double>(own) * profile.BasicShotDamage / reference, shotWeight};
}

} // namespace KV
