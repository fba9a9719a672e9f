#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/LayerMask.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Puts out the fire of its object, a ParticleSystem, where that burns below the surface of water.
class DousedByWater : public Component
{
public:
    void Update() override;

private:
    LayerMask water;

    BOOST_DESCRIBE_CLASS(DousedByWater, (Component), (), (), (water))
};

} // namespace KV
