#pragma once

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// A sun: it shines along its object's forward axis, everywhere alike.
class Light : public Component
{
public:
    Engine::Color Color{1, 1, 1, 1};
    float Intensity = 1;

    /// In kelvin; tints the colour where the environment uses colour temperatures.
    float Temperature = 6570;
    bool UsesTemperature = false;

    /// Linear light, brightness included.
    Vec3 Radiance(bool withTemperature) const;

private:
    BOOST_DESCRIBE_CLASS(Light, (Component), (Color, Intensity, Temperature, UsesTemperature), (), ())
};

/// The colour of a glowing body, in linear light; white at about 6600 kelvin.
Vec3 TemperatureColor(float kelvin);

} // namespace Engine
