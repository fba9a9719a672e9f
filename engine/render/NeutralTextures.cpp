/*
 * Makes textures of a single pixel on demand and keeps them, one for each pair of kind and colour
 * that was asked for. Find creates the texture at the first request and has Fill write its pixel;
 * later requests just return the number.
 */
#include "engine/render/NeutralTextures.h"

#include "engine/host/Application.h"

#include <GLES3/gl3.h>

namespace Engine
{

namespace
{

void Fill(TextureKind kind, NeutralTexture color)
{
    static constexpr std::uint8_t colors[4][4] = {
        {255, 255, 255, 255}, {0, 0, 0, 255}, {128, 128, 128, 255}, {0, 0, 0, 0}};
    const std::uint8_t* pixel = colors[static_cast<int>(color)];
    // The greatest depth, so a shadow comparison finds nothing nearer. Shadow textures ignore the
    // colour.
    const std::uint32_t farAway = ~0u;
    const unsigned target = kind == TextureKind::Volume ? GL_TEXTURE_3D : GL_TEXTURE_2D;
    switch (kind)
    {
    case TextureKind::Flat:
        glTexImage2D(target, 0, GL_SRGB8_ALPHA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
        break;
    case TextureKind::Volume:
        glTexImage3D(target, 0, GL_RGBA8, 1, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
        break;
    case TextureKind::Shadow:
        glTexImage2D(target, 0, GL_DEPTH_COMPONENT24, 1, 1, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, &farAway);
        glTexParameteri(target, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        break;
    }
    // Without this the default filter would expect mipmaps, and the texture would count as
    // incomplete.
    glTexParameteri(target, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(target, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
}

} // namespace

NeutralTextures& NeutralTextures::Current()
{
    return Application::Current().Shared<NeutralTextures>();
}

unsigned NeutralTextures::Find(TextureKind kind, NeutralTexture color)
{
    GlObject& texture = textures[static_cast<std::size_t>(kind)][static_cast<std::size_t>(color)];
    if (!texture)
    {
        texture = GlObject(GlObject::Kind::Texture);
        // Fill writes to the texture that is bound, so this has to come first.
        GlDevice::Find()->ChangeTexture(kind, texture.Name());
        Fill(kind, color);
    }
    return texture.Name();
}

} // namespace Engine
