#include "game/levels/bots/InstallBot.h"

#include "game/battle/VehicleScope.h"
#include "game/combat/ledger/CombatActionFactory.h"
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

} // namespace

void InstallBot(Builder& vehicle, const OpponentEntitySetup& setup)
{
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

} // namespace KV
