/*
 * Builds the ambient probe from the three colours, and stands in the list that Graphics searches
 * from OnEnabled until OnDisabled.
 */
#include "engine/render/Environment.h"

#include "engine/render/Graphics.h"
#include "engine/render/shader/ShaderValues.h"

namespace Engine
{

AmbientProbe Environment::Probe() const
{
    // Intensity scales linear light, so ToLinear must come first.
    const auto light = [this](Color color) {
        const Color linear = ToLinear(color);
        return Vec3(linear.r, linear.g, linear.b) * AmbientIntensity;
    };
    return AmbientProbe::From(light(Sky), light(Horizon), light(Ground));
}

void Environment::OnEnabled()
{
    Graphics::Current().Add(*this);
}

void Environment::OnDisabled()
{
    Graphics::Current().Remove(*this);
}

} // namespace Engine
