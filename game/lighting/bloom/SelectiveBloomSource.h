#pragma once

#include "engine/core/Ref.h"
#include "engine/render/Renderer.h"
#include "game/common/UsingEngine.h"

#include <vector>

namespace Engine
{
struct CameraView;
} // namespace Engine

namespace KV
{

/// Lets everything below its object glow, as far as the picture has a SelectiveBloomFeature.
class SelectiveBloomSource : public Component
{
public:
    /// The rendering layer by which the glow knows what it is made of.
    static constexpr const char* RenderingLayerName = "Bloom";

    static bool HasActiveSources();

    /// Something that glows has anything to show there.
    static bool IsAnyVisible(const CameraView& view);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void CollectRenderers();
    void SetGlowing(bool value) const;

    std::vector<Ref<Renderer>> excludedRenderers; // such as smoke
    std::vector<Ref<Renderer>> renderers;
    bool isCollected = false;

    BOOST_DESCRIBE_CLASS(SelectiveBloomSource, (Component), (), (), (excludedRenderers))
};

} // namespace KV
