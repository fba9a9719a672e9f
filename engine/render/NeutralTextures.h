#pragma once

#include "engine/render/gl/GlObject.h"
#include "engine/render/shader/ShaderText.h"

#include <array>

namespace Engine
{

/// What shaders read where no texture is set, or a dead one.
class NeutralTextures
{
public:
    static NeutralTextures& Current();

    /// OpenGL's number of the texture.
    unsigned Find(TextureKind kind, NeutralTexture color);

private:
    std::array<std::array<GlObject, 4>, 3> textures; // by kind and colour
};

} // namespace Engine
