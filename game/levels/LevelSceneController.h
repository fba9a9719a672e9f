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

/// Lets the level sleep while a window covers all of it, and nobody drive behind that window. The last window decides,
/// however quickly they come and go. Until it has come, one sees the level's last picture.
class LevelSceneController : public Living, public IInitializable, public IDisposable
{
public:
    LevelSceneController(UIFrame& uiFrame, ScenesManager& scenes, ILevelSceneProvider& levelScenes, GameCamera& camera,
                         PlayerInputsProvider& playerInputs, VoxelParticlePool& debris);

    void Initialize() override;
    void Dispose() override;

private:
    void FollowWindows();
    void Hide();
    Task<> ShowAsync(Token token);

    UIFrame& uiFrame;
    ScenesManager& scenes;
    ILevelSceneProvider& levelScenes;
    GameCamera& camera;
    PlayerInputsProvider& playerInputs;
    VoxelParticlePool& debris;

    Subscription windows;
    Subscription nobodyPlays; // while the level is hidden
    bool isHidden = false;
    bool isCovered = false;                   // by a window without any scene behind it
    std::optional<CancellationScope> showing; // the way back is in progress
};

} // namespace KV
