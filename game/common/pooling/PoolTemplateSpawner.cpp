/*
 * Asks PoolingSystem for an instance of the model, either placed in the world or parented to the
 * spawner's object.
 */
#include "game/common/pooling/PoolTemplateSpawner.h"

#include "engine/scene/Transform.h"
#include "game/common/pooling/PoolingSystem.h"

namespace KV
{

Ref<PoolableBehaviour> PoolTemplateSpawner::Spawn()
{
    const Transform& here = GetTransform();
    if (WorldSpace) return PoolingSystem::Pool(Model, {.Position = here.Position(), .Rotation = here.Rotation()});
    // Neither position nor rotation is given, so a reused instance keeps those of its last use.
    return PoolingSystem::Pool(Model, {.Parent = &Object()});
}

Ref<PoolableBehaviour> PoolTemplateSpawner::SpawnAt(Vec3 worldPosition)
{
    // The rotation is given too, or a reused instance would keep its last one.
    return PoolingSystem::Pool(Model, {.Position = worldPosition, .Rotation = Quaternion()});
}

} // namespace KV
