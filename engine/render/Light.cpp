/*
 * Works out the linear light of a sun, tinted by its temperature only when both the caller and the
 * light ask for it.
 */
#include "engine/render/Light.h"

#include "engine/render/shader/ShaderValues.h"

#include <algorithm>
#include <cmath>

namespace Engine
{

Vec3 TemperatureColor(float kelvin)
{
    // A common fit to the colours of glowing bodies, as people see them.
    const float t = std::clamp(kelvin, 1000.f, 40000.f) / 100;
    const float red = t <= 66 ? 255 : 329.7f * std::pow(t - 60, -0.1332f);
    const float green = t <= 66 ? 99.47f * std::log(t) - 161.1f : 288.1f * std::pow(t - 60, -0.0755f);
    // Zero up to 1900 kelvin, which also keeps t = 10 from the logarithm of zero. At 6570 kelvin t
    // is 65.7 and blue about 252.
    const float blue = t >= 66 ? 255 : t <= 19 ? 0 : 138.5f * std::log(t - 10) - 305;
    const auto light = [](float channel) { return ToLinear(Clamp01(channel / 255)); };
    return {light(red), light(green), light(blue)};
}

Vec3 Light::Radiance(bool withTemperature) const
{
    const Engine::Color light = ToLinear(Color);
    const Vec3 tint = withTemperature && UsesTemperature ? TemperatureColor(Temperature) : Vec3(1);
    return Vec3(light.r, light.g, light.b) * Intensity * tint;
}

} // namespace Engine
