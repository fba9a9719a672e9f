#pragma once

#include "engine/scene/Template.h"
#include "game/common/pooling/PoolableBehaviour.h"

namespace KV
{

/// Takes an object from its pool each time that an authored event says so.
class PoolTemplateSpawner : public Component
{
public:
    Template<PoolableBehaviour> Model;

    /// On: the object stands where the spawner is, on its own. Off: it is carried along.
    bool WorldSpace = false;

    Ref<PoolableBehaviour> Spawn();
    Ref<PoolableBehaviour> SpawnAt(Vec3 worldPosition);

private:
    BOOST_DESCRIBE_CLASS(PoolTemplateSpawner, (Component), (Model, WorldSpace, Spawn, SpawnAt), (), ())
};

} // namespace KV
