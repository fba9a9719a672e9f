#pragma once

#include "engine/render/RenderTexture.h"
#include "engine/render/camera/CameraView.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <typeindex>
#include <vector>

namespace Engine
{

class Camera;
class DrawList;
class Material;
class ShaderValues;

/// When in a camera's picture a pass runs.
enum class PassPoint
{
    BeforeTransparents = 450,
    AfterTransparents = 500
};

/// What a pass works with while it runs. All textures that it takes last until the camera's picture is finished.
class PassContext
{
public:
    PassContext(Camera& camera, RenderTexture& picture, const DrawList& list);

    Engine::Camera& Camera() const { return camera; }

    /// The camera's picture, in linear light, and its depth.
    RenderTexture& Picture() const { return picture; }

    const std::shared_ptr<DepthTexture>& Depth() const { return picture.Depth(); }

    /// Where passes draw from now on.
    void Use(RenderTexture& wanted);

    /// From a pool. Its content is undefined until it is drawn to or cleared.
    std::shared_ptr<RenderTexture> TakeTexture(int width, int height, TextureFormat format, bool hasDepth = false,
                                               TextureFilter filter = TextureFilter::Linear);

    /// One T for this picture, shared with its later passes.
    template <class T>
    T& Record()
    {
        std::shared_ptr<void>& place = FindRecord(typeid(T));
        if (!place) place = std::make_shared<T>();
        return *static_cast<T*>(place.get());
    }

    /// Draws all that the camera sees on these rendering layers, solid and transparent, into the present target.
    void DrawRenderers(std::uint32_t renderingLayers) const;

    /// Fills the target with what the numbered pass of the material's shader makes of the source, its `_Source`.
    void Copy(const std::shared_ptr<Texture>& source, RenderTexture& target, Material& material, int pass);

    /// Draws triangles without buffers: the shader's pass places the vertices by their numbers. `own` comes before the
    /// values of the material.
    void DrawVertices(int count, Material& material, int pass, const ShaderValues* own = nullptr) const;

private:
    std::shared_ptr<void>& FindRecord(std::type_index type);

    Engine::Camera& camera;
    RenderTexture& picture;
    const DrawList& list;
    RenderTexture* target = &picture; // the present one
    std::vector<std::pair<std::type_index, std::shared_ptr<void>>> records;
    std::vector<std::shared_ptr<RenderTexture>> taken;
};

/// The passes of one picture.
class PassList
{
public:
    using Work = std::function<void(PassContext&)>;

    explicit PassList(Engine::Camera& camera, const CameraView& view) : camera(camera), view(view) {}

    Engine::Camera& Camera() const { return camera; }

    const CameraView& View() const { return view; }

    /// At the same point they run in the order in which they were added. `name` shows in profiles and error messages.
    void Add(const char* name, PassPoint point, Work work) { passes.push_back({name, point, std::move(work)}); }

    /// For drawing.
    void Run(PassPoint point, PassContext& context) const;

private:
    struct Pass
    {
        const char* Name;
        PassPoint Point;
        Work Run;
    };

    Engine::Camera& camera;
    const CameraView& view;
    std::vector<Pass> passes;
};

} // namespace Engine
