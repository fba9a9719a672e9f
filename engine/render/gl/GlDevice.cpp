/*
 * Wraps the OpenGL context and remembers the bound program, vertex array, textures, draw state and
 * clipping, so that repeated requests cost no calls. This holds only while changes go through the
 * device; after foreign calls ForgetState must come before the next use. On creation it tries out
 * which float formats can be rendered to, and BeginFrame frees dropped objects and starts with an
 * unknown state.
 */
#include "engine/render/gl/GlDevice.h"

#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/jobs/Jobs.h"
#include "engine/render/gl/GlGraveyard.h"

#include <GLES3/gl3.h>
#include <fmt/format.h>

namespace Engine
{

namespace
{

constexpr int RasterizerThreads = 3; // of a device that draws in software

unsigned TargetOf(TextureKind kind)
{
    // Shadow maps are flat textures too; only their sampler differs.
    return kind == TextureKind::Volume ? GL_TEXTURE_3D : GL_TEXTURE_2D;
}

void Switch(unsigned capability, bool on)
{
    on ? glEnable(capability) : glDisable(capability);
}

/// The opacity of the picture itself always adds up, so that pictures with a clear background can be shown later.
void SetBlending(DrawState::Blending blending)
{
    Switch(GL_BLEND, blending != DrawState::Blending::None);
    switch (blending)
    {
    case DrawState::Blending::None:
        break;
    case DrawState::Blending::Alpha:
        // Opacity has factors of its own: 0.5 drawn over a clear picture must give 0.5, while
        // GL_SRC_ALPHA would make it 0.25.
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        break;
    case DrawState::Blending::Add:
        // Light adds to the colour and leaves the picture's opacity as it was.
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
        break;
    case DrawState::Blending::Premultiplied:
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        break;
    }
}

} // namespace

GlFormat GlFormatOf(TextureFormat format)
{
    switch (format)
    {
    case TextureFormat::Color:
        return {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE};
    case TextureFormat::Rgba8:
        return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
    case TextureFormat::R8:
        return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
    case TextureFormat::Rgba16F:
        return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
    case TextureFormat::Rg16F:
        return {GL_RG16F, GL_RG, GL_HALF_FLOAT};
    case TextureFormat::Rgb11F:
        return {GL_R11F_G11F_B10F, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV};
    case TextureFormat::Depth:
        break;
    }
    return {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT};
}

int PixelSize(TextureFormat format)
{
    switch (format)
    {
    case TextureFormat::R8:
        return 1;
    case TextureFormat::Rgba16F:
        return 8;
    // Four bytes also fit Rg16F with two halves and Rgb11F, which is packed into 32 bits.
    default:
        return 4;
    }
}

bool Supports(TextureFormat format, TextureUse use)
{
    const GlDevice* device = GlDevice::Find();
    // With drawing off every format counts as supported, so callers take their usual path.
    return !device || device->Supports(format, use);
}

int MostVolumeSize()
{
    int most = 2048; // with drawing off
    if (GlDevice::Find()) glGetIntegerv(GL_MAX_3D_TEXTURE_SIZE, &most);
    return most;
}

GlDevice* GlDevice::Find()
{
    Application& application = Application::Current();
    return application.Display().CanDraw() ? &application.Shared<GlDevice>() : nullptr;
}

GlDevice::GlDevice()
{
    // Must come before TryRender, which creates the first OpenGL objects.
    GlGraveyard::BeginDisplay();
    rendersFloats = TryRender(TextureFormat::Rgba16F);
    rendersSmallFloats = TryRender(TextureFormat::Rgb11F);
    const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    isSoftware = renderer.contains("llvmpipe") || renderer.contains("softpipe");
    // The software rasterizer runs on the same processor, so some threads are left to it; the
    // destructor gives them back to the jobs.
    if (isSoftware) Jobs::SetWorkerCount(Jobs::MaxWorkerCount() - RasterizerThreads);
    // Rows are packed without gaps. By default OpenGL expects each to start at a multiple of 4
    // bytes, so an R8 row 3 pixels wide would be read wrongly.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glFrontFace(GL_CW);
}

GlDevice::~GlDevice()
{
    if (isSoftware) Jobs::SetWorkerCount(Jobs::MaxWorkerCount());
    // Objects are freed before the graveyard is told that the display ends.
    GlGraveyard::Free();
    GlGraveyard::EndDisplay();
}

void GlDevice::BeginFrame()
{
    GlGraveyard::Free();
    ForgetState(); // freed names come back for other objects
}

/// Devices differ, and so do the names of the extensions that tell: trying is surer.
bool GlDevice::TryRender(TextureFormat format) const
{
    const GlObject texture(GlObject::Kind::Texture), framebuffer(GlObject::Kind::Framebuffer);
    const GlFormat numbers = GlFormatOf(format);
    glBindTexture(GL_TEXTURE_2D, texture.Name());
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<int>(numbers.Internal), 4, 4, 0, numbers.Format, numbers.Type, nullptr);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.Name(), 0);
    const bool works = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glBindTexture(GL_TEXTURE_2D, 0);
    // Empties the error queue, so that a refused format isn't blamed on a later pass by
    // CheckErrors.
    while (glGetError() != GL_NO_ERROR)
    {
    }
    return works;
}

