#include "game/levels/LevelSceneController.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/render/Graphics.h"
#include "game/battle/input/PlayerInputsProvider.h"
#include "game/core/scenes/GameCamera.h"
#include "game/core/scenes/ScenesManager.h"
#include "game/effects/VoxelParticlePool.h"
#include "game/hud/IHidesLevel.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/levels/LevelLoader.h"

namespace KV
{

LevelSceneController::LevelSceneController(UIFrame& uiFrame, ScenesManager& scenes, ILevelSceneProvider& levelScenes,
                                           GameCamera& camera, PlayerInputsProvider& playerInputs,
                                           VoxelParticlePool& debris)
    : uiFrame(uiFrame), scenes(scenes), levelScenes(levelScenes), camera(camera), playerInputs(playerInputs),
      debris(debris)
{}

void LevelSceneController::Initialize()
{
    windows = uiFrame.CurrentChanged.Subscribe([this](UIView*, UIView*, bool) { FollowWindows(); });
}

void LevelSceneController::Dispose()
{
    windows.Reset();
    switching.reset();
}

void LevelSceneController::FollowWindows()
{
    UIView* const window = GetBaseWindow(uiFrame);
    const bool shouldHide = dynamic_cast<IHidesLevel*>(window) != nullptr;
    const bool wasCovered = std::exchange(isCovered, CoversWorld(window));
    if (wasCovered && isCovered) Graphics::Current().ForgetView(); // it would flash up between the two
    if (shouldHide) nobodyPlays = playerInputs.Suspend();
    if (isHidden)
    {
        if (shouldHide) return Hide(); // perhaps it is another level
        if (!switching) Forget(ShowAsync(switching.emplace().GetToken()), this);
        return;
    }
    switching.reset();
    if (shouldHide)
        Forget(CoverAsync(*window, switching.emplace().GetToken()), this);
    else
        nobodyPlays.Reset();
}

/// A scene that comes with the window takes the level's place at once.
Task<> LevelSceneController::CoverAsync(Ref<UIView> window, Token token)
{
    const auto isCovered = [&] { return window && window->State() == ViewState::Idle; };
    if (!dynamic_cast<IShowsScene*>(window.Get())) co_await WaitUntil(isCovered, token);
    Hide();
}

void LevelSceneController::Hide()
{
    switching.reset();
    if (!std::exchange(isHidden, true))
    {
        camera.SetActive(false);
        debris.ReleaseAll(); // it stands in no level's scene
    }
    scenes.DeactivateScene(levelScenes.GetScene());
}

/// What prepares the level may take a few frames; a new window ends that.
Task<> LevelSceneController::ShowAsync(Token token)
{
    const Outcome<> woken = co_await Settle(scenes.ActivateSceneAsync(levelScenes.GetScene(), token));
    if (token.IsCancelled()) co_return;
    switching.reset();
    isHidden = false;
    nobodyPlays.Reset();
    camera.SetActive(true);
    camera.CutToActiveCamera();
    woken.Rethrow();
}

} // namespace KV
