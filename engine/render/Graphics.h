#pragma once

#include "engine/core/Event.h"
#include "engine/core/Gradient.h"
#include "engine/render/DrawList.h"
#include "engine/render/Picture.h"
#include "engine/render/PipelineSettings.h"
#include "engine/render/SunShadows.h"
#include "engine/render/TexturePool.h"
#include "engine/render/shader/BuiltInShaders.h"

#include <array>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace Engine
{

class Camera;
class CanvasBatch;
class Environment;
class GraphicsStateCollection;
class Material;
class PassList;
class RenderTexture;
class Renderer;
class Shader;

/// What one camera's picture took.
struct CameraStatistics
{
    std::string Camera;
    int Visible = 0, Culled = 0; // renderers
    int Draws = 0;
    int Triangles = 0;
};

/// Draws the world into the cameras' targets and the controls over it, at the end of each frame. While no camera shows
/// the world in the window, its last picture stays there. One for the application.
class Graphics
{
public:
    static Graphics& Current();

    Graphics();
    ~Graphics();

    std::shared_ptr<PipelineSettings> Settings = std::make_shared<PipelineSettings>();

    /// Notes how things are drawn; none doesn't. The setting "record-states" has one written to that file at the end.
    std::shared_ptr<GraphicsStateCollection> Recording;

    /// Off for who wants few pictures of many frames: Application::Redraw shows the present one once it is on again.
    bool DrawsFrames = true;

    /// Something opaque lies over the cameras in this frame. They draw a tiny picture then: new shapes and shaders get
    /// ready all the same, and nothing jolts when it goes. Whoever covers them says so in each frame.
    bool AreCamerasCovered = false;

    /// Black takes the place of the world's last picture, until a camera shows it again.
    void ForgetView() { lastView.reset(); }

    /// Before each frame's pictures, unless drawing is off.
    Event<> Preparing;

    /// What controls and text show: drawn over the cameras in the full size of the window, in this order.
    std::vector<std::shared_ptr<CanvasBatch>> Screen;

    /// The engine's own shaders, each made once.
    const std::shared_ptr<Engine::Shader>& Shader(BuiltInShader which);

    /// The shader with its default values, for what has no material.
    const std::shared_ptr<Material>& Plain(BuiltInShader which);

    /// The first camera that shows the game in the window; null when there is none.
    Camera* MainCamera() const;

    /// The frame that was drawn last, as it stands in the window.
    Picture Capture();

    /// Of the last frame, in the order of drawing.
    const std::vector<CameraStatistics>& Statistics() const { return statistics; }

    /// Fills the list with what a camera sees from there, sorted, and gives the number of all others.
    int Gather(const Camera& camera, const CameraView& view, DrawList& seen) const;

    void RenderShadowsAgain();
    void RenderShadowsAgain(const Box& part);
    Environment* FindEnvironment() const;

    /// For passes.
    TexturePool& Pool() { return pool; }

    // For the components that take part.
    void Add(Renderer& renderer);
    void Remove(Renderer& renderer);

    void Add(Camera& camera) { cameras.push_back(&camera); }

    void Remove(Camera& camera) { std::erase(cameras, &camera); }

    void Add(Environment& environment) { environments.push_back(&environment); }

    void Remove(Environment& environment) { std::erase(environments, &environment); }

    bool DrawNow(Camera& camera, RenderTexture& target);

private:
    void StartRecording(const std::filesystem::path& file);
    void DrawFrame();
    void BeginPictures();
    void TellLight(const Environment* environment);
    bool IsFirstOf(const std::shared_ptr<RenderTexture>& target, std::size_t camera) const;
    void DrawCameras(RenderTexture* target);
    void DrawCamera(Camera& camera, RenderTexture& picture, bool isFirst);
    void AskFeatures(PassList& passes) const;
    void DrawEmpty(RenderTexture& picture);
    bool HasCamera(const RenderTexture* target) const;
    void DrawBackground();
    void DrawScreen();
    void DrawPass(BuiltInShader which, int pass, int vertices);
    bool IsVisible(Renderer& renderer, const Camera& camera, const CameraView& view) const;
    std::shared_ptr<RenderTexture> TakePicture(IVec2 size, IVec2 shownSize);
    void Finish(const std::shared_ptr<RenderTexture>& picture, RenderTexture* target);

    std::vector<Renderer*> renderers; // null where one has left since the last frame
    std::vector<Camera*> cameras;
    std::vector<Environment*> environments;
    std::array<std::shared_ptr<Engine::Shader>, static_cast<std::size_t>(BuiltInShader::Count)> shaders;
    std::array<std::shared_ptr<Material>, static_cast<std::size_t>(BuiltInShader::Count)> plain;
    std::unique_ptr<SunShadows> shadows;
    std::shared_ptr<Texture> backgroundColors;
    Gradient background; // which they show
    TexturePool pool;
    std::shared_ptr<RenderTexture> lastView; // of the world in the window
    ShaderValues passValues;                 // of the pass that is being drawn
    DrawList list;
    std::vector<CameraStatistics> statistics;
    bool isCovered = false; // in this frame
    Subscription drawStep, quitting;
};

/// The finished frame, for pictures, tests and tools. Empty while drawing is off.
Picture CaptureFrame();

} // namespace Engine
