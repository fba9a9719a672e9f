#pragma once

#include "engine/physics/RigidBody.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Puts the centre of mass where an author wants it, so that a tank doesn't tip over.
class RigidbodyMassCenter : public Component
{
public:
    Vec3 CenterOfMass; // in the object's space

    void Start() override;

    static void Mark(Marks<RigidbodyMassCenter>& marks);

private:
    BOOST_DESCRIBE_CLASS(RigidbodyMassCenter, (Component), (CenterOfMass), (), ())
};

} // namespace KV
