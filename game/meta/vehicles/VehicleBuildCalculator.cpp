/*
 * Turns a vehicle's progress and its chosen projectiles into a finished build that can be compared
 * by one number. TryCalculate checks the input, takes the figures from CalculateStats, adds the
 * vehicle's damage bonus to each projectile and hands health and the largest damage to
 * CombatPowerCalculator. CreateAdjusted starts from a finished build instead and rescales it
 * without going back to the settings. Both return a new object behind a pointer to const, so a
 * build that is already in use stays as it was.
 */
#include "game/meta/vehicles/VehicleBuildCalculator.h"

#include "engine/core/Math.h"

namespace KV
{

int CombatPowerCalculator::Calculate(double health, double strongestActionDamage) const
{
    // With 100 health, a factor of 7 and a strongest action of 20, the power is 100 + 7 * 20 =
    // 240.
    return ToInt32(RoundHalfAway(health + DamageToHealthFactor() * strongestActionDamage));
}

PlayerVehicleStats VehicleBuildCalculator::CalculateStats(std::string_view vehicleId, int stars, int step) const
{
    const VehicleProgressionSettings& vehicle = *settings.GetVehicle(vehicleId);
    PlayerVehicleStats stats{vehicle.BaseHealth, vehicle.BaseDamage, vehicle.BaseFuel};
    // Groups below `stars` count in full and the group at `stars` only up to `step`: 2 stars and
    // step 1 take groups 0 and 1 whole and one step of group 2. At MaxStars no group is left to be
    // taken in part, so `step` has no effect.
    for (int star = 0; star < std::min(stars + 1, VehicleProgressionSettings::MaxStars); star++)
    {
        const std::vector<VehicleUpgradeStep>& steps = vehicle.UpgradeGroups[star].Steps;
        // `first` must not be asked for more than the group holds, so `step` has to be from 0 to
        // its size. TryCalculate checks this before it calls.
        const std::size_t taken = star < stars ? steps.size() : step;
        for (const VehicleUpgradeStep& taking : std::span(steps).first(taken))
        {
            stats.Health += taking.Health;
            stats.DamageBonus += taking.Damage;
            stats.Fuel += taking.Fuel;
        }
    }
    return stats;
}

VehicleBuildPointer VehicleBuildCalculator::TryCalculate(std::string_view vehicleId, int stars, int step,
                                                         std::span<const VehicleBuildProjectile> projectiles) const
{
    if (!settings.HasVehicle(vehicleId)) return nullptr;
    const VehicleProgressionSettings& vehicle = *settings.GetVehicle(vehicleId);
    if (stars < 0 || stars > VehicleProgressionSettings::MaxStars || step < 0) return nullptr;
    // A step equal to the group's size is refused, because the same figures belong to the next
    // star at step 0. At MaxStars there is no further group, and the 1 leaves step 0 as the one
    // valid step.
    const std::size_t steps =
        stars < VehicleProgressionSettings::MaxStars ? vehicle.UpgradeGroups[stars].Steps.size() : 1;
    if (static_cast<std::size_t>(step) >= steps) return nullptr;

    auto build = std::make_shared<VehicleBuild>();
    build->VehicleId = vehicleId;
    build->VehicleConfig = settings.GetVehicleAsset(vehicleId);
    build->Stars = stars;
    build->Step = step;
    build->Stats = CalculateStats(vehicleId, stars, step);
    build->FuelSeconds = fuel->ToSeconds(build->Stats.Fuel);
    std::vector<ArmamentEntryPointer> armament;
    for (const VehicleBuildProjectile& projectile : projectiles)
    {
        const auto isRepeated = [&](const VehicleBuildProjectile& other) {
            return other.SlotIndex == projectile.SlotIndex || other.ProjectileId == projectile.ProjectileId;
        };
        // The range of the slot index has to be checked before it is used to read RequiredStars.
        // Repeats are sought among the projectiles accepted so far, so the second of a pair makes
        // the whole build fail.
        if (projectile.SlotIndex < 0 || projectile.SlotIndex >= std::ssize(vehicle.ProjectileSlots) ||
            stars < vehicle.ProjectileSlots[projectile.SlotIndex].RequiredStars || projectile.UpgradeStep < 0 ||
            std::ranges::any_of(build->Projectiles, isRepeated) || !settings.HasProjectile(projectile.ProjectileId))
            return nullptr;
        const ProjectileProgressionSettings& figures = *settings.GetProjectile(projectile.ProjectileId);
        const int upgrade = std::min(projectile.UpgradeStep, figures.MaxStep());
        const double damage = static_cast<double>(build->Stats.DamageBonus) + figures.GetDamage(upgrade);
        build->Projectiles.push_back({projectile.SlotIndex, projectile.ProjectileId, upgrade});
        armament.push_back(std::make_shared<const ArmamentEntry>(
            ArmamentEntry{settings.GetProjectileAsset(projectile.ProjectileId), damage, upgrade}));
        // Without projectiles this stays 0 and the power comes from health alone.
        build->StrongestActionDamage = std::max(build->StrongestActionDamage, damage);
    }
    build->Armament = ArmamentSetup(std::move(armament));
    build->CombatPower = power.Calculate(build->Stats.Health, build->StrongestActionDamage);
    return build;
}

VehicleBuildPointer VehicleBuildCalculator::CreateAdjusted(const VehicleBuild& source, int health,
                                                           double strongestActionDamage) const
{
    // One scale for all entries keeps their proportions: from a strongest action of 40 to one of
    // 60 it is 1.5, and a projectile of 20 becomes 30. A source without damage keeps its entries,
    // which also avoids a division by zero.
    const double scale = source.StrongestActionDamage > 0 ? strongestActionDamage / source.StrongestActionDamage : 1;
    std::vector<ArmamentEntryPointer> armament;
    for (const ArmamentEntryPointer& entry : source.Armament.Entries())
        armament.push_back(std::make_shared<const ArmamentEntry>(
            ArmamentEntry{entry->Config, entry->ActionDamage * scale, entry->UpgradeStep}));

    // The copy carries over progress, projectiles, fuel and damage bonus; what depends on the new
    // health and damage is replaced below.
    auto build = std::make_shared<VehicleBuild>(source);
    build->Stats.Health = health;
    build->Armament = ArmamentSetup(std::move(armament));
    build->StrongestActionDamage = strongestActionDamage;
    build->CombatPower = power.Calculate(health, strongestActionDamage);
    return build;
}

} // namespace KV
