#pragma once

#include "engine/render/RenderTexture.h"

#include <memory>
#include <vector>

namespace Engine
{

/// Textures that are needed for a moment in each frame: allocating them anew would stall phones.
class TexturePool
{
public:
    /// One of its kind that nobody else holds. It comes back by itself when the last holder lets go.
    std::shared_ptr<RenderTexture> Take(int width, int height, TextureFormat format, bool hasDepth,
                                        TextureFilter filter = TextureFilter::Linear);

    /// Frees what the last frames didn't use.
    void EndFrame();

private:
    struct Entry
    {
        std::shared_ptr<RenderTexture> Texture;
        int IdleFrames = 0;
    };

    std::vector<Entry> entries;
};

} // namespace Engine
