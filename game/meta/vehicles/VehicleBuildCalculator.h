#pragma once

#include "game/meta/MetaProgressionConfigProvider.h"
#include "game/meta/vehicles/VehicleBuild.h"

#include <span>

namespace KV
{

class CombatPowerConfig : public Asset
{
public:
    float DamageToHealthFactor = 7; // how many points of health a point of damage is worth

private:
    BOOST_DESCRIBE_CLASS(CombatPowerConfig, (Asset), (DamageToHealthFactor), (), ())
};

/// Ranks vehicles against each other.
class CombatPowerCalculator
{
public:
    explicit CombatPowerCalculator(std::shared_ptr<CombatPowerConfig> config) : config(std::move(config)) {}

    float DamageToHealthFactor() const { return std::max(config->DamageToHealthFactor, 1.0f); }

    int Calculate(double health, double strongestActionDamage) const;

private:
    std::shared_ptr<CombatPowerConfig> config;
};

/// Works out what a vehicle is in battle at some point of its progress. Who owns it doesn't matter.
class VehicleBuildCalculator
{
public:
    VehicleBuildCalculator(MetaProgressionConfigProvider& settings, std::shared_ptr<VehicleFuelConfig> fuel,
                           CombatPowerCalculator& power)
        : settings(settings), fuel(std::move(fuel)), power(power)
    {}

    /// For a progress that exists.
    PlayerVehicleStats CalculateStats(std::string_view vehicleId, int stars, int step) const;

    /// Null when there is no such vehicle, progress, slot or projectile, or when something stands in it twice. Steps of
    /// projectiles beyond the last count as the last.
    VehicleBuildPointer TryCalculate(std::string_view vehicleId, int stars, int step,
                                     std::span<const VehicleBuildProjectile> projectiles) const;

    /// The same vehicle, stronger or weaker.
    VehicleBuildPointer CreateAdjusted(const VehicleBuild& source, int health, double strongestActionDamage) const;

private:
    MetaProgressionConfigProvider& settings;
    std::shared_ptr<VehicleFuelConfig> fuel;
    CombatPowerCalculator& power;
};

} // namespace KV
