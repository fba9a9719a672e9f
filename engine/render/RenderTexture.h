#pragma once

#include "engine/render/Texture.h"

#include <memory>

namespace Engine
{

template <class T>
class Marks;

/// How far away everything is in a drawn picture.
class DepthTexture final : public Texture
{
public:
    /// One that compares answers shaders how much of a place lies nearer: that is what shadows are read from.
    DepthTexture(int width, int height, bool compares);

    TextureKind Kind() const override;
    unsigned Prepare() override;

private:
    const bool compares;
};

/// A texture that cameras and passes draw into. It takes memory on the device only while it is allocated, which drawing
/// does by itself. As an authored asset it also serves as a template for others:
///
///     { "$type": "RenderTexture", "Size": [256, 512], "Format": "Rgba16F" }
class RenderTexture final : public Texture
{
public:
    explicit RenderTexture(std::string name = {}, int width = 256, int height = 256,
                           TextureFormat format = TextureFormat::Color, bool hasDepth = true);

    bool HasDepth() const { return hasDepth; }

    /// The depths of what was drawn, or none.
    const std::shared_ptr<DepthTexture>& Depth() const { return depth; }

    /// These take effect with the next allocation, so they release the present one.
    void SetFormat(TextureFormat value);
    void Resize(int width, int height);

    /// Does nothing when drawing is off. Throws an Error when the device refuses.
    void Allocate();
    void Release();

    /// Fills everything with one colour, and the depth with the far end.
    void Clear(Color color);

    void ClearDepth();

    /// Draws go here from now on, to the whole of it. For passes.
    void Use();

    unsigned Prepare() override;

    void OnRead() override;
    static void Mark(Marks<RenderTexture>& marks);

private:
    GlObject framebuffer;
    std::shared_ptr<DepthTexture> depth;
    bool hasDepth;

    // As its file says:
    IVec2 authoredSize{256, 256};
    TextureFormat authoredFormat = TextureFormat::Color;

    BOOST_DESCRIBE_CLASS(RenderTexture, (Texture), (), (), (authoredSize, authoredFormat, hasDepth))
};

} // namespace Engine
