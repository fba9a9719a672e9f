#pragma once

#include "engine/data/ResourceReference.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/projectiles/ProjectileConfig.h"

namespace KV
{

/// A kind of entity that fights.
class GameEntityConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    ResourceReference<GameEntityScope> Model;
    int Health = 100;

    static void Mark(Marks<GameEntityConfig>& marks) { marks[&GameEntityConfig::Health].AtLeast(1); }

private:
    BOOST_DESCRIBE_CLASS(GameEntityConfig, (ConfigAsset), (Model, Health), (), ())
};

/// A vehicle that drives, aims and fires. The player's has its values from its upgrades instead.
class VehicleConfig : public GameEntityConfig
{
public:
    using GameEntityConfig::GameEntityConfig;

    int Fuel = 100; // points
    std::vector<std::shared_ptr<ProjectileConfig>> Projectiles;

    static void Mark(Marks<VehicleConfig>& marks) { marks[&VehicleConfig::Fuel].AtLeast(0); }

private:
    BOOST_DESCRIBE_CLASS(VehicleConfig, (GameEntityConfig), (Fuel, Projectiles), (), ())
};

} // namespace KV
