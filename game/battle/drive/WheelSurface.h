#pragma once

#include "engine/core/Math.h"
#include "engine/data/Asset.h"
#include "engine/data/CoreTypes.h"
#include "engine/data/Marks.h"
#include "engine/scene/Component.h"
#include "game/common/pooling/PoolableParticles.h"

#include <memory>

namespace KV
{

/// What wheels meet: offered to effects.
class WheelSurfaceMaterial : public Asset
{
public:
    std::shared_ptr<PoolableParticles> TrailParticles; // a template
    bool IsTireSmokeActive = false;
    float BaseSkidMarkIntensity = 0;
    Color SkidMarkColor{0, 0, 0, 1};

    BOOST_DESCRIBE_CLASS(WheelSurfaceMaterial, (Asset),
                         (TrailParticles, IsTireSmokeActive, BaseSkidMarkIntensity, SkidMarkColor), (), ())
};

/// On ground objects: what it feels like under a wheel.
class WheelSurface : public Component
{
public:
    std::shared_ptr<WheelSurfaceMaterial> SurfaceMaterial;

    BOOST_DESCRIBE_CLASS(WheelSurface, (Component), (SurfaceMaterial), (), ())
};

} // namespace KV
