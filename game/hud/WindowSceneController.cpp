/*
 * Keeps one additively loaded scene awake or asleep, depending on the window in charge. Initialize
 * subscribes to window changes, and LoadAsync brings the scene in and puts it to sleep. Both lead
 * to FollowWindows, which acts only when what the base window wants differs from isShown. Showing
 * runs as a task under the token in `switching`, so a later change can call it off, while hiding
 * happens at once.
 */
#include "game/hud/WindowSceneController.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/Scenes.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/scenes/ScenesManager.h"
#include "game/hud/UIFrameExtensions.h"

namespace KV
{

void WindowSceneController::Initialize()
{
    windows = uiFrame.CurrentChanged.Subscribe([this](UIView*, UIView*, bool) { FollowWindows(); });
}

void WindowSceneController::Dispose()
{
    windows.Reset();
    switching.reset();
    lifetime.Cancel();
}

Task<Scene> WindowSceneController::LoadAsync()
{
    if (scene.IsLoaded()) co_return scene;
    const std::shared_ptr<SceneLoad> load = Scenes::Current().LoadAdditive(sceneName, {.Parent = &scope});
    if (!load) throw InvalidOperationError("There is no scene " + sceneName + ".");
    co_await load->Done();
    scenes.DeactivateScene(load->GetScene());
    scene = load->GetScene();
    // Window changes during the loading switched nothing, as `scene` was not set yet; this call
    // makes up for them.
    FollowWindows();
    co_return scene;
}

void WindowSceneController::FollowWindows()
{
    const UIView* const window = GetBaseWindow(uiFrame);
    const bool shouldShow = window && IsShownBehind(*window);
    // Noted before the early return, so the next change knows whether the window before it covered
    // the world even when nothing was switched.
    const bool wasCovered = std::exchange(isCovered, CoversWorld(window));
    if (shouldShow == isShown || !scene.IsLoaded()) return;
    isShown = shouldShow;
    switching.reset();
    if (shouldShow)
        Forget(ShowAsync(wasCovered, switching.emplace().GetToken()), this);
    else
        scenes.DeactivateScene(scene);
}

/// Behind a window that has covered the world, it comes while that one still fades: nobody misses what was there
/// before.
Task<> WindowSceneController::ShowAsync(bool wasCovered, Token token)
{
    // Cameras stay off while the scene wakes and its voxels are still missing; otherwise one would
    // see it half built.
    SetCamerasActive(false);
    co_await scenes.ActivateSceneAsync(scene, token);
    const auto found = SceneUtils::GetAllComponents<Cindrel::VoxelsContainer>(scene);
    const std::vector<Ref<Cindrel::VoxelsContainer>> things(found.begin(), found.end());
    const auto canBeSeen = [&] {
        const UIView* const window = GetBaseWindow(uiFrame);
        return window && (wasCovered || window->IsActive()) && SceneUtils::AreShown(things) && IsComplete(scene);
    };
    co_await WaitUntil(canBeSeen, token, Phase::PostLateUpdate); // in the frame in which the window comes
    SetCamerasActive(true);
}

void WindowSceneController::SetCamerasActive(bool value)
{
    for (Camera* camera : SceneUtils::GetAllComponents<Camera>(scene, Inactive::Include))
        camera->SetEnabled(value);
}

} // namespace KV
