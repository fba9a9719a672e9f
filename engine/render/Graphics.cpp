/*
 * Draws each frame in a fixed order: time, shadows and light, then cameras that show in textures,
 * then those of the window, then the controls. Renderers, cameras and environments enter
 * themselves in lists of plain pointers and must leave them before they go. Cameras with one
 * target share one picture from the pool, which Finish brings to that target. Shaders get common
 * values through ShaderGlobals, where later values replace earlier ones, so each must be set just
 * before the draws that need it. DrawNow takes the same path for one camera outside the frame.
 */
#include "engine/render/Graphics.h"

#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "engine/data/Assets.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "engine/render/CanvasBatch.h"
#include "engine/render/Environment.h"
#include "engine/render/Passes.h"
#include "engine/render/Renderer.h"
#include "engine/render/camera/Camera.h"
#include "engine/render/gl/GlDevice.h"
#include "engine/render/shader/GraphicsStates.h"
#include "engine/render/shader/Shader.h"
#include "engine/render/shader/ShaderGlobals.h"
#include "engine/render/shader/ShaderProgram.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <GLES3/gl3.h>
#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace Engine
{

namespace
{

const Setting RecordSetting("record-states", "FILE", "notes the shaders in use, for a GraphicsStateCollection");

// Only the first value keeps the size of the target. In a window 1920 wide at a render scale of
// 0.5, `_ScreenParams` starts with 1920 and the other two with 960.
void TellScreenSize(IVec2 full, IVec2 drawn)
{
    static const ShaderId screen("_ScreenParams"), scaled("_ScaledScreenParams"), size("_ScreenSize");
    const Vec2 a(full), b(drawn);
    ShaderGlobals& globals = ShaderGlobals::Current();
    globals.Set(screen, Vec4(a.x, a.y, 1 + 1 / a.x, 1 + 1 / a.y));
    globals.Set(scaled, Vec4(b.x, b.y, 1 + 1 / b.x, 1 + 1 / b.y));
    globals.Set(size, Vec4(b.x, b.y, 1 / b.x, 1 / b.y));
}

/// False when nothing of the box lies in the window.
bool UseClip(GlDevice& device, const std::optional<Rect>& clip, Vec2 window)
{
    if (!clip)
    {
        device.UseNoClip();
        return true;
    }
    // Adding a half rounds to the nearest pixel, so 10.6 becomes 11. Boxes that share an edge get
    // the same pixel for it and leave no gap between them.
    const auto edge = [](float value, float most) { return ToInt32(std::clamp(value, 0.f, most) + 0.5f); };
    const int left = edge(clip->Min.x, window.x), right = edge(clip->Max.x, window.x);
    const int bottom = edge(clip->Min.y, window.y), top = edge(clip->Max.y, window.y);
    // A box beside the window collapses here: in a window 800 wide, 900 to 1000 is clamped to 800
    // and 800.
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
    GlDevice::Find(); // what is made first goes last
    ShaderGlobals::Current();
    const Engine::Settings& settings = Application::Current().Settings();
    if (settings.Has(RecordSetting)) StartRecording(settings.Text(RecordSetting));
}

Graphics::~Graphics() = default;

// Made when first asked for and kept in an array of fixed size, so the reference stays good as
// long as Graphics lives.
const std::shared_ptr<Shader>& Graphics::Shader(BuiltInShader which)
{
    std::shared_ptr<Engine::Shader>& shader = shaders[static_cast<std::size_t>(which)];
    if (!shader) shader = MakeBuiltIn(which);
    return shader;
}

const std::shared_ptr<Material>& Graphics::Plain(BuiltInShader which)
{
    std::shared_ptr<Material>& material = plain[static_cast<std::size_t>(which)];
    if (!material) material = std::make_shared<Material>(Shader(which)->Name(), Shader(which));
    return material;
}

void Graphics::Add(Renderer& renderer)
{
    // The index lets Remove find the slot without a search. It holds until BeginPictures closes
    // the gaps and numbers all renderers anew.
    renderer.place = static_cast<int>(renderers.size());
    renderers.push_back(&renderer);
}

void Graphics::Remove(Renderer& renderer)
{
    // Erasing here would shift the others away from their places. When 1 of 0, 1 and 2 leaves, 2
    // stays where it is until BeginPictures makes it 1.
    renderers[static_cast<std::size_t>(renderer.place)] = nullptr;
    if (shadows) shadows->Lose(renderer);
}

void Graphics::RenderShadowsAgain()
{
    // Until the first pictures begin there are no shadows, and so nothing to render again.
    if (shadows) shadows->RenderAgain();
}

void Graphics::RenderShadowsAgain(const Box& part)
{
    if (shadows) shadows->RenderAgain(part);
}

Environment* Graphics::FindEnvironment() const
{
    const Scene active = Scenes::Current().Active();
    for (Environment* environment : environments)
        if (environment->GetScene() == active) return environment;
    // When the active scene has none, the one enabled last counts.
    return environments.empty() ? nullptr : environments.back();
}

Camera* Graphics::MainCamera() const
{
    Camera* main = nullptr;
    // The comparison is strict: among cameras of equal order, the one that stands first in the
    // list wins.
    for (Camera* camera : cameras)
        if (camera->Kind == CameraKind::Game && !camera->Target && (!main || camera->Order < main->Order))
            main = camera;
    return main;
}

void Graphics::StartRecording(const std::filesystem::path& file)
{
    Recording = std::make_shared<GraphicsStateCollection>();
    Recording->Platform = GraphicsStateCollection::PlatformNow();
    Recording->Interface = GraphicsStateCollection::InterfaceNow();
    // The states gather while the application runs, and the file is written only when it quits.
    quitting = Application::Current().Quitting.Subscribe([this, file] {
        const Assets* assets = Assets::FindCurrent();
        std::erase_if(Recording->States, [&](const GraphicsState& state) { // made by code: nobody would find it
            return !assets || assets->PathOf(*state.Shader).empty();
        });
        const auto nameOf = [&](const Living& part) { return assets->PathOf(part); };
        const std::string members = WriteAuthored(TypeOf<GraphicsStateCollection>(), Recording.get(), nameOf);
        // The members' text brings its own opening brace. substr(1) drops it, so they go on in the
        // object that starts with "$type".
        WriteFile(file, R"({ "$type": "GraphicsStateCollection", )" + members.substr(1) + "\n");
    });
}

void Graphics::DrawFrame()
{
    // Reset before the early return, so a cover counts for one frame even when that frame isn't
    // drawn.
    isCovered = std::exchange(AreCamerasCovered, false);
    GlDevice* device = GlDevice::Find();
    if (!device || !DrawsFrames) return;
    // Comes before BeginPictures, so renderers that are added or removed here are already right in
    // this frame's shadows.
    Preparing.RaiseEach("A picture could not be prepared: {0}");
    BeginPictures();
    statistics.clear();
    // The sort isn't stable, so the id settles equal orders. Otherwise cameras of the same order
    // could change places from frame to frame.
    std::ranges::sort(cameras, {}, [](const Camera* camera) { return std::pair(camera->Order, camera->InstanceId()); });
    // Handlers may add or remove cameras while one is drawn, which an index survives and an
    // iterator might not. The copied pointer keeps the target alive meanwhile. With targets A, B,
    // A, the third camera is passed over, as DrawCameras(A) has drawn both.
    for (std::size_t i = 0; i < cameras.size(); i++) // their textures may show in what comes later
        if (const std::shared_ptr<RenderTexture> target = cameras[i]->Target; target && IsFirstOf(target, i))
            DrawCameras(target.get());
    DrawCameras(nullptr);
    // Sets no target of its own: it relies on the window still being in use from the Finish just
    // before.
    DrawScreen();
    pool.EndFrame();
    device->CheckErrors("Screen");
}

bool Graphics::IsFirstOf(const std::shared_ptr<RenderTexture>& target, std::size_t camera) const
{
    return std::none_of(cameras.begin(), cameras.begin() + static_cast<std::ptrdiff_t>(camera),
                        [&](const Camera* other) { return other->Target == target; });
}

void Graphics::BeginPictures()
{
    GlDevice::Find()->BeginFrame();
    // Gaps must be closed before the numbering, and before SunShadows gets the list.
    std::erase(renderers, nullptr);
    for (std::size_t i = 0; i < renderers.size(); i++)
        renderers[i]->place = static_cast<int>(i);

    static const ShaderId time("_Time");
    const Clock& clock = Clock::Current();
    // Starts over each hour, so that the float stays fine enough for smooth movement: just below
    // 3600 its steps are about 0.00024 seconds.
    const float now = static_cast<float>(std::fmod(clock.Now(), 3600));
    ShaderGlobals::Current().Set(time, Vec4(now, now / 2, now * 2, static_cast<float>(clock.Delta())));

    const ProfileScope scope("Shadows");
    if (!shadows) shadows = std::make_unique<SunShadows>();
    const Environment* environment = FindEnvironment();
    shadows->Update(environment, renderers);
    TellLight(environment);
}

bool Graphics::HasCamera(const RenderTexture* target) const
{
    return std::ranges::any_of(cameras, [=](const Camera* camera) { return camera->Target.get() == target; });
}

/// All cameras that show in one target, over each other.
void Graphics::DrawCameras(RenderTexture* target)
{
    if (!target && lastView && !HasCamera(target)) return Finish(lastView, target);
    if (!target) lastView.reset(); // the pool has it for this frame
    const Display& display = Application::Current().Display();
    // Covered cameras draw a tenth of each side: 1920 by 1080 becomes 192 by 108. The scale holds
    // for the window only; textures are drawn in their own size.
    const float scale = isCovered ? 0.1f : std::clamp(Settings->RenderScale, 0.1f, 2.f);
    const IVec2 full = target ? IVec2(target->Width(), target->Height()) : IVec2(display.Width(), display.Height());
    // At least one pixel each way, as a very small window times the scale could come to zero.
    const IVec2 size = target ? full : Max(IVec2(1, 1), {ToInt32(full.x * scale), ToInt32(full.y * scale)});
    const std::shared_ptr<RenderTexture> picture = TakePicture(size, full);
    TellScreenSize(full, size);
    bool isFirst = true;
    // Only the first camera drawn gets true, and clears the picture; the others draw over it.
    for (std::size_t i = 0; i < cameras.size(); i++)
        if (cameras[i]->Target.get() == target) DrawCamera(*cameras[i], *picture, std::exchange(isFirst, false));
    if (isFirst) DrawEmpty(*picture);
    // An empty sky isn't kept. Otherwise it would pass for the world's last picture in the next
    // frame, and DrawEmpty would not run again.
    if (!target && !isFirst) lastView = picture;
    Finish(picture, target);
}

/// Light in 16-bit floats, or in colours where the device has nothing better.
std::shared_ptr<RenderTexture> Graphics::TakePicture(IVec2 size, IVec2 shownSize)
{
    // At equal sizes pixels match one to one and need no filter. DrawNow gives an empty shown size
    // to get the linear one.
    const TextureFilter filter = size == shownSize ? TextureFilter::Nearest : TextureFilter::Linear;
    const bool hasFloats = GlDevice::Find()->Supports(TextureFormat::Rgba16F, TextureUse::Blend);
    return pool.Take(size.x, size.y, hasFloats ? TextureFormat::Rgba16F : TextureFormat::Color, true, filter);
}

void Graphics::DrawCamera(Camera& camera, RenderTexture& picture, bool isFirst)
{
    // A handler of Drawing may destroy the camera. The Ref is null then, and `camera` must not be
    // touched any more.
    const Ref<Camera> kept = camera;
    Camera::Drawing.RaiseEach("Preparing a camera's picture failed: {0}", camera);
    if (!kept) return;

    const CameraView view = camera.ViewFor(picture.Width(), picture.Height());
    PassList passes(camera, view);
    AskFeatures(passes);
    const int culled = Gather(camera, view, list); // last of all: nothing of it may go before it is drawn

    view.TellShaders();
    shadows->TellShaders(*Settings);
    picture.Use();
    // A later camera without a background keeps the colours beneath it and clears only the depth,
    // so its shapes lie over all that earlier cameras drew.
    if (isFirst || camera.Background)
        picture.Clear(ToLinear(camera.Background.value_or(Color{})));
    else
        picture.ClearDepth();
    PassContext context(camera, picture, list);
    {
        const ProfileScope scope("Solid");
        list.DrawSolid();
        // The sky has to be there before the passes and the transparent shapes, which mix with
        // what lies behind them.
        if (isFirst && !camera.Background) DrawBackground();
    }
    passes.Run(PassPoint::BeforeTransparents, context);
    {
        const ProfileScope scope("Transparent");
        // The passes before may have switched to targets of their own.
        picture.Use();
        list.DrawTransparent();
    }
    passes.Run(PassPoint::AfterTransparents, context);
    GlDevice::Find()->CheckErrors(camera.Name());
    if (Recording) list.Record(*Recording, picture.Format());

    statistics.push_back({camera.Name(), list.Renderers(), culled, list.Draws(), list.Triangles()});
    Camera::Drawn.RaiseEach("Finishing a camera's picture failed: {0}", camera);
}

void Graphics::AskFeatures(PassList& passes) const
{
    // Each feature is called on its own, so one that fails doesn't keep the others from adding
    // their passes.
    for (const std::shared_ptr<RenderFeature>& feature : Settings->Features)
        if (feature) LogErrors([&] { feature->AddPasses(passes); }, feature.get());
}

/// Before the first camera comes, the sky shows under the controls.
void Graphics::DrawEmpty(RenderTexture& picture)
{
    const float aspect = static_cast<float>(picture.Width()) / static_cast<float>(picture.Height());
    CameraView::From({}, {}, PerspectiveMatrix(60, aspect, 1, 10)).TellShaders();
    picture.Clear({});
    DrawBackground();
}

int Graphics::Gather(const Camera& camera, const CameraView& view, DrawList& seen) const
{
    int culled = 0;
    seen.Begin(view);
    for (Renderer* renderer : renderers)
    {
        // A handler may have removed a renderer since BeginPictures, which leaves a null.
        // Renderers without content count neither as seen nor as culled.
        if (!renderer || !renderer->HasContent()) continue;
        if (IsVisible(*renderer, camera, view))
            renderer->AddTo(seen);
        else
            culled++;
    }
    seen.Sort();
    return culled;
}

bool Graphics::IsVisible(Renderer& renderer, const Camera& camera, const CameraView& view) const
{
    const int layer = renderer.Object().Layer();
    if (!camera.CullingMask.Contains(layer)) return false;
    const Box bounds = renderer.WorldBounds();
    // Must come before the distance test: comparisons with NaN are false, so such a box would pass
    // it. The flag keeps the warning to one for each renderer instead of one for each picture.
    if (!IsFinite(bounds.Min) || !IsFinite(bounds.Max))
    {
        if (!std::exchange(renderer.isFaultLogged, true))
            Log::Warning(fmt::format("{} isn't drawn: its place or size is no number.", renderer.Name()), &renderer);
        return false;
    }
    // Zero or less means no limit. The nearest point of the box counts, not its centre: with a
    // limit of 100, a box that begins at 90 and has its centre at 120 is still drawn. Squares are
    // compared to save the root.
    const float limit = camera.LayerCullDistances[static_cast<std::size_t>(layer)];
    const Vec3 eye = view.Position;
    if (limit > 0 && SquaredLength(bounds.ClosestPoint(eye) - eye) > limit * limit) return false;
    return view.Sees(bounds);
}

void Graphics::TellLight(const Environment* environment)
{
    // The gradient goes from 0, straight down, to 1, straight up, so the horizon is at 0.5.
    constexpr float justAboveHorizon = 0.52f;
    static const ShaderId direction("_SunDirection"), color("_SunColor"), air("_AirColor");
    static const ShaderId ambient[] = {ShaderId("_AmbientRed"), ShaderId("_AmbientGreen"), ShaderId("_AmbientBlue")};
    ShaderGlobals& globals = ShaderGlobals::Current();
    const Light* sun = environment ? environment->Sun.Get() : nullptr;
    const bool shines = sun && sun->IsActive();
    // Points towards the sun, against its forward axis. Without a sun it is still of length one,
    // and the black colour takes the light away.
    globals.Set(direction, shines ? Vec4(-sun->GetTransform().Forward(), 0) : Vec4(0, 1, 0, 0));
    globals.Set(color, shines ? Vec4(sun->Radiance(environment->UsesColorTemperatures), 1) : Vec4());
    const Color haze = environment ? ToLinear(environment->Background.Evaluate(justAboveHorizon)) : Color{};
    globals.Set(air, Vec4(haze.r, haze.g, haze.b, 1));
    // Without an environment white light comes from everywhere, so that things can be seen at all.
    const AmbientProbe probe = environment ? environment->Probe() : AmbientProbe::From(Vec3(1), Vec3(1), Vec3(1));
    for (int channel = 0; channel < 3; channel++)
        globals.Set(ambient[channel], probe.ForChannel(channel));
}

void Graphics::DrawBackground()
{
    const Environment* environment = FindEnvironment();
    if (!environment) return;
    // The texture is made anew only when the gradient differs from the copy kept with it.
    if (!backgroundColors || background != environment->Background)
    {
        background = environment->Background;
        std::array<Color32, 256> colors;
        // Takes the colour at the middle of each texel: the first is at 0.5 / 256, the last at
        // 255.5 / 256.
        for (std::size_t i = 0; i < colors.size(); i++)
            colors[i] = ToColor32(background.Evaluate((static_cast<float>(i) + 0.5f) / colors.size()));
        const auto texture = std::make_shared<Texture2D>("Background", colors.size(), 1);
        texture->Update({}, {colors.size(), 1}, std::as_bytes(std::span(colors)));
        texture->SetFilter(TextureFilter::Nearest);
        backgroundColors = texture;
    }
    static const ShaderId id("_BackgroundColors");
    passValues.Set(id, backgroundColors);
    DrawPass(BuiltInShader::Background, 0, 12 * 16 * 6);
}

/// Brings the light to the window, or to a texture with its opacity.
void Graphics::Finish(const std::shared_ptr<RenderTexture>& picture, RenderTexture* target)
{
    const Display& display = Application::Current().Display();
    if (target)
        target->Use();
    else
        GlDevice::Find()->UseTarget(0, display.Width(), display.Height());
    static const ShaderId source("_Source");
    passValues.Set(source, picture);
    DrawPass(BuiltInShader::Final, target ? 1 : 0, 3);
}

void Graphics::DrawPass(BuiltInShader which, int pass, int vertices)
{
    Engine::Shader& shader = *Shader(which);
    // Use has to come before Clear, as it hands the values to the program; the draw below no
    // longer needs them in passValues.
    shader.ProgramForPass(pass).Use(&passValues, nullptr);
    passValues.Clear(); // textures of the pool must be free again
    GlDevice& device = *GlDevice::Find();
    device.Use(shader.StateOf(pass));
    // No vertex data is bound: the shader must work out each corner from the number of its vertex.
    device.UseVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, vertices);
}

/// Twice as large, then filtered: such pictures are looked at closely.
bool Graphics::DrawNow(Camera& camera, RenderTexture& target)
{
    // Without a device there is nothing to draw, which doesn't count as a failure.
    if (!GlDevice::Find()) return true;
    const IVec2 size = IVec2(target.Width(), target.Height()) * 2;
    std::shared_ptr<RenderTexture> picture;
    try
    {
        // Both textures get their memory before anything else is touched, so a failure leaves with
        // false and no half-drawn picture.
        target.Allocate();
        picture = TakePicture(size, {});
        picture->Allocate();
    }
    catch (const Error&)
    {
        return false;
    }
    // Outside DrawFrame, time, light and shadows may be old and the list of renderers may have
    // gaps.
    BeginPictures();
    TellScreenSize(size, size);
    DrawCamera(camera, *picture, true);
    Finish(picture, &target);
    return true;
}

void Graphics::DrawScreen()
{
    const ProfileScope scope("Screen");
    static const ShaderId viewProjection("_ViewProjection"), encodesColor("_EncodesColor");
    const Vec2 size(IVec2(Application::Current().Display().Width(), Application::Current().Display().Height()));
    ShaderGlobals& globals = ShaderGlobals::Current();
    // One unit is one pixel of the window. This replaces the camera's matrix, so the controls must
    // come after all cameras.
    globals.Set(viewProjection, OrthographicMatrix(0, size.x, 0, size.y, -1000, 1000));
    // Controls go straight to the window and miss the step in Finish, so their shader has to
    // encode the colour itself. The zero at the end turns that off again for what is drawn into
    // pictures.
    globals.Set(encodesColor, Vec4(1));
    GlDevice& device = *GlDevice::Find();
    for (const std::shared_ptr<CanvasBatch>& batch : Screen)
    {
        if (batch->IsEmpty() || !UseClip(device, batch->Clip, size)) continue;
        const Material& material = batch->Material ? *batch->Material : *Plain(BuiltInShader::Canvas);
        Engine::Shader& shader = material.Shader ? *material.Shader : *Shader(BuiltInShader::Canvas);
        ShaderProgram& program = shader.ProgramFor(VertexKind::Canvas);
        program.Use(&batch->Values(), &material.Values);
        program.SetModel({});
        // Only the blending comes from the shader. Nothing is culled, so flipped shapes show too.
        device.Use({shader.StateOf().Blend, DrawState::Culling::None, false, false});
        batch->Geometry().Draw();
    }
    // The last batch's clip would otherwise go on cutting what is drawn next.
    device.UseNoClip();
    globals.Set(encodesColor, Vec4(0));
}

Picture Graphics::Capture()
{
    if (!GlDevice::Find()) return {};
    const Display& display = Application::Current().Display();
    Picture picture(display.Width(), display.Height());
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    // GL gives the bottom row first. Pixels of four bytes fit its default row alignment, so rows
    // follow each other without padding.
    glReadPixels(0, 0, picture.Width(), picture.Height(), GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels().data());
    return picture;
}

Picture CaptureFrame()
{
    return Graphics::Current().Capture();
}

} // namespace Engine
