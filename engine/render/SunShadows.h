#pragma once

#include "engine/core/Ref.h"
#include "engine/render/DrawList.h"
#include "engine/render/RenderTexture.h"

#include <memory>
#include <vector>

namespace Engine
{

class Environment;
class PipelineSettings;

/// The two maps of what the sun reaches: one of the things that don't move, of which only what has changed is drawn,
/// and only on request, and a smaller one of those that do, drawn when one of them has moved.
class SunShadows
{
public:
    SunShadows();

    /// What doesn't move is compared with its map in the next frame, and drawn where that is out of date.
    void RenderAgain() { looksAgain = true; }

    /// The same for what the light that passes through the box reaches.
    void RenderAgain(const Box& part) { staleParts.push_back(part); }

    /// It has left. Its shadow stays until it is rendered again.
    void Lose(Renderer& renderer);

    /// Draws what is out of date, and tells the shaders.
    void Update(const Environment* environment, const std::vector<Renderer*>& renderers);

    /// For the picture of one camera.
    void TellShaders(const PipelineSettings& settings) const;

private:
    struct Map
    {
        explicit Map(int size);
        void Begin(const Rect& part);

        std::shared_ptr<DepthTexture> Texture;
        GlObject Framebuffer;
    };

    void LookFrom(const Environment* environment);
    bool FindChanges(const std::vector<Renderer*>& renderers);
    void Compare(Renderer& renderer);
    void DrawStill(const std::vector<Renderer*>& renderers);
    Rect PartOf(const Box& box) const;

    /// `part` is of the whole map, from 0 to 1. Nothing else of it changes.
    void Draw(Map& map, const std::vector<Renderer*>& renderers, bool areStill, const Rect& part = {{0, 0}, {1, 1}});

    Map still, moving;
    CameraView view;
    int scene = 0;
    float size = 0; // of the shadowed box; 0 without a sun that casts any
    float distance = 0;
    std::uint64_t movement = 0;
    bool isStillStale = true, looksAgain = false;
    std::vector<Box> staleParts, lost; // the latter are of casters that have left
    DrawList list;
    std::shared_ptr<Material> material;
};

} // namespace Engine
