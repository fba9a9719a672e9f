/*
 * Limits the zone settings to sensible ranges and turns the strength of a blow into the largest
 * crater it may leave.
 */
#include "game/combat/entities/EntityDamageZoneConfig.h"

namespace KV
{

void EntityDamageZonePassThroughConfig::Mark(Marks<EntityDamageZonePassThroughConfig>& marks)
{
    marks[&EntityDamageZonePassThroughConfig::DamageShare].Range(0, 1);
    marks[&EntityDamageZonePassThroughConfig::VoxelRadius].AtLeast(0);
}

void EntityDamageZoneConfig::Mark(Marks<EntityDamageZoneConfig>& marks)
{
    marks[&EntityDamageZoneConfig::HealthDamageMultiplier].AtLeast(0);
}

EntityVoxelDamageParameters EntityDamageZoneConfig::EvaluateVoxelDamage(float damagePercent) const
{
    // A curve that dips below zero gives 0, no crater. With the default curves, 50 percent gives 2
    // and 1.
    return {std::max(0.f, VoxelDamageRadiusMax.Evaluate(damagePercent)),
            std::max(0.f, VoxelDamagePenetrationDepthMax.Evaluate(damagePercent))};
}

} // namespace KV
