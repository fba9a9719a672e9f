/*
 * Finds the bits of rendering layers by name, and reads and replaces the settings that Graphics
 * holds.
 */
#include "engine/render/PipelineSettings.h"

#include "engine/render/Graphics.h"

#include <algorithm>

namespace Engine
{

std::uint32_t PipelineSettings::RenderingLayer(std::string_view name) const
{
    const auto found = std::ranges::find(RenderingLayers, name);
    const auto number = found - RenderingLayers.begin();
    // The third name gives 1 << 2 = 4. Names beyond the 32nd have no bit.
    return found == RenderingLayers.end() || number > 31 ? 0 : 1u << number;
}

PipelineSettings& PipelineSettings::Current()
{
    return *Graphics::Current().Settings;
}

void PipelineSettings::SetCurrent(std::shared_ptr<PipelineSettings> settings)
{
    // None brings back the defaults, so Current still has settings to return.
    Graphics::Current().Settings = settings ? std::move(settings) : std::make_shared<PipelineSettings>();
}

} // namespace Engine
