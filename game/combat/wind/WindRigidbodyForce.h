#pragma once

#include "engine/scene/Component.h"
#include "game/combat/wind/WindRuntimeChannel.h"

namespace KV
{

/// Lets the wind carry a body that moves freely.
class WindRigidbodyForce : public Component
{
public:
    void FixedUpdate() override;

    static void Mark(Marks<WindRigidbodyForce>& marks);

private:
    std::shared_ptr<WindRuntimeChannel> runtimeChannel;
    float accelerationPerWindDegree = 0.1f; // metres per second squared

    BOOST_DESCRIBE_CLASS(WindRigidbodyForce, (Component), (), (), (runtimeChannel, accelerationPerWindDegree))
};

} // namespace KV
