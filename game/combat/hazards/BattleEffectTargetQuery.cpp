/*
 * Turns a ball in the physics world into a list of entities or fire receivers. The overlap fills a
 * shared list of colliders, from which Gather climbs to the owners, so both searches overwrite it.
 */
#include "game/combat/hazards/BattleEffectTargetQuery.h"

#include "engine/physics/Collider.h"
#include "game/combat/shots/ShootingConfig.h"

#include <algorithm>

namespace KV
{

namespace
{

/// What is on the colliders' objects or above them, each once.
template <class T>
void Gather(const std::vector<Ref<Collider>>& colliders, std::vector<Ref<T>>& found)
{
    found.clear();
    // A vehicle with three colliders in the ball is found three times and listed once; colliders
    // without a matching owner are dropped.
    for (const Ref<Collider>& collider : colliders)
        if (T* part = collider->Object().GetInParents<T>())
            if (std::ranges::find(found, Ref<T>(*part)) == found.end()) found.emplace_back(*part);
}

} // namespace

const std::vector<Ref<GameEntityScope>>& BattleEffectTargetQuery::FindEntities(Vec3 point, float radius)
{
    Physics::Current().OverlapSphere(point, radius, {shooting.HitMask, Triggers::Ignore}, colliders);
    Gather(colliders, entities);
    return entities;
}

const std::vector<Ref<IFireExposureReceiver>>& BattleEffectTargetQuery::FindFireReceivers(Vec3 point, float radius)
{
    // Trigger colliders count here, unlike in FindEntities, so a receiver may be reached through
    // one.
    Physics::Current().OverlapSphere(point, radius, {shooting.HitMask, Triggers::Include}, colliders);
    Gather(colliders, receivers);
    return receivers;
}

} // namespace KV