bool GlDevice::Supports(TextureFormat format, TextureUse use) const
{
    switch (format)
    {
    case TextureFormat::Rgba16F:
    case TextureFormat::Rg16F:
        // Rg16F isn't tried by itself but follows the result of Rgba16F.
        return use == TextureUse::Sample || rendersFloats;
    case TextureFormat::Rgb11F:
        return use == TextureUse::Sample || rendersSmallFloats;
    case TextureFormat::Depth:
        return use != TextureUse::Blend;
    default:
        return true;
    }
}

bool GlDevice::UseProgram(unsigned value)
{
    if (program == value) return true;
    program = value;
    glUseProgram(value);
    return false;
}

void GlDevice::UseVertexArray(unsigned array)
{
    if (vertexArray == array) return;
    vertexArray = array;
    glBindVertexArray(array);
}

void GlDevice::UseTexture(int unit, TextureKind kind, unsigned texture)
{
    unsigned& used = textures[static_cast<std::size_t>(unit)];
    // Zero is bound even when it seems to be in place already, since after ForgetState it stands
    // for an unknown binding.
    if (used == texture && texture) return;
    used = texture;
    glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
    glBindTexture(TargetOf(kind), texture);
}

void GlDevice::ChangeTexture(TextureKind kind, unsigned texture)
{
    // Changes go through the last unit, which leaves the bindings of units 0 to 14 untouched.
    constexpr int unit = Units - 1;
    textures[unit] = 0; // bound or not, its unit must become the active one
    UseTexture(unit, kind, texture);
}

void ChangeDrawState(const DrawState& wanted, const DrawState* present)
{
    if (!present || wanted.Blend != present->Blend) SetBlending(wanted.Blend);
    if (!present || wanted.Cull != present->Cull)
    {
        Switch(GL_CULL_FACE, wanted.Cull != DrawState::Culling::None);
        glCullFace(wanted.Cull == DrawState::Culling::Front ? GL_FRONT : GL_BACK);
    }
    if (!present || wanted.TestsDepth != present->TestsDepth || wanted.WritesDepth != present->WritesDepth)
    {
        Switch(GL_DEPTH_TEST, wanted.TestsDepth || wanted.WritesDepth); // without the test, nothing is written
        // GL_ALWAYS lets a draw write depth without being tested, although the test itself has to
        // be switched on for that.
        glDepthFunc(wanted.TestsDepth ? GL_LEQUAL : GL_ALWAYS);
        glDepthMask(wanted.WritesDepth);
    }
}

void GlDevice::Use(const DrawState& wanted, bool mirrored)
{
    ChangeDrawState(wanted, isStateKnown ? &state : nullptr);
    // Mirroring reverses the winding of triangles. Without the switch, culling would remove the
    // wrong side.
    if (!isStateKnown || mirrored != isMirrored) glFrontFace(mirrored ? GL_CCW : GL_CW);
    state = wanted;
    isMirrored = mirrored;
    isStateKnown = true;
}

void GlDevice::UseTarget(unsigned framebuffer, int width, int height)
{
    target = framebuffer;
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, width, height);
    // The clip box was in pixels of the previous target and would cut off this one.
    UseNoClip();
}

void GlDevice::Clear(Color color, bool clearsDepth)
{
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT);
    if (clearsDepth) ClearDepth();
}

void GlDevice::ClearDepth()
{
    // Use also records the default state, so the next draw compares against what is really set and
    // restores its own.
    if (!isStateKnown || !state.WritesDepth) Use(DrawState{}); // nothing is cleared that can't be written
    glClear(GL_DEPTH_BUFFER_BIT);
}

void GlDevice::UseClip(int x, int y, int width, int height)
{
    if (!isClipped) glEnable(GL_SCISSOR_TEST);
    isClipped = true;
    glScissor(x, y, width, height);
}

void GlDevice::UseNoClip()
{
    // OpenGL is only called when clipping was on, which relies on isClipped matching the context;
    // ForgetState therefore switches the test off itself.
    if (isClipped) glDisable(GL_SCISSOR_TEST);
    isClipped = false;
}

void GlDevice::ForgetState()
{
    glUseProgram(0);
    glBindVertexArray(0);
    glDisable(GL_SCISSOR_TEST);
    // Clearing obeys the colour mask, so one left behind by others would keep channels from being
    // cleared.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    program = vertexArray = 0;
    textures.fill(0);
    // The next Use sets everything again, including which winding is the front.
    isStateKnown = isClipped = false;
}

void GlDevice::CheckErrors(std::string_view pass)
{
    // OpenGL can hold several errors, and each call returns and removes one, so it is asked until
    // none is left.
    for (unsigned error = glGetError(); error != GL_NO_ERROR; error = glGetError())
        Log::Error(fmt::format("OpenGL refused something in the pass \"{}\": error 0x{:04x}.", pass, error));
}

} // namespace Engine
