/*
 * Opens the demo scene beside the level, puts the level to sleep, and undoes both on leaving. The
 * member scene tells whether the demo is open, and level remembers what to wake. The debug page,
 * the view model's Close and the unloading of the level all end in LeaveAsync(), which does
 * nothing when the demo isn't open.
 */
#include "game/demo/DemoScene.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/debug/DebugPanel.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/ScopeComponent.h"
#include "engine/ui/ViewModelComponent.h"
#include "game/core/scenes/GameCamera.h"
#include "game/core/scenes/ScenesManager.h"
#include "game/demo/DemoViewModel.h"

namespace KV
{

DemoScene::DemoScene(Scope& scope, ScenesManager& scenesManager, GameCamera& gameCamera,
                     LocalizationManager& localization)
    : DebugOptions("Game"), mainScene(SceneOf(scope)), scenesManager(scenesManager), gameCamera(gameCamera),
      viewModel(std::make_shared<DemoViewModel>(localization)),
      subscriptions{viewModel->Close.Subscribe([this] { Forget(LeaveAsync(), this); }),
                    Scenes::Current().Unloaded.Subscribe([this](const Scene& gone) {
                        if (IsOpen() && gone == level) Forget(LeaveAsync(), this);
                    })}
{}

Task<> DemoScene::OnEntryPointLoading()
{
    page->Action("Demo", "Open", [this] {
        DebugPanel::Current().Hide();
        Forget(OpenAsync(), this);
    });
    page->Action("Demo", "Leave", [this] { Forget(LeaveAsync(), this); });
    return {};
}

Task<> DemoScene::OpenAsync()
{
    if (IsOpen()) co_return;
    const std::shared_ptr<SceneLoad> load = Scenes::Current().LoadAdditive("Demo");
    if (!load) throw KeyNotFoundError("There is no scene Demo.");
    // Set before the wait, so that a second OpenAsync() returns at once and LeaveAsync() can
    // already clear it.
    scene = load->GetScene();
    co_await load->Done();
    if (scene != load->GetScene()) co_return; // left again before it was there
    for (SceneObject* root : scene.Roots())
        if (auto* view = root->Get<ViewModelComponent>()) view->SetViewModel(viewModel);

    level = Scenes::Current().Active();
    // If the main scene was the active one, nothing is put to sleep.
    if (level != mainScene) scenesManager.DeactivateScene(level);
    Scenes::Current().SetActive(scene);
    gameCamera.CutToActiveCamera();
}

/// The level wakes before the demo is gone, so that no picture is empty.
Task<> DemoScene::LeaveAsync()
{
    if (!IsOpen()) co_return;
    // Both members are emptied by std::exchange as they are handed on. As scene is cleared before
    // the first wait, a second call meanwhile, also one from Unloaded, finds nothing open.
    const Task<> unloading = Scenes::Current().Unload(std::exchange(scene, {}));
    co_await scenesManager.ActivateSceneAsync(std::exchange(level, {}));
    gameCamera.CutToActiveCamera();
    co_await unloading;
}

} // namespace KV
