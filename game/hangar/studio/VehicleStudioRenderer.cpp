/*
 * Turns a vehicle into a square picture by placing a copy in a studio scene of its own and drawing
 * it with that scene's camera. RenderAsync lets one call through at a time, because all share the
 * same studio; TakePictureAsync then loads the studio if needed, builds the copy, wakes the scene,
 * captures and cleans up. Cancelling the caller's token or disposing the renderer ends a call with
 * null.
 */
#include "game/hangar/studio/VehicleStudioRenderer.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "game/common/scenes/SceneUtils.h"

namespace KV
{

void VehicleStudioConfig::Mark(Marks<VehicleStudioConfig>& marks)
{
    marks[&VehicleStudioConfig::TextureTemplate].Required();
    // Capture clamps between the two, and std::clamp needs the lower bound not to exceed the
    // upper.
    marks[&VehicleStudioConfig::MaxResolution].AtLeast(VehicleStudioRenderer::MinResolution);
}

void VehicleStudioScene::Mark(Marks<VehicleStudioScene>& marks)
{
    marks[&VehicleStudioScene::StudioCamera].Required();
    marks[&VehicleStudioScene::VehicleRoot].Required();
}

Task<std::shared_ptr<RenderTexture>> VehicleStudioRenderer::RenderAsync(std::shared_ptr<VehicleConfig> vehicle,
                                                                        float yaw, int size, Token cancellation)
{
    const CancellationScope either{cancellation, lifetime.GetToken()};
    const Token token = either.GetToken();
    // Calls wait frame by frame for their turn. There is no further wait between the last check
    // and taking the flag, so two calls can't both go on.
    while (isRendering && !token.IsCancelled())
        co_await UnlessCancelled(NextFrame(token));
    if (token.IsCancelled()) co_return nullptr;
    isRendering = true;
    // Finally gives the turn back however the picture ends; a flag left set would hold up all
    // later calls.
    co_return co_await Finally(TakePictureAsync(std::move(vehicle), yaw, size, token), [this] { isRendering = false; });
}

/// Between waking the studio and putting it to sleep no frame is drawn, and nobody else has a turn.
Task<VehicleStudioRenderer::Picture> VehicleStudioRenderer::TakePictureAsync(std::shared_ptr<VehicleConfig> vehicle,
                                                                             float yaw, int size, Token token)
{
    if (!co_await UnlessCancelled(Reach(Phase::PostLateUpdate, token))) co_return nullptr;
    if (!co_await TryLoadStudioAsync()) co_return nullptr;
    const Ref<SceneObject> model = co_await previews.CreateAsync(std::move(vehicle), studio->VehicleRoot, token);
    if (!model) co_return nullptr;
    // From here on each way out destroys the copy, so the next picture finds an empty studio.
    const Subscription cleared([model] { Destroy(model); });
    if (token.IsCancelled()) co_return nullptr;
    model->GetTransform().SetLocalRotation(FromEuler({0, yaw, 0}));

    const Scene active = Scenes::Current().Active(), own = studio->GetScene();
    // Declared after `cleared` and therefore run before it: the studio sleeps first, then the copy
    // goes. The scene that was active before is restored only if it is still loaded.
    const Subscription asleep([this, active, own] {
        scenes.DeactivateScene(own);
        if (active.IsLoaded()) Scenes::Current().SetActive(active);
    });
    co_await scenes.ActivateSceneAsync(own);
    // Drawn while the guards above still hold, so the studio is awake and the copy in place. A
    // size of 10 becomes 64, and 2000 becomes 1024 with the default limit.
    co_return token.IsCancelled() ? nullptr : Capture(std::clamp(size, MinResolution, config->MaxResolution));
}

Task<bool> VehicleStudioRenderer::TryLoadStudioAsync()
{
    // Loaded once and kept. After a failure `studio` stays null, and the next picture tries again.
    if (studio) co_return true;
    const std::shared_ptr<SceneLoad> load = Scenes::Current().LoadAdditive("VehicleStudio");
    if (load) co_await load->Done();
    if (load) studio = SceneUtils::TryGetRootComponent<VehicleStudioScene>(load->GetScene());
    if (!studio)
    {
        Log::Error("[VehicleStudio] There is no scene VehicleStudio with a VehicleStudioScene on a top object.", this);
        co_return false;
    }
    scenes.DeactivateScene(load->GetScene());
    co_return true;
}

VehicleStudioRenderer::Picture VehicleStudioRenderer::Capture(int size) const
{
    const RenderTexture& model = *config->TextureTemplate;
    const auto picture =
        std::make_shared<RenderTexture>("VehicleStudioRender", size, size, model.Format(), model.HasDepth());
    if (studio->StudioCamera->RenderNow(*picture)) return picture;
    Log::Error("[VehicleStudio] The display can't draw a picture of its own.", this);
    return nullptr;
}

} // namespace KV
