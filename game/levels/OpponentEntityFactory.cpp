/*
 * Spawns one opponent from its setup. Create makes the identity and the spawn request, then fills
 * the entity's own builder through a callback, where a vehicle gets fuel, pose and a bot's
 * controller as well. Weapons, combat actions and the bot follow when the setup can take a turn.
 */
#include "game/levels/OpponentEntityFactory.h"

#include "game/battle/VehicleScope.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/ledger/CombatActionFactory.h"
#include "game/levels/bots/InstallBot.h"
#include "game/meta/vehicles/PlayerVehiclesConfig.h"

namespace KV
{

// Keeps the order of setup.Projectiles, with one new entry for each.
ArmamentSetup OpponentEntityFactory::ArmamentOf(const OpponentEntitySetup& setup)
{
    std::vector<ArmamentEntryPointer> entries;
    for (const OpponentProjectileSetup& projectile : setup.Projectiles)
        entries.push_back(std::make_shared<const ArmamentEntry>(projectile.Config, projectile.ActionDamage));
    return ArmamentSetup(std::move(entries));
}

void OpponentEntityFactory::ConfigureVehicle(Builder& builder, const VehicleConfig& vehicle,
                                             const OpponentEntitySetup& setup, const VehicleSpawnPose& pose) const
{
    // Seconds named by the setup win; otherwise the vehicle's own fuel is converted by the fuel
    // config.
    builder.Use(VehicleRuntimeStats{setup.FuelSeconds.value_or(fuel.ToSeconds(vehicle.Fuel))});
    builder.Use(auto(pose));
    builder.Add<BotVehicleInputController>().As<IVehicleInputController>();
    // An opponent that can't act ends here: it has a controller but no armament from this setup,
    // so readers must be ready to find none.
    if (!setup.CanTakeTurn()) return;
    builder.Use(ArmamentOf(setup));
    builder.Add<CombatActionFactory>().As<ICombatActionFactory>();
    InstallBot(builder, setup);
    VehicleScope::ConfigureArmedComposition(builder);
}

GameEntityScope& OpponentEntityFactory::Create(int index, const VehicleSpawnPose& pose,
                                               const OpponentEntitySetup& setup)
{
    auto identity = std::make_shared<EntityIdentityData>(index, false, Observable(setup.Name), Observable(setup.Avatar),
                                                         setup.CombatPower);
    const GameEntitySpawnRequest request{
        setup.EntityConfig, setup.Stats, std::move(identity), GameEntityRole::Opponent, {pose.Position, pose.Rotation}};
    return entities.Create(request, [&](Builder& entity) {
        entity.Use(auto(setup));
        // An entity config of another kind yields null here, and the entity then gets the setup
        // alone.
        if (const auto* vehicle = dynamic_cast<const VehicleConfig*>(setup.EntityConfig.get()))
            ConfigureVehicle(entity, *vehicle, setup, pose);
    });
}

} // namespace KV
