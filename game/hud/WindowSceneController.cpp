#include "game/hud/WindowSceneController.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/scene/Scenes.h"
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
    FollowWindows();
    co_return scene;
}

void WindowSceneController::FollowWindows()
{
    const UIView* const window = GetBaseWindow(uiFrame);
    const bool shouldShow = window && IsShownBehind(*window);
    if (shouldShow == isShown || !scene.IsLoaded()) return;
    isShown = shouldShow;
    Forget(scenes.SetSceneActiveAsync(scene, shouldShow, switching.emplace().GetToken()), this);
}

} // namespace KV
