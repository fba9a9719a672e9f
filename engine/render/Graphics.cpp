#include "engine/render/Graphics.h"

#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/render/Camera.h"
#include "engine/render/CanvasBatch.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderGlobals.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/gl/GlDevice.h"
#include "engine/scene/SceneObject.h"

#include <GLES3/gl3.h>
#include <algorithm>

namespace Engine
{

namespace
{

/// False when nothing of the box lies in the window.
bool UseClip(GlDevice& device, const std::optional<Rect>& clip, Vec2 window)
{
    if (!clip)
    {
        device.UseNoClip();
        return true;
    }
    const auto edge = [](float value, float most) { return ToInt32(std::clamp(value, 0.f, most) + 0.5f); };
    const int left = edge(clip->Min.x, window.x), right = edge(clip->Max.x, window.x);
    const int bottom = edge(clip->Min.y, window.y), top = edge(clip->Max.y, window.y);
    if (left >= right || bottom >= top) return false;
    device.UseClip(left, bottom, right - left, top - bottom);
    return true;
}

} // namespace

Graphics& Graphics::Current()
{
    return Application::Current().Shared<Graphics>();
}

Graphics::Graphics() : drawStep(Application::Current().On(FrameStep::Draw, [this] { DrawFrame(); }))
{
    GlDevice::Find(); // made first, so that it goes last
}

Graphics::~Graphics() = default;

const std::shared_ptr<Shader>& Graphics::Shader(BuiltInShader which)
{
    std::shared_ptr<Engine::Shader>& shader = shaders[static_cast<std::size_t>(which)];
    if (!shader) shader = MakeBuiltIn(which);
    return shader;
}

const std::shared_ptr<Material>& Graphics::DefaultMaterial()
{
    if (!defaultMaterial) defaultMaterial = std::make_shared<Material>("Default", Shader(BuiltInShader::Lit));
    return defaultMaterial;
}

const std::shared_ptr<Material>& Graphics::CanvasMaterial()
{
    if (!canvasMaterial) canvasMaterial = std::make_shared<Material>("Canvas", Shader(BuiltInShader::Canvas));
    return canvasMaterial;
}

void Graphics::Add(Renderer& renderer)
{
    renderers.push_back(&renderer);
}

void Graphics::Remove(Renderer& renderer)
{
    std::erase(renderers, &renderer);
}

void Graphics::Add(Camera& camera)
{
    cameras.push_back(&camera);
}

void Graphics::Remove(Camera& camera)
{
    std::erase(cameras, &camera);
}

void Graphics::DrawFrame()
{
    GlDevice* device = GlDevice::Find();
    if (!device) return;
    device->BeginFrame();
    const Display& display = Application::Current().Display();
    if (!world || world->Width() != display.Width() || world->Height() != display.Height())
        world = std::make_shared<RenderTexture>("World", display.Width(), display.Height(), TextureFormat::Rgba16F);
    std::ranges::sort(cameras, {}, [](const Camera* camera) { return std::pair(camera->Order, camera->InstanceId()); });
    bool isFirst = true;
    for (Camera* camera : std::vector(cameras))
    {
        DrawCamera(*camera, *world, isFirst);
        isFirst = false;
    }
    Finish(*world, nullptr);
    DrawScreen();
    device->CheckErrors("Frame");
}

void Graphics::Gather(const Camera& camera)
{
    for (Renderer* renderer : renderers)
    {
        const int layer = renderer->Object().Layer();
        if (!camera.CullingMask.Contains(layer) || !renderer->HasContent()) continue;
        if (list.View().Sees(renderer->WorldBounds())) renderer->AddTo(list);
    }
    list.Sort();
}

void Graphics::DrawCamera(Camera& camera, RenderTexture& target, bool isFirst)
{
    const CameraView view = camera.View();
    list.Begin(view);
    Gather(camera);
    static const ShaderId viewProjection("_ViewProjection"), viewer("_Viewer"), right("_ViewRight"), up("_ViewUp");
    ShaderGlobals& globals = ShaderGlobals::Current();
    globals.Set(viewProjection, view.ViewProjection);
    globals.Set(viewer, Vec4(view.Position, 1));
    globals.Set(right, Vec4(view.Rotation * Axis::Right, 0));
    globals.Set(up, Vec4(view.Rotation * Axis::Up, 0));
    if (isFirst)
        target.Clear(camera.Background ? ToLinear(*camera.Background) : Color{0.1f, 0.2f, 0.4f, 1});
    else
        target.Use();
    list.DrawSolid();
    list.DrawTransparent();
}

void Graphics::Finish(RenderTexture&, RenderTexture*)
{
    const Display& display = Application::Current().Display();
    GlDevice::Find()->UseTarget(0, display.Width(), display.Height());
    DrawPass(BuiltInShader::Final, 0, world);
}

void Graphics::DrawScreen()
{
    static const ShaderId viewProjection("_ViewProjection"), encodesColor("_EncodesColor");
    const Vec2 size(IVec2(Application::Current().Display().Width(), Application::Current().Display().Height()));
    ShaderGlobals& globals = ShaderGlobals::Current();
    globals.Set(viewProjection, OrthographicMatrix(0, size.x, 0, size.y, -1000, 1000));
    globals.Set(encodesColor, Vec4(1));
    GlDevice& device = *GlDevice::Find();
    for (const std::shared_ptr<CanvasBatch>& batch : Screen)
    {
        if (batch->IsEmpty() || !UseClip(device, batch->Clip, size)) continue;
        const Material& material = batch->Material ? *batch->Material : *CanvasMaterial();
        Engine::Shader& shader = material.Shader ? *material.Shader : *CanvasMaterial()->Shader;
        ShaderProgram& program = shader.ProgramFor(VertexKind::Canvas);
        program.Use(&batch->Values(), &material.Values);
        program.SetModel({});
        device.Use({shader.StateOf().Blend, DrawState::Culling::None, false, false});
        batch->Geometry().Draw();
    }
    device.UseNoClip();
    globals.Set(encodesColor, Vec4(0));
}

void Graphics::DrawPass(BuiltInShader which, int pass, const std::shared_ptr<RenderTexture>& source)
{
    static const ShaderId sourceId("_Source");
    ShaderValues values;
    values.Set(sourceId, source);
    Engine::Shader& shader = *Shader(which);
    shader.ProgramForPass(pass).Use(&values, nullptr);
    GlDevice& device = *GlDevice::Find();
    device.Use(shader.StateOf(pass));
    device.UseVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

bool Graphics::DrawNow(Camera&, RenderTexture&)
{
    return true;
}

Picture Graphics::Capture()
{
    if (!GlDevice::Find()) return {};
    const Display& display = Application::Current().Display();
    Picture picture(display.Width(), display.Height());
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glReadPixels(0, 0, picture.Width(), picture.Height(), GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels().data());
    return picture;
}

Picture CaptureFrame()
{
    return Graphics::Current().Capture();
}

} // namespace Engine
