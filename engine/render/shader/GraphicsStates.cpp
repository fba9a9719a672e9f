#include "engine/render/shader/GraphicsStates.h"

#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/render/NeutralTextures.h"
#include "engine/render/Picture.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/gl/GlWarmUp.h"

#include <GLES3/gl3.h>
#include <algorithm>
#include <bit>

namespace Engine
{

namespace
{

GlWarmUp::Draw MakeDraw(const GraphicsState& state)
{
    const Shader& shader = *state.Shader;
    // A null pass makes this a surface draw, whose text and culling depend on the kind of
    // vertices.
    const ShaderText::Pass* const pass = shader.Text().FindPass(state.Pass);
    return {.Glsl = pass ? PassGlsl(shader.Text(), *pass) : SurfaceGlsl(shader.Text(), state.Vertices),
            .State = pass ? pass->State : shader.StateFor(state.Vertices),
            .Vertices = state.Vertices,
            .Target = state.Target,
            .HasDepth = state.HasDepth};
}

std::shared_ptr<Texture> MakeStandIn(const SampledTexture& like)
{
    std::shared_ptr<Texture> texture;
    if (like.Kind == TextureKind::Shadow || like.Format == TextureFormat::Depth)
        texture = std::make_shared<DepthTexture>(like.Size.x, like.Size.y, like.Kind == TextureKind::Shadow);
    else if (like.Kind == TextureKind::Volume)
    {
        const auto volume = std::make_shared<Texture3D>("Stand-in", like.Size, like.Format);
        // The bytes are all zero; a size of 4 x 4 x 3 takes 48 times the pixel size.
        volume->Upload(std::vector<std::byte>(
            static_cast<std::size_t>(like.Size.x * like.Size.y * like.Size.z * PixelSize(like.Format))));
        texture = volume;
    }
    else if (like.HasMipMaps)
        texture = std::make_shared<Texture2D>("Stand-in", Picture(like.Size.x, like.Size.y));
    else
        texture = std::make_shared<Texture2D>("Stand-in", like.Size.x, like.Size.y, like.Format);
    texture->SetFilter(like.Filter);
    texture->SetWrap(like.Wrap);
    return texture;
}

} // namespace

SampledTexture SampledTexture::Of(const Texture& texture)
{
    // Only whether a length is a power of two is kept: 256 x 100 becomes 4 x 3, so states that
    // differ just in such resolutions compare equal.
    const auto small = [](int length) { return std::has_single_bit(static_cast<unsigned>(length)) ? 4 : 3; };
    const IVec3 size = texture.Size();
    return {texture.Kind(), texture.Format(),     texture.Filter(),
            texture.Wrap(), texture.HasMipMaps(), {small(size.x), small(size.y), small(size.z)}};
}

GraphicsStateCollection::GraphicsStateCollection() = default;

GraphicsStateCollection::~GraphicsStateCollection()
{
    warming.Wait();
}

std::string GraphicsStateCollection::PlatformNow()
{
    return "Linux";
}

std::string GraphicsStateCollection::InterfaceNow()
{
    return GlDevice::Find() ? "OpenGL ES 3" : "None";
}

bool GraphicsStateCollection::CanWarmUp()
{
    // Stays 0 without a device, so the answer is then no.
    int formats = 0;
    if (GlDevice::Find()) glGetIntegerv(GL_NUM_PROGRAM_BINARY_FORMATS, &formats);
    return formats > 0;
}

JobHandle GraphicsStateCollection::WarmUp()
{
    // Assigning the new context below destroys the old one, which an earlier job may still be
    // drawing with.
    warming.Wait();
    context = Application::Current().Display().CreateSharedContext();
    if (!context) return {};
    *warmed = 0;
    GlWarmUp job{.Context = context.get(), .Done = warmed};
    for (const TextureKind kind : {TextureKind::Flat, TextureKind::Volume, TextureKind::Shadow})
        job.Neutral[static_cast<std::size_t>(kind)] = NeutralTextures::Current().Find(kind, NeutralTexture::White);
    for (const GraphicsState& state : States)
    {
        if (!state.Shader) continue;
        if (const auto& recording = Graphics::Current().Recording) recording->Add(state);
        GlWarmUp::Draw& draw = job.Draws.emplace_back(MakeDraw(state));
        for (const auto& [name, texture] : state.Textures)
            draw.Textures[name] = textures.emplace_back(MakeStandIn(texture))->Prepare();
    }
    // Shadow drawing is warmed up for these three kinds whatever the list holds.
    const std::shared_ptr<Shader>& shadow = Graphics::Current().Shader(BuiltInShader::Shadow);
    for (const VertexKind kind : {VertexKind::Mesh, VertexKind::Voxels, VertexKind::Cubes})
        job.Draws.push_back(MakeDraw({.Shader = shadow, .Vertices = kind, .Target = TextureFormat::Depth}));
    glFlush(); // the worker needs the textures
    return warming = Jobs::Schedule(std::move(job));
}

void GraphicsStateCollection::Add(GraphicsState state)
{
    // Entries keep the order in which they first appeared.
    if (std::ranges::find(States, state) == States.end()) States.push_back(std::move(state));
}

} // namespace Engine
