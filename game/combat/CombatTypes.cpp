#include "game/combat/CombatTypes.h"

#include "game/combat/GameplayFlowConfig.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/entities/EntityTarget.h"
#include "game/combat/entities/EntityViewModel.h"
#include "game/combat/entities/GameEntityConfig.h"
#include "game/combat/entities/VehiclePart.h"

namespace KV::Skarnhold
{

void RegisterCombatTypes(TypeRegistry& types)
{
    types.Add<GameplayFlowConfig>();
    types.Add<EntityDamageZoneConfig>();
    types.Add<ProjectileConfig>();
    types.Add<GameEntityConfig>();
    types.Add<VehicleConfig>();
    types.Add<GameEntityScope>();
    types.Add<EntityTarget>();
    types.Add<EntityDamageZone>();
    types.Add<VehiclePart>();
    types.Add<EntityViewModel>();
}

} // namespace KV::Skarnhold
