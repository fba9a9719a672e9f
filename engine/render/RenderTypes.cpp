/*
 * Makes the render module known to the asset system. RegisterRenderTypes enters the classes that
 * files can name, and AddRenderDecoders puts the built-in shaders among the assets and says how
 * picture and shader files become objects. The second needs a current Graphics, since it fetches
 * the built-in shaders from there.
 */
#include "engine/render/RenderTypes.h"

#include "engine/data/Assets.h"
#include "engine/data/TextAsset.h"
#include "engine/data/TypeRegistry.h"
#include "engine/render/Environment.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Picture.h"
#include "engine/render/PipelineSettings.h"
#include "engine/render/SunShadow.h"
#include "engine/render/camera/Camera.h"
#include "engine/render/camera/CameraBrain.h"
#include "engine/render/particles/LineRenderer.h"
#include "engine/render/particles/ParticleRenderer.h"
#include "engine/render/particles/TrailRenderer.h"
#include "engine/render/shader/GraphicsStates.h"
#include "engine/render/shader/Shader.h"

namespace Engine
{

void RegisterRenderTypes(TypeRegistry& types)
{
    types.Add<Texture2D>();
    types.Add<RenderTexture>();
    types.Add<Shader>();
    types.Add<Material>();
    types.Add<Mesh>();
    types.Add<NoiseProfile>();
    types.Add<PipelineSettings>();
    types.Add<CachedSunShadow>();
    types.Add<GraphicsStateCollection>();

    types.Add<Camera>();
    types.Add<Light>();
    types.Add<SunShadow>();
    types.Add<Environment>();
    types.Add<VirtualCamera>();
    types.Add<CameraBrain>();

    types.Add<MeshFilter>();
    types.Add<MeshRenderer>();
    types.Add<ParticleSystem>();
    types.Add<ParticleRenderer>();
    types.Add<LineRenderer>();
    types.Add<TrailRenderer>();
}

void AddRenderDecoders(Assets& assets)
{
    // Counts up to and including LastForFiles, so a built-in shader that files may name has to
    // stand at or before it in the enum.
    for (int i = 0; i <= static_cast<int>(BuiltInShader::LastForFiles); i++)
    {
        const std::shared_ptr<Shader>& shader = Graphics::Current().Shader(static_cast<BuiltInShader>(i));
        // A shader called Unlit is found as "Shaders/Unlit", the way a material's file refers to
        // it.
        assets.Add("Shaders/" + shader->Name(), shader);
    }
    assets.AddCostlyDecoder<Texture2D>(".png", [](std::string name, const std::string& file) {
        return std::make_shared<Texture2D>(std::move(name), Picture::FromPng(std::as_bytes(std::span(file))));
    });
    // Serves the shader decoder below, which loads the pieces of shader text as TextAssets. The
    // asset's name isn't used.
    assets.AddDecoder<TextAsset>(
        ".glsl", [](std::string, std::string file) { return std::make_shared<TextAsset>(std::move(file)); });
    // Holds `assets` by reference, so the decoder must not be called after they are gone. Paths
    // that the shader asks for are loaded through the same assets.
    assets.AddDecoder<Shader>(".shader", [&assets](std::string name, const std::string& file) {
        return std::make_shared<Shader>(std::move(name), file,
                                        [&](const std::string& path) { return assets.Load<TextAsset>(path)->Text; });
    });
}

} // namespace Engine
