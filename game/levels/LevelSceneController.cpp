/*
 * Puts the level to sleep and wakes it again as windows change. Each change reaches FollowWindows,
 * which either calls Hide at once or starts ShowAsync, which may take a while. isHidden stays true
 * until ShowAsync is through, and showing exists only while it runs, so a new Hide can end it
 * halfway.
 */
#include "game/levels/LevelSceneController.h"

#include "engine/async/Combine.h"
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
    showing.reset();
}

void LevelSceneController::FollowWindows()
{
    UIView* const window = GetBaseWindow(uiFrame);
    const bool wasCovered = std::exchange(isCovered, CoversWorld(window));
    if (wasCovered && isCovered) Graphics::Current().ForgetView(); // it would flash up between the two
    if (dynamic_cast<IHidesLevel*>(window)) return Hide();
    // A second change of windows during the way back must not start another one.
    if (isHidden && !showing) Forget(ShowAsync(showing.emplace().GetToken()), this);
}

void LevelSceneController::Hide()
{
    showing.reset();
    // Inputs, camera and debris are dealt with once; a further hiding window finds isHidden true
    // and skips them.
    if (!std::exchange(isHidden, true))
    {
        nobodyPlays = playerInputs.Suspend();
        camera.SetActive(false);
        debris.ReleaseAll(); // it stands in no level's scene
    }
    scenes.DeactivateScene(levelScenes.GetScene()); // perhaps it is another level
}

/// What prepares the level may take a few frames; a new window ends that.
Task<> LevelSceneController::ShowAsync(Token token)
{
    // Settle keeps a failure instead of throwing it, so camera and inputs come back even then;
    // Rethrow reports it last.
    const Outcome<> woken = co_await Settle(scenes.ActivateSceneAsync(levelScenes.GetScene(), token));
    // Hide or Dispose has ended this way back, so isHidden must stay as it is.
    if (token.IsCancelled()) co_return;
    showing.reset();
    isHidden = false;
    nobodyPlays.Reset();
    camera.SetActive(true);
    camera.CutToActiveCamera();
    woken.Rethrow();
}

} // namespace KV
