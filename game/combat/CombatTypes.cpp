#include "game/combat/CombatTypes.h"

#include "game/combat/GameplayFlowConfig.h"
#include "game/combat/entities/EntityDamageZoneConfig.h"
#include "game/combat/entities/GameEntityConfig.h"

namespace KV::Skarnhold
{

void RegisterCombatTypes(TypeRegistry& types)
{
    types.Add<GameplayFlowConfig>();
    types.Add<EntityDamageZoneConfig>();
    types.Add<ProjectileConfig>();
    types.Add<GameEntityConfig>();
    types.Add<VehicleConfig>();
}

} // namespace KV::Skarnhold
