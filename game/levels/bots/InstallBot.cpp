/*
 * Registers in the vehicle's builder the components of a self-playing opponent, together with the
 * difficulty taken from its setup. Three of them are also offered under the interfaces of the
 * input, evasion and turn controllers.
 */
#include "game/levels/bots/InstallBot.h"

#include "game/levels/bots/VehicleOpponentTurnController.h"

namespace KV
{

void InstallBot(Builder& vehicle, const OpponentEntitySetup& setup)
{
    vehicle.Add<BotProjectileInputController>().As<IProjectileInputController>();
    vehicle.Use(setup.DifficultyConfig);
    vehicle.Add<BotMovementSensor>();
    vehicle.Add<BotVehicleMovement>();
    vehicle.Add<BotAimStrokeDriver>();
    vehicle.Add<BotProjectileActionDriver>();
    vehicle.Add<BotVehicleBehavior>().As<IOpponentEvasionController>();
    vehicle.Add<BotProjectileSelector>();
    vehicle.Add<VehicleOpponentTurnController>().As<IOpponentTurnController>();
}

} // namespace KV
