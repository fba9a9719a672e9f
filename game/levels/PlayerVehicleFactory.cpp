/*
 * Makes the player's battle setup from a vehicle build, and a vehicle in the level from such a
 * setup. CreateSetup without arguments chooses the build and hands it to the static one; Create
 * puts armament, fuel and pose into the vehicle's builder before the armed composition is
 * configured.
 */
#include "game/levels/PlayerVehicleFactory.h"

#include "engine/core/Errors.h"
#include "game/battle/InstallBattle.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

PlayerVehicleSetup PlayerVehicleFactory::CreateSetup() const
{
    VehicleBuildPointer build = vehicles.GetBuild(vehicles.Current().Value().Id);
    // Null means that there is no build for the current vehicle. The starter is the last resort:
    // without a build for it this throws.
    if (!build) build = vehicles.GetBuild(settings.StarterVehicle().Id());
    if (!build) throw InvalidOperationError("The player has no vehicle that can fight.");
    return CreateSetup(*build);
}

PlayerVehicleSetup PlayerVehicleFactory::CreateSetup(const VehicleBuild& build)
{
    return {build.VehicleId,   build.VehicleConfig, build.Stats.Health,
            build.FuelSeconds, build.Armament,      build.CombatPower};
}

VehicleScope& PlayerVehicleFactory::Create(const PlayerVehicleSetup& setup,
                                           std::shared_ptr<EntityIdentityData> identity, const VehicleSpawnPose& pose)
{
    const GameEntitySpawnRequest request{setup.VehicleConfig,
                                         GameEntityStats{setup.Health},
                                         std::move(identity),
                                         GameEntityRole::Player,
                                         {pose.Position, pose.Rotation}};
    // The cast to a reference throws std::bad_cast when the new scope is no VehicleScope.
    return dynamic_cast<VehicleScope&>(entities.Create(request, [&](Builder& vehicle) {
        vehicle.Use(auto(setup.Armament));
        vehicle.Use(VehicleRuntimeStats{setup.Fuel});
        vehicle.Use(auto(pose));
        ConfigurePlayerControls(vehicle, gameConfig);
        VehicleScope::ConfigureArmedComposition(vehicle);
    }));
}

} // namespace KV
