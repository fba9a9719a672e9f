#pragma once

#include "engine/core/Gradient.h"
#include "engine/core/Ref.h"
#include "engine/render/AmbientProbe.h"
#include "engine/render/Light.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// The light and the sky of a scene, on one of its top objects. That of the active scene counts, so a hangar or a
/// studio brings its own.
class Environment : public Component
{
public:
    /// None: the sun doesn't shine.
    Ref<Light> Sun;

    /// Soft light from above, from the sides and from below.
    Color Sky = {0.55f, 0.65f, 0.8f}, Horizon = {0.45f, 0.45f, 0.45f}, Ground = {0.25f, 0.22f, 0.2f};
    float AmbientIntensity = 1;

    bool UsesColorTemperatures = false;

    /// What is seen where nothing stands, from straight down to straight up. Shaders have the colour just above the
    /// horizon as `_AirColor`: far things take it on.
    Gradient Background = {{{0, {0.3f, 0.3f, 0.35f}}, {0.5f, {0.75f, 0.82f, 0.9f}}, {1, {0.25f, 0.45f, 0.75f}}}, {}};

    AmbientProbe Probe() const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    BOOST_DESCRIBE_CLASS(Environment, (Component),
                         (Sun, Sky, Horizon, Ground, AmbientIntensity, UsesColorTemperatures, Background), (), ())
};

} // namespace Engine
