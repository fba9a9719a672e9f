#include "game/levels/OpponentEntityFactory.h"

#include "game/battle/VehicleScope.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/battle/input/BaseProjectileInputController.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/ledger/CombatActionFactory.h"
#include "game/combat/shots/Armament.h"
#include "game/levels/bots/VehicleOpponentTurnController.h"

namespace KV
{

namespace
{

ArmamentSetup ArmamentOf(const OpponentEntitySetup& setup)
{
    std::vector<ArmamentEntryPointer> entries;
    for (const OpponentProjectileSetup& projectile : setup.Projectiles)
        entries.push_back(std::make_shared<const ArmamentEntry>(projectile.Config, projectile.ActionDamage));
    return ArmamentSetup(std::move(entries));
}

void ConfigureVehicle(Builder& vehicle, const OpponentEntitySetup& setup, const VehicleSpawnPose& pose)
{
    vehicle.Use(VehicleRuntimeStats{setup.FuelSeconds.value_or(0)});
    vehicle.Use(auto(pose));
    vehicle.Add<BotVehicleInputController>().As<IVehicleInputController>();
    if (!setup.CanTakeTurn()) return;
    vehicle.Use(ArmamentOf(setup));
    vehicle.Add<CombatActionFactory>().As<ICombatActionFactory>();
    vehicle.Add<BotProjectileInputController>().As<IProjectileInputController>();
    vehicle.Use(setup.DifficultyConfig);
    vehicle.Add<BotMovementSensor>();
    vehicle.Add<BotVehicleMovement>();
    vehicle.Add<BotAimStrokeDriver>();
    vehicle.Add<BotProjectileActionDriver>();
    vehicle.Add<BotVehicleBehavior>().As<IOpponentEvasionController>();
    vehicle.Add<BotProjectileSelector>();
    vehicle.Add<VehicleOpponentTurnController>().As<IOpponentTurnController>();
    VehicleScope::ConfigureArmedComposition(vehicle);
}

} // namespace

GameEntityScope& OpponentEntityFactory::Create(int index, const VehicleSpawnPose& pose,
                                               const OpponentEntitySetup& setup)
{
    auto identity = std::make_shared<EntityIdentityData>(index, false, Observable(setup.Name), Observable(setup.Avatar),
                                                         setup.CombatPower);
    const GameEntitySpawnRequest request{
        setup.EntityConfig, setup.Stats, std::move(identity), GameEntityRole::Opponent, {pose.Position, pose.Rotation}};
    return entities.Create(request, [&](Builder& entity) {
        entity.Use(auto(setup));
        if (dynamic_cast<const VehicleConfig*>(setup.EntityConfig.get())) ConfigureVehicle(entity, setup, pose);
    });
}

} // namespace KV
