/*
 * Marks renderers with the bloom rendering layer while their source is enabled, and keeps one list
 * of enabled sources per application. Enabling collects the renderers on the first occasion, sets
 * the layer bit and enters the source in the list; disabling undoes the last two. The static
 * queries read nothing but that list.
 */
#include "game/lighting/bloom/SelectiveBloomSource.h"

#include "engine/host/Application.h"
#include "engine/render/PipelineSettings.h"
#include "engine/render/camera/CameraView.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace KV
{

namespace
{

struct ActiveSources
{
    std::vector<const SelectiveBloomSource*> All;
};

std::vector<const SelectiveBloomSource*>& Active()
{
    return Application::Current().Shared<ActiveSources>().All;
}

} // namespace

bool SelectiveBloomSource::HasActiveSources()
{
    return !Active().empty();
}

bool SelectiveBloomSource::IsAnyVisible(const CameraView& view)
{
    const auto isVisible = [&](const Ref<Renderer>& renderer) {
        return renderer && renderer->IsActive() && renderer->HasContent() && view.Sees(renderer->WorldBounds());
    };
    return std::ranges::any_of(Active(), [&](const SelectiveBloomSource* source) {
        return std::ranges::any_of(source->renderers, isVisible);
    });
}

void SelectiveBloomSource::OnEnabled()
{
    // Runs once per component, since a second pass would append each renderer again. Renderers
    // that join the hierarchy later are therefore not picked up.
    if (!std::exchange(isCollected, true)) CollectRenderers();
    SetGlowing(true);
    Active().push_back(this);
}

void SelectiveBloomSource::OnDisabled()
{
    SetGlowing(false);
    std::erase(Active(), this);
}

void SelectiveBloomSource::CollectRenderers()
{
    std::vector<Renderer*> below;
    // Inactive ones are taken too, because the list is never rebuilt; IsAnyVisible asks each time
    // whether they are active.
    Object().GetAllInChildren<Renderer>(below, Inactive::Include);
    for (Renderer* renderer : below)
        if (std::ranges::find(excludedRenderers, Ref(*renderer)) == excludedRenderers.end())
            renderers.emplace_back(*renderer);
}

/// What is excluded never glows, even if its file says so.
void SelectiveBloomSource::SetGlowing(bool value) const
{
    const std::uint32_t layer = PipelineSettings::Current().RenderingLayer(RenderingLayerName);
    const auto set = [layer](const Ref<Renderer>& renderer, bool glows) {
        if (!renderer) return;
        std::uint32_t& layers = renderer->Settings.RenderingLayers;
        // Touches just the bit of this layer: with layer 4, layers 3 become 7 when glowing and 3
        // again afterwards.
        layers = glows ? layers | layer : layers & ~layer;
    };
    for (const Ref<Renderer>& renderer : renderers)
        set(renderer, value);
    for (const Ref<Renderer>& renderer : excludedRenderers)
        set(renderer, false);
}

} // namespace KV
