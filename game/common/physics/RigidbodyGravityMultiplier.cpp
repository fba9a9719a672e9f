/*
 * Adds the difference between the wanted gravity and the ordinary one on each fixed update, for
 * bodies that are awake, use gravity and aren't kinematic.
 */
#include "game/common/physics/RigidbodyGravityMultiplier.h"

#include "engine/data/TypeOf.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace KV
{

void RigidbodyGravityMultiplier::Mark(Marks<RigidbodyGravityMultiplier>& marks)
{
    marks[&RigidbodyGravityMultiplier::GravityMultiplier].AtLeast(0);
    marks.Needs<RigidBody>();
    marks.OnlyOne();
}

void RigidbodyGravityMultiplier::OnCreated()
{
    body = Get<RigidBody>();
}

void RigidbodyGravityMultiplier::FixedUpdate()
{
    if (!body || body->IsKinematic() || !body->Settings().UseGravity || body->IsSleeping()) return;
    if (GravityMultiplier == 1) return;
    // Ordinary gravity acts already, so only the difference is added: 2 adds it once more, 0.5
    // takes half away, 0 cancels it. As an acceleration it doesn't depend on mass.
    body->AddForce(Physics::Current().Gravity() * (GravityMultiplier - 1), ForceMode::Acceleration);
}

} // namespace KV
