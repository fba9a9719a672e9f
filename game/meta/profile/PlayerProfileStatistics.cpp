/*
 * Works out the figures that need a walk over the configured vehicles or the trophy sources,
 * afresh on each call.
 */
#include "game/meta/profile/PlayerProfileStatistics.h"

namespace KV
{

int PlayerProfileStatistics::TanksUnlocked() const
{
    return static_cast<int>(std::ranges::count_if(
        settings.Vehicles(), [&](const auto& vehicle) { return vehicles.IsOwned(vehicle->Id()); }));
}

int PlayerProfileStatistics::TotalPower() const
{
    int power = 0;
    // An owned vehicle without a build adds nothing, and a sum too large for an int stays at the
    // limit.
    for (const auto& vehicle : settings.Vehicles())
        if (vehicles.IsOwned(vehicle->Id()))
            if (const auto build = vehicles.GetBuild(vehicle->Id())) power = SaturatingAdd(power, build->CombatPower);
    return power;
}

int PlayerProfileStatistics::Trophies() const
{
    int won = 0;
    for (const ITrophies& source : trophies)
        won += source.Trophies();
    return won;
}

} // namespace KV
