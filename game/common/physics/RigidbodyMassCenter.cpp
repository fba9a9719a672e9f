/*
 * Hands the authored centre of mass to the object's rigid body once, at Start; later changes to
 * the field aren't passed on.
 */
#include "game/common/physics/RigidbodyMassCenter.h"

#include "engine/data/TypeOf.h"
#include "engine/scene/SceneObject.h"

namespace KV
{

void RigidbodyMassCenter::Mark(Marks<RigidbodyMassCenter>& marks)
{
    marks.Needs<RigidBody>();
}

void RigidbodyMassCenter::Start()
{
    if (RigidBody* body = Get<RigidBody>()) body->SetCenterOfMass(CenterOfMass);
}

} // namespace KV
