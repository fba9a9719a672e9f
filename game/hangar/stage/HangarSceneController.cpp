/*
 * Loads the hangar scene beside the others, puts it to sleep, fetches the current vehicle's
 * preview, and then wakes or sleeps the scene as the base window changes.
 */
#include "game/hangar/stage/HangarSceneController.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/scene/Scenes.h"
#include "game/hangar/stage/IShowsHangar.h"
#include "game/hud/UIFrameExtensions.h"

namespace KV
{

void HangarSceneController::Initialize()
{
    windows = uiFrame.CurrentChanged.Subscribe([this](UIView*, UIView*, bool) { FollowWindows(); });
}

void HangarSceneController::Dispose()
{
    windows.Reset();
    switching.reset();
    lifetime.Cancel();
}

Task<> HangarSceneController::OnEntryPointLoading()
{
    const std::shared_ptr<SceneLoad> load = Scenes::Current().LoadAdditive("Hangar", {.Parent = &scope});
    if (!load) throw InvalidOperationError("There is no scene Hangar.");
    hangar = load->GetScene();
    co_await load->Done();
    scenes.DeactivateScene(hangar);
    co_await previews.PreloadAsync(vehicles.Current().Value().Config, lifetime.GetToken());
    // A window change before the scene was loaded has been dropped, so the state is compared once
    // more here.
    FollowWindows();
}

void HangarSceneController::FollowWindows()
{
    const bool shouldShow = dynamic_cast<IShowsHangar*>(GetBaseWindow(uiFrame)) != nullptr;
    if (shouldShow == isShown || !hangar.IsLoaded()) return;
    // Set before the switch is done: later changes are compared with what was last asked for, not
    // with what is reached.
    isShown = shouldShow;
    Forget(scenes.SetSceneActiveAsync(hangar, shouldShow, switching.emplace().GetToken()), this);
}

} // namespace KV
