/*
 * Checks the vehicle figures and answers with the first fault found, or with an empty text if
 * there is none. The vehicle manager builds on these rules when it indexes groups and slots
 * without checks of its own. A vehicle adds its shared config to the checks of its progression,
 * and the catalogue adds what the starter needs.
 */
#include "game/meta/vehicles/PlayerVehiclesConfig.h"

#include <algorithm>
#include <limits>
#include <set>

namespace KV
{

std::string VehicleProgressionSettings::GetFault() const
{
    if (Rank < 1 || Rank > 10 || BaseHealth < 1 || BaseDamage < 0 || BaseFuel < 0 || UpgradeGroups.size() != MaxStars ||
        ProjectileSlots.empty())
        return "Invalid tank progression settings.";
    if (!Acquisition.Method || std::ranges::count(Acquisition.Gates, nullptr) > 0)
        return "Player content requires explicit acquisition settings.";
    // Totals of the base and the steps of all groups, in 64 bits so that a sum too large for an
    // int is found below instead of overflowing.
    std::int64_t health = BaseHealth, damage = BaseDamage, fuel = BaseFuel;
    for (const VehicleUpgradeGroup& group : UpgradeGroups)
    {
        if (group.Steps.empty()) return "Each tank star requires at least one upgrade step.";
        for (const VehicleUpgradeStep& step : group.Steps)
        {
            if (step.Health < 0 || step.Damage < 0 || step.Fuel < 0) return "Invalid tank upgrade step.";
            if (!step.Cost.IsPositive()) return "An upgrade requires one valid resource and a positive price.";
            health += step.Health;
            damage += step.Damage;
            fuel += step.Fuel;
        }
    }
    if (std::max({health, damage, fuel}) > std::numeric_limits<int>::max())
        return "Tank upgrade stats exceed the supported numeric range.";
    std::set<const PlayerProjectileConfig*> defaults;
    bool hasOpenSlot = false;
    for (const PlayerVehicleProjectileSlot& slot : ProjectileSlots)
    {
        if (slot.RequiredStars < 0 || slot.RequiredStars > MaxStars) return "Invalid tank projectile slot.";
        // Slots may go without a default projectile, and those don't count as repeats. The others
        // are compared by address.
        if (slot.DefaultProjectile && !defaults.insert(slot.DefaultProjectile.get()).second)
            return "A default tank loadout cannot repeat a projectile.";
        hasOpenSlot |= slot.RequiredStars == 0;
    }
    // Resolve relies on this to find a place for its fallback projectile at any number of stars.
    return hasOpenSlot ? "" : "Every tank needs an open projectile slot at zero stars.";
}

std::string PlayerVehicleConfig::GetFault() const
{
    if (!SharedConfig) return "Player vehicles require a shared vehicle config.";
    return VehicleProgressionSettings::GetFault();
}

std::string PlayerVehiclesConfig::GetFault() const
{
    // The second check catches an unset starter that matches an empty entry in the list, and
    // protects the access below.
    if (!std::ranges::count(Configs, StarterVehicle) || !StarterVehicle)
        return "The starter vehicle must belong to the player vehicle catalog.";
    // GrantStarter fills only slots that need no stars and have a default, so without one a new
    // player would get no projectile from it.
    const bool isArmed = std::ranges::any_of(StarterVehicle->ProjectileSlots, [](const auto& slot) {
        return slot.RequiredStars == 0 && slot.DefaultProjectile;
    });
    return isArmed ? "" : "The starter tank requires an initially equipped projectile.";
}

} // namespace KV
