/*
 * Runs a camera picture's passes and gives them their means of drawing. PassList::Run picks the
 * passes of one point and hands each the same PassContext, which remembers the present target, the
 * textures taken from the pool and the records that passes share. Copy and DrawVertices draw with
 * a material, without vertex buffers.
 */
#include "engine/render/Passes.h"

#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "engine/render/DrawList.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/gl/GlDevice.h"
#include "engine/render/shader/GraphicsStates.h"
#include "engine/render/shader/Shader.h"
#include "engine/render/shader/ShaderProgram.h"

#include <GLES3/gl3.h>
#include <algorithm>

namespace Engine
{

PassContext::PassContext(Engine::Camera& camera, RenderTexture& picture, const DrawList& list)
    : camera(camera), picture(picture), list(list)
{}

void PassContext::Use(RenderTexture& wanted)
{
    target = &wanted;
    wanted.Use();
}

std::shared_ptr<RenderTexture> PassContext::TakeTexture(int width, int height, TextureFormat format, bool hasDepth,
                                                        TextureFilter filter)
{
    // The context keeps a share of its own, so the texture lasts as long as the context even if
    // the pass lets go of it.
    return taken.emplace_back(Graphics::Current().Pool().Take(width, height, format, hasDepth, filter));
}

void PassContext::DrawRenderers(std::uint32_t renderingLayers) const
{
    // Solid things come first, so that transparent ones can blend over them.
    list.DrawSolid(renderingLayers);
    list.DrawTransparent(renderingLayers);
}

void PassContext::Copy(const std::shared_ptr<Texture>& source, RenderTexture& target, Material& material, int pass)
{
    static const ShaderId sourceId("_Source");
    // This stays the present target after the copy; a pass that goes on drawing elsewhere must
    // call Use again.
    Use(target);
    ShaderValues own;
    own.Set(sourceId, source);
    DrawVertices(3, material, pass, &own);
}

void PassContext::DrawVertices(int count, Material& material, int pass, const ShaderValues* own) const
{
    if (!material.Shader) return;
    ShaderProgram& program = material.Shader->ProgramForPass(pass);
    program.Use(own, &material.Values);
    GlDevice& device = *GlDevice::Find();
    device.Use(material.Shader->StateOf(pass));
    // No vertex array: the shader works with the vertex number alone, 0 to 2 for the single
    // triangle of Copy.
    device.UseVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, count);
    if (const auto& recording = Graphics::Current().Recording)
        recording->Add({.Shader = material.Shader,
                        .Target = target->Format(),
                        .Textures = program.TexturesFrom(own, &material.Values),
                        .Pass = pass,
                        .HasDepth = target->Depth() != nullptr});
}

std::shared_ptr<void>& PassContext::FindRecord(std::type_index type)
{
    const auto found = std::ranges::find(records, type, &std::pair<std::type_index, std::shared_ptr<void>>::first);
    // A new record starts as null, and Record fills it through this reference. Adding another
    // record may move the list and end the reference.
    return found != records.end() ? found->second : records.emplace_back(type, nullptr).second;
}

void PassList::Run(PassPoint point, PassContext& context) const
{
    for (const Pass& pass : passes)
    {
        if (pass.Point != point) continue;
        const ProfileScope scope(pass.Name);
        // Each pass starts on the camera's picture, whatever target the one before it left.
        context.Use(context.Picture());
        LogErrors([&] { pass.Run(context); });
        GlDevice::Find()->CheckErrors(pass.Name);
    }
}

} // namespace Engine
