/*
 * Registers the services of a vehicle in two layers: ConfigureEntity gives what every vehicle has,
 * ConfigureArmedComposition adds weapon, aim and trigger for those that take turns.
 */
#include "game/battle/VehicleScope.h"

#include "engine/physics/RigidBody.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/battle/VehicleSpawnPose.h"
#include "game/battle/aim/VehicleAimReturnSystem.h"
#include "game/battle/drive/TankEffects.h"
#include "game/battle/water/VehicleLevelBoundsSystem.h"
#include "game/battle/water/VehicleWaterDamageSystem.h"
#include "game/combat/impacts/CombatMotionAttribution.h"
#include "game/combat/impacts/VehicleImpactReceiver.h"

namespace KV
{

void VehicleScope::ConfigureEntity(Builder& builder)
{
    // Placing the vehicle waits until the scope is built, because pose and controller are both
    // resolved from it. The pose isn't registered here: whoever creates the vehicle has to add it.
    builder.OnBuilt([](Scope& scope) {
        const auto& pose = scope.Get<VehicleSpawnPose>();
        scope.Get<TankController>().SetPositionAndRotation(pose.Position, pose.Rotation);
    });
    AddFound<TankController>(builder, Object());
    AddFound<TankEffects>(builder, Object());
    if (auto* body = Get<RigidBody>()) builder.Use(std::ref(*body));
    AddFound<WaterBody>(builder, Object());
    builder.Add<CombatMotionAttribution>();
    builder.Add<VehicleImpactReceiver>().As<IEntityImpactReceiver>();
    builder.Add<VehicleFuel>();
    builder.Add<VehicleFreezeState>();
    builder.Add<VehicleWaterDamageSystem>();
    builder.Add<VehicleLevelBoundsSystem>();
}

void VehicleScope::ConfigureArmedComposition(Builder& builder)
{
    // The function is static and has no object of its own, so the vehicle is looked up through the
    // scope. Inactive children are searched too, as the weapon may be switched off at that moment.
    builder.Make<WeaponController>([](Scope& scope) -> WeaponController& {
        SceneObject& vehicle = scope.Get<GameEntityScope>().Object();
        auto* weapon = vehicle.GetInChildren<WeaponController>(Inactive::Include);
        if (!weapon) ThrowNotFound(vehicle, typeid(WeaponController));
        return *weapon;
    });
    builder.Add<Armament>();
    builder.Add<VehicleAimSystem>();
    builder.Add<VehicleFireSystem>();
    builder.Add<VehicleAimReturnSystem>();
}

} // namespace KV
