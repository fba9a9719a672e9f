#pragma once

#include "engine/physics/Physics.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/hazards/IFireExposureReceiver.h"

namespace KV
{

class ShootingConfig;

/// Finds who stands near a place. The lists are good until the next call.
class BattleEffectTargetQuery
{
public:
    explicit BattleEffectTargetQuery(const ShootingConfig& shooting) : shooting(shooting) {}

    /// Each entity that reaches into the ball, once.
    const std::vector<Ref<GameEntityScope>>& FindEntities(Vec3 point, float radius);

    const std::vector<Ref<IFireExposureReceiver>>& FindFireReceivers(Vec3 point, float radius);

private:
    const ShootingConfig& shooting;
    std::vector<Ref<Collider>> colliders;
    std::vector<Ref<GameEntityScope>> entities;
    std::vector<Ref<IFireExposureReceiver>> receivers;
};

} // namespace KV
