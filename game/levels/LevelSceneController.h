#pragma once

#include "engine/inject/Roles.h"
#include "engine/ui/UIFrame.h"
#include "game/common/CancellationScope.h"

namespace KV
{

class GameCamera;
class ILevelSceneProvider;
class PlayerInputsProvider;
class ScenesManager;
class VoxelParticlePool;

/// Lets the level sleep while a window covers all of it, and nobody drive behind that window, not even while it comes.
/// The last window decides, however quickly they come and go.
class LevelSceneController : public Living, public IInitializable, public IDisposable
{
public:
    LevelSceneController(UIFrame& uiFrame, ScenesManager& scenes, ILevelSceneProvider& levelScenes, GameCamera& camera,
                         PlayerInputsProvider& playerInputs, VoxelParticlePool& debris);

    void Initialize() override;
    void Dispose() override;

private:
    void FollowWindows();
    Task<> CoverAsync(Ref<UIView> window, Token token);
    void Hide();
    Task<> ShowAsync(Token token);

    UIFrame& uiFrame;
    ScenesManager& scenes;
    ILevelSceneProvider& levelScenes;
    GameCamera& camera;
    PlayerInputsProvider& playerInputs;
    VoxelParticlePool& debris;

    Subscription windows;
    Subscription nobodyPlays; // from the moment when a window begins to cover the level
    bool isHidden = false;
    bool isCovered = false;                     // by a window without any scene behind it
    std::optional<CancellationScope> switching; // to the other state
};

} // namespace KV
