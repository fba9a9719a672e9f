#pragma once

#include "engine/core/Subscription.h"
#include "engine/render/BuiltInShaders.h"
#include "engine/render/DrawList.h"
#include "engine/render/Picture.h"

#include <array>
#include <memory>
#include <vector>

namespace Engine
{

class Camera;
class CanvasBatch;
class Material;
class RenderTexture;
class Renderer;
class Shader;

/// Draws the world into the cameras' targets and the controls over it, at the end of each frame. One for the
/// application.
class Graphics
{
public:
    static Graphics& Current();

    Graphics();
    ~Graphics();

    /// The engine's own shaders, each made once.
    const std::shared_ptr<Engine::Shader>& Shader(BuiltInShader which);

    /// Of renderers without any: lit, in the colours of the vertices.
    const std::shared_ptr<Material>& DefaultMaterial();

    /// Of canvas batches without any.
    const std::shared_ptr<Material>& CanvasMaterial();

    /// What controls and text show: drawn over the cameras in the full size of the window, in this order.
    std::vector<std::shared_ptr<CanvasBatch>> Screen;

    /// The frame that was drawn last, as it stands in the window.
    Picture Capture();

    // For the components that take part.
    void Add(Renderer& renderer);
    void Remove(Renderer& renderer);
    void Add(Camera& camera);
    void Remove(Camera& camera);
    bool DrawNow(Camera& camera, RenderTexture& target);

private:
    void DrawFrame();
    void DrawCamera(Camera& camera, RenderTexture& target, bool isFirst);
    void Gather(const Camera& camera);
    void Finish(RenderTexture& light, RenderTexture* target);
    void DrawScreen();
    void DrawPass(BuiltInShader shader, int pass, const std::shared_ptr<RenderTexture>& source);

    std::vector<Renderer*> renderers;
    std::vector<Camera*> cameras;
    std::array<std::shared_ptr<Engine::Shader>, static_cast<std::size_t>(BuiltInShader::Count)> shaders;
    std::shared_ptr<Material> defaultMaterial, canvasMaterial;
    std::shared_ptr<RenderTexture> world;
    DrawList list;
    Subscription drawStep;
};

/// The finished frame, for pictures, tests and tools. Empty while drawing is off.
Picture CaptureFrame();

} // namespace Engine
