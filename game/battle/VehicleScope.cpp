#include "game/battle/VehicleScope.h"

#include "engine/physics/RigidBody.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/combat/CombatMotionAttribution.h"
#include "game/combat/VehicleImpactReceiver.h"

namespace KV::Skarnhold
{

void VehicleScope::ConfigureEntity(Builder& builder)
{
    if (auto* body = Get<RigidBody>()) builder.Use(std::ref(*body));
    builder.Add<CombatMotionAttribution>();
    builder.Add<VehicleImpactReceiver>().As<IEntityImpactReceiver>();
}

void VehicleScope::ConfigureArmedComposition(Builder& builder)
{
    builder.Add<VehicleFireSystem>();
}

} // namespace KV::Skarnhold
