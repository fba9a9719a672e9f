#pragma once

#include "engine/physics/RigidBody.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Slows a body down differently along each axis of the world.
class RigidbodyAxisDamping : public Component
{
public:
    /// A rate per second. With 0 for y, things fall as ever.
    Vec3 LinearDamping;

    void OnCreated() override;
    void FixedUpdate() override;

    static void Mark(Marks<RigidbodyAxisDamping>& marks);

private:
    Ref<RigidBody> body;

    BOOST_DESCRIBE_CLASS(RigidbodyAxisDamping, (Component), (LinearDamping), (), ())
};

} // namespace KV
