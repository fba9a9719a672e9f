/*
 * Multiplies a body's velocity on each fixed update by one factor per axis, found from that axis's
 * damping rate and the time step. The body is looked up once on creation, and nothing happens
 * while it is missing, kinematic or asleep, or while all rates are about zero.
 */
#include "game/common/physics/RigidbodyAxisDamping.h"

#include "engine/core/Clock.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/SceneObject.h"

#include <cmath>

namespace KV
{

void RigidbodyAxisDamping::Mark(Marks<RigidbodyAxisDamping>& marks)
{
    marks.Needs<RigidBody>();
    marks.OnlyOne();
}

void RigidbodyAxisDamping::OnCreated()
{
    body = Get<RigidBody>();
}

void RigidbodyAxisDamping::FixedUpdate()
{
    if (!body || body->IsKinematic() || body->IsSleeping() || Approximately(LinearDamping, Vec3(0))) return;
    const float step = static_cast<float>(Clock::Current().Delta());
    const Vec3 velocity = body->Velocity();
    // Exponential decay gives the same result however time is cut up: a rate of 2 over 0.02 s
    // keeps exp(-0.04), about 0.96, and two steps of 0.01 s keep just as much.
    const Vec3 kept(std::exp(-LinearDamping.x * step), std::exp(-LinearDamping.y * step),
                    std::exp(-LinearDamping.z * step));
    // Setting it anew would keep a body awake that has come to rest.
    if (const Vec3 slower = velocity * kept; !Approximately(slower, velocity)) body->SetVelocity(slower);
}

} // namespace KV
