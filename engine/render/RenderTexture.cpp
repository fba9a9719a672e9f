/*
 * Makes textures that can be drawn into, and their depths, at first use. Changing the size or
 * format only releases what the device holds; the next Use, Clear or ClearDepth allocates it again
 * through Allocate. Reading such a texture in a shader goes through Prepare, which never allocates
 * a RenderTexture but does create a DepthTexture.
 */
#include "engine/render/RenderTexture.h"

#include "engine/core/Errors.h"
#include "engine/data/Marks.h"
#include "engine/render/gl/GlDevice.h"

#include <GLES3/gl3.h>
#include <fmt/format.h>

namespace Engine
{

DepthTexture::DepthTexture(int width, int height, bool compares)
    : Texture("Depth", {width, height, 1}, TextureFormat::Depth), compares(compares)
{
    // Comparison results may be blended, which softens shadow edges. Plain depths can't be
    // filtered linearly in OpenGL ES.
    filter = compares ? TextureFilter::Linear : TextureFilter::Nearest;
}

TextureKind DepthTexture::Kind() const
{
    return compares ? TextureKind::Shadow : TextureKind::Flat;
}

unsigned DepthTexture::Prepare()
{
    if (!texture)
    {
        Bind();
        const GlFormat numbers = GlFormatOf(format);
        glTexImage2D(GL_TEXTURE_2D, 0, static_cast<int>(numbers.Internal), size.x, size.y, 0, numbers.Format,
                     numbers.Type, nullptr);
        if (compares) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    }
    ApplySampling();
    return texture.Name();
}

RenderTexture::RenderTexture(std::string name, int width, int height, TextureFormat format, bool hasDepth)
    : Texture(std::move(name), {}, format), hasDepth(hasDepth)
{
    Resize(width, height);
}

void RenderTexture::Mark(Marks<RenderTexture>& marks)
{
    marks[&RenderTexture::authoredSize].Named("Size");
    marks[&RenderTexture::authoredFormat].Named("Format");
}

void RenderTexture::OnRead()
{
    // Puts the values from the file into force; reading alone only fills the authored fields.
    SetFormat(authoredFormat);
    Resize(authoredSize.x, authoredSize.y);
}

void RenderTexture::SetFormat(TextureFormat value)
{
    Release();
    format = value;
}

void RenderTexture::Resize(int width, int height)
{
    CheckSize({width, height, 1});
    Release();
    size = {width, height, 1};
}

void RenderTexture::Allocate()
{
    // The framebuffer tells whether everything is allocated. Without a device nothing happens, and
    // callers must expect it to be empty.
    if (framebuffer || !GlDevice::Find()) return;
    Bind();
    const GlFormat numbers = GlFormatOf(format);
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<int>(numbers.Internal), size.x, size.y, 0, numbers.Format, numbers.Type,
                 nullptr);
    framebuffer = GlObject(GlObject::Kind::Framebuffer);
    GlDevice::Find()->UseTarget(framebuffer.Name(), size.x, size.y);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.Name(), 0);
    if (hasDepth)
    {
        // Made anew at each allocation, so a pointer from Depth() that was kept across a Resize
        // shows the old picture.
        depth = std::make_shared<DepthTexture>(size.x, size.y, false);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth->Prepare(), 0);
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) return;
    // Otherwise the unusable framebuffer would pass for an allocated one at the next call.
    Release();
    throw Error(fmt::format("The device can't draw into a texture of {} × {} pixels in this format.", size.x, size.y));
}

void RenderTexture::Release()
{
    framebuffer = {};
    texture = {};
    // Gives up only this share; whoever else holds the depth texture keeps it alive.
    depth.reset();
}

void RenderTexture::Use()
{
    Allocate();
    if (framebuffer) GlDevice::Find()->UseTarget(framebuffer.Name(), size.x, size.y);
}

void RenderTexture::Clear(Color color)
{
    Use();
    if (GlDevice* device = GlDevice::Find()) device->Clear(color, hasDepth);
}

void RenderTexture::ClearDepth()
{
    Use();
    if (GlDevice* device = GlDevice::Find()) device->ClearDepth();
}

unsigned RenderTexture::Prepare()
{
    // 0 as long as nothing was allocated: reading doesn't create content.
    if (!texture) return 0;
    ApplySampling();
    return texture.Name();
}

} // namespace Engine
