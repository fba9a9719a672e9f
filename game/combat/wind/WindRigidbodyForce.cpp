/*
 * Pushes a non-kinematic body at each physics step along the wind that the runtime channel
 * carries.
 */
#include "game/combat/wind/WindRigidbodyForce.h"

#include "engine/physics/RigidBody.h"
#include "engine/scene/SceneObject.h"

namespace KV
{

void WindRigidbodyForce::FixedUpdate()
{
    auto* body = Get<RigidBody>();
    const Vec3 wind = runtimeChannel ? runtimeChannel->WorldStrengthDegrees() : Vec3();
    // A wind of 5 degrees at 0.1 gives 0.5 metres per second squared, whatever the body's mass.
    if (body && !body->IsKinematic() && wind != Vec3())
        body->AddForce(wind * accelerationPerWindDegree, ForceMode::Acceleration);
}

void WindRigidbodyForce::Mark(Marks<WindRigidbodyForce>& marks)
{
    marks.OnlyOne();
    marks.Needs<RigidBody>();
    marks[&WindRigidbodyForce::accelerationPerWindDegree].AtLeast(0);
}

} // namespace KV
