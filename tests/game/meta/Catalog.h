/*
 * Builds a small set of configs for tanks, projectiles and levels in code and puts the managers of
 * the player's progress on top of them. Tests may change a Catalog first and then make a Garage
 * from it, whose construction checks the content. Progress goes from one Garage to another through
 * Save and Load. A copied Catalog shares its configs with the first one, since it holds them by
 * shared pointer.
 */
#pragma once

#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

/// A small catalogue: two tanks with two steps a star, three projectiles, five levels.
struct Catalog
{
    std::shared_ptr<PlayerVehiclesConfig> Vehicles = std::make_shared<PlayerVehiclesConfig>();
    std::shared_ptr<PlayerAmmoConfig> Ammo = std::make_shared<PlayerAmmoConfig>();
    std::shared_ptr<PlayerProgressionConfig> Progression = std::make_shared<PlayerProgressionConfig>();
    std::shared_ptr<VehicleFuelConfig> Fuel = std::make_shared<VehicleFuelConfig>();

    Catalog()
    {
        // Projectiles come first, because each vehicle puts the first of them into a slot.
        for (const char* id : {"Shell", "Volley", "Mine"})
            Ammo->Configs.push_back(Projectile(id));
        for (const char* id : {"Scout", "Titan"})
            Vehicles->Configs.push_back(Vehicle(id));
        Vehicles->StarterVehicle = Vehicles->Configs[0];
        Vehicles->FuelConfig = Fuel;
        Progression->Settings = {.MaxLevel = 5,
                                 .ExperiencePerLevel = 100,
                                 .LevelRewards = {{2, {{ItemType::HardCurrency, 1}, {ItemType::SoftCurrency, 20}}},
                                                  {4, {{ItemType::SoftCurrency, 40}}}}};
    }

private:
    static std::shared_ptr<PlayerProjectileConfig> Projectile(const char* id)
    {
        auto config = std::make_shared<PlayerProjectileConfig>();
        config->SetId(id);
        config->SharedConfig = std::make_shared<ProjectileConfig>();
        config->BaseDamage = 20;
        config->Acquisition.Method = std::make_shared<AutomaticRequirement>();
        for (const int damage : {5, 5, 10})
            config->UpgradeSteps.push_back({{ItemType::SoftCurrency, 10}, damage});
        return config;
    }

    std::shared_ptr<PlayerVehicleConfig> Vehicle(const char* id)
    {
        auto config = std::make_shared<PlayerVehicleConfig>();
        config->SetId(id);
        config->SharedConfig = std::make_shared<VehicleConfig>();
        config->BaseHealth = 100;
        config->BaseDamage = 5;
        config->BaseFuel = 35;
        config->Acquisition.Method = std::make_shared<AutomaticRequirement>();
        // Stars needed, then the default projectile: one slot starts with Shell, one is open but
        // empty, one opens at the first star.
        config->ProjectileSlots = {{0, Ammo->Configs[0]}, {0, nullptr}, {1, nullptr}};
        // Five stars of two steps with 10 health each add 100, so a finished tank has 200.
        for (int star = 0; star < 5; star++)
            config->UpgradeGroups.push_back(
                {{{{ItemType::SoftCurrency, 50 + star}, 10, 1, 2}, {{ItemType::SoftCurrency, 60}, 10, 1, 2}}});
        return config;
    }
};

/// The player's progress over it, without anything around.
struct Garage
{
    explicit Garage(Catalog catalog = {})
        : Settings(catalog.Vehicles, catalog.Ammo, catalog.Progression), Builds(Settings, catalog.Fuel, Power)
    {}

    /// What a program finds that starts on the progress of another one.
    void Load(const SaveData& saved)
    {
        // The three are loaded before the first one reconciles, so that a manager which looks at
        // another finds its saved state. Vehicles are built on Projectiles and come last.
        Progression.Load(saved);
        Projectiles.Load(saved);
        Vehicles.Load(saved);
        Progression.Reconcile();
        Projectiles.Reconcile();
        Vehicles.Reconcile();
    }

    SaveData Save()
    {
        SaveData saved;
        Progression.Save(saved);
        Projectiles.Save(saved);
        Vehicles.Save(saved);
        return saved;
    }

    // Members are made in this order, whatever the initialiser list says: Builds needs Power, and
    // Vehicles needs Projectiles and Builds.
    MetaProgressionConfigProvider Settings;
    CombatPowerCalculator Power{std::make_shared<CombatPowerConfig>()};
    VehicleBuildCalculator Builds;
    PlayerProgressionDataManager Progression{Settings};
    PlayerProjectileDataManager Projectiles{Settings};
    PlayerVehicleDataManager Vehicles{Settings, Projectiles, Builds};
};

} // namespace KV
