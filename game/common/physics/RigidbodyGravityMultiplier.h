#pragma once

#include "engine/physics/RigidBody.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lets a body fall faster or slower than others: 2 is double gravity, 0 none.
class RigidbodyGravityMultiplier : public Component
{
public:
    float GravityMultiplier = 1;

    void OnCreated() override;
    void FixedUpdate() override;

    static void Mark(Marks<RigidbodyGravityMultiplier>& marks);

private:
    Ref<RigidBody> body;

    BOOST_DESCRIBE_CLASS(RigidbodyGravityMultiplier, (Component), (GravityMultiplier), (), ())
};

} // namespace KV
