/*
 * Checks at every update whether water touches the object's position, and if so stops its fire and
 * clears it.
 */
#include "game/battle/water/DousedByWater.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/render/particles/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace KV
{

void DousedByWater::Update()
{
    auto* fire = Get<ParticleSystem>();
    if (!fire || !fire->IsAlive()) return;
    std::vector<Ref<Collider>> found;
    // The tiny radius makes this nearly a point test, and water made of triggers counts too.
    Physics::Current().OverlapSphere(GetTransform().Position(), 0.05f, {water, Triggers::Include}, found);
    if (!found.empty()) fire->StopAndClear();
}

} // namespace KV
