#pragma once

#include "engine/ui/Sprite.h"
#include "game/combat/entities/GameEntityConfig.h"
#include "game/meta/projectiles/PlayerAmmoConfig.h"

#include <array>

namespace KV
{

/// What points of fuel are worth: all vehicles, those of opponents included, turn them into seconds of driving by it.
class VehicleFuelConfig : public Asset
{
public:
    float ToSeconds(int points) const { return SecondsPerPoint * static_cast<float>(points); }

    float SecondsPerPoint = 0.1f;

    static void Mark(Marks<VehicleFuelConfig>& marks) { marks[&VehicleFuelConfig::SecondsPerPoint].AtLeast(0.001); }

private:
    BOOST_DESCRIBE_CLASS(VehicleFuelConfig, (Asset), (SecondsPerPoint), (), ())
};

struct VehicleUpgradeStep
{
    ItemValue Cost;
    int Health = 0, Damage = 0, Fuel = 0; // more than before

    bool operator==(const VehicleUpgradeStep&) const = default;

    static void Mark(Marks<VehicleUpgradeStep>& marks) { marks.Row(); }
};
BOOST_DESCRIBE_STRUCT(VehicleUpgradeStep, (), (Cost, Health, Damage, Fuel))

/// The steps that lead from one star to the next.
struct VehicleUpgradeGroup
{
    std::vector<VehicleUpgradeStep> Steps;
};
BOOST_DESCRIBE_STRUCT(VehicleUpgradeGroup, (), (Steps))

/// A place for a projectile.
struct PlayerVehicleProjectileSlot
{
    int RequiredStars = 0;
    std::shared_ptr<PlayerProjectileConfig> DefaultProjectile; // may be empty

    bool operator==(const PlayerVehicleProjectileSlot&) const = default;
};
BOOST_DESCRIBE_STRUCT(PlayerVehicleProjectileSlot, (), (RequiredStars, DefaultProjectile))

/// The figures of one of the player's vehicles. They never change: the publisher's documents replace all of them.
struct VehicleProgressionSettings
{
    static constexpr int MaxStars = 5;

    int Rank = 1;
    int BaseHealth = 1, BaseDamage = 0, BaseFuel = 0;
    std::vector<VehicleUpgradeGroup> UpgradeGroups; // one for each star
    std::vector<PlayerVehicleProjectileSlot> ProjectileSlots;
    ContentAcquisitionConfig Acquisition;

    /// Why the game can't be played with them, or an empty text.
    std::string GetFault() const;
};
BOOST_DESCRIBE_STRUCT(VehicleProgressionSettings, (),
                      (Rank, BaseHealth, BaseDamage, BaseFuel, UpgradeGroups, ProjectileSlots, Acquisition))

/// A vehicle that the player can have.
class PlayerVehicleConfig : public ConfigAsset, public VehicleProgressionSettings
{
public:
    using ConfigAsset::ConfigAsset;

    std::shared_ptr<VehicleConfig> SharedConfig; // as it fights
    std::shared_ptr<Sprite> Icon;
    std::string DisplayName; // reads alike in all languages

    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(PlayerVehicleConfig, (ConfigAsset, VehicleProgressionSettings),
                         (SharedConfig, Icon, DisplayName), (), ())
};

/// All vehicles that a player can have, in the order in which they are shown.
class PlayerVehiclesConfig : public ConfigsAsset<PlayerVehicleConfig>
{
public:
    std::shared_ptr<VehicleFuelConfig> FuelConfig;
    std::shared_ptr<PlayerVehicleConfig> StarterVehicle;

    std::string GetFault() const;

    static void Mark(Marks<PlayerVehiclesConfig>& marks)
    {
        marks[&PlayerVehiclesConfig::FuelConfig].Required();
        marks[&PlayerVehiclesConfig::StarterVehicle].Required();
    }

private:
    BOOST_DESCRIBE_CLASS(PlayerVehiclesConfig, (ConfigsAsset<PlayerVehicleConfig>), (FuelConfig, StarterVehicle), (),
                         ())
};

/// All vehicles that fight, the player's and others.
class GameEntitiesConfig : public ConfigsAsset<GameEntityConfig>
{
public:
    std::shared_ptr<VehicleFuelConfig> FuelConfig;

private:
    BOOST_DESCRIBE_CLASS(GameEntitiesConfig, (ConfigsAsset<GameEntityConfig>), (FuelConfig), (), ())
};

} // namespace KV
