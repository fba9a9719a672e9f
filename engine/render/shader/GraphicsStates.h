#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/data/Asset.h"
#include "engine/jobs/Jobs.h"
#include "engine/render/Texture.h"
#include "engine/render/gl/GlDevice.h"
#include "engine/render/shader/EngineGlsl.h"
#include "engine/render/shader/Shader.h"

#include <atomic>
#include <memory>
#include <string>
#include <vector>

namespace Engine
{

class GraphicsContext;

/// As much of a texture as compiled shaders depend on.
struct SampledTexture
{
    TextureKind Kind{};
    TextureFormat Format = TextureFormat::Color;
    TextureFilter Filter = TextureFilter::Linear;
    TextureWrap Wrap = TextureWrap::Clamp;
    bool HasMipMaps = false;
    IVec3 Size{4, 4, 4}; // 4 for any power of two, 3 for any other number

    static SampledTexture Of(const Texture& texture);

    bool operator==(const SampledTexture&) const = default;
    BOOST_DESCRIBE_CLASS(SampledTexture, (), (Kind, Format, Filter, Wrap, HasMipMaps, Size), (), ())
};

/// One way in which something was drawn. The driver compiles the shader for each of them.
struct GraphicsState
{
    std::shared_ptr<Engine::Shader> Shader;
    VertexKind Vertices{};
    TextureFormat Target = TextureFormat::Rgba16F;
    OrderedMap<std::string, SampledTexture> Textures; // by the shader's names; the others were not set
    int Pass = -1;                                    // its number, where a camera's pass drew without shapes
    bool HasDepth = true;                             // of the target

    bool operator==(const GraphicsState&) const = default;
    BOOST_DESCRIBE_CLASS(GraphicsState, (), (Shader, Vertices, Target, Textures, Pass, HasDepth), (), ())
};

/// What a run of the program has drawn, so that later ones needn't stop to compile a shader at its first draw. Recorded
/// with the setting "record-states=File.json"; warmed up beside the frame:
///
///     if (states->FitsDevice() && GraphicsStateCollection::CanWarmUp()) JobHandle warm = states->WarmUp();
///
/// What is warmed up is recorded again, since no run meets everything.
class GraphicsStateCollection : public Asset
{
public:
    GraphicsStateCollection();
    ~GraphicsStateCollection() override;

    /// Where it was recorded: a collection is of no use elsewhere.
    std::string Platform, Interface;
    std::vector<GraphicsState> States;

    /// Of this run: "Linux", and "OpenGL ES 3", or "None" while drawing is off.
    static std::string PlatformNow();
    static std::string InterfaceNow();

    bool FitsDevice() const { return Platform == PlatformNow() && Interface == InterfaceNow(); }

    /// The driver must keep what it compiles.
    static bool CanWarmUp();

    /// Lets a worker draw each state once, into a tiny picture that nobody sees.
    JobHandle WarmUp();

    /// How many states that has done.
    int WarmedCount() const { return *warmed; }

    /// Adds the state unless it is there already.
    void Add(GraphicsState state);

private:
    std::shared_ptr<std::atomic<int>> warmed = std::make_shared<std::atomic<int>>(0);
    std::unique_ptr<GraphicsContext> context;
    std::vector<std::shared_ptr<Texture>> textures; // that stand in for the real ones
    JobHandle warming;

    BOOST_DESCRIBE_CLASS(GraphicsStateCollection, (Asset), (Platform, Interface, States), (), ())
};

} // namespace Engine
