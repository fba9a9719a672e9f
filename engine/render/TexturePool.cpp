/*
 * Lends out render textures and recognises the free ones by their reference count, so nobody has
 * to return them.
 */
#include "engine/render/TexturePool.h"

namespace Engine
{

std::shared_ptr<RenderTexture> TexturePool::Take(int width, int height, TextureFormat format, bool hasDepth,
                                                 TextureFilter filter)
{
    for (Entry& entry : entries)
    {
        RenderTexture& texture = *entry.Texture;
        // A count of 1 is the pool's own hold; more means that somebody still uses it.
        if (entry.Texture.use_count() > 1 || texture.Width() != width || texture.Height() != height ||
            texture.Format() != format || texture.HasDepth() != hasDepth)
            continue;
        if (texture.Filter() != filter) texture.SetFilter(filter);
        entry.IdleFrames = 0;
        return entry.Texture;
    }
    auto texture = std::make_shared<RenderTexture>("Pooled", width, height, format, hasDepth);
    texture->SetFilter(filter);
    entries.push_back({texture});
    return texture;
}

void TexturePool::EndFrame()
{
    constexpr int patience = 30;
    // Counts only while nobody holds the texture, and Take starts it again from 0. It is freed at
    // the 31st idle frame in a row.
    std::erase_if(entries,
                  [](Entry& entry) { return entry.Texture.use_count() == 1 && ++entry.IdleFrames > patience; });
}

} // namespace Engine
