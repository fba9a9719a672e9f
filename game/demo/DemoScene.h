#pragma once

#include "engine/inject/Scope.h"
#include "engine/scene/Scene.h"
#include "game/core/debug/DebugOptions.h"
#include "game/core/startup/IGameEntryPointLoadable.h"

namespace KV
{

class DemoViewModel;
class GameCamera;
class LocalizationManager;
class ScenesManager;

/// Shows how things sound, move and read, in a scene that takes the place of the level: the level sleeps meanwhile.
/// It is opened from the debug panel, also by a script: `--run="Demo/Open; wait 2; picture demo.png; Demo/Leave"`.
class DemoScene : public DebugOptions, public IGameEntryPointLoadable
{
public:
    DemoScene(Scope& scope, ScenesManager& scenesManager, GameCamera& gameCamera, LocalizationManager& localization);

    /// Nothing happens when it is there already.
    Task<> OpenAsync();
    Task<> LeaveAsync();

    bool IsOpen() const { return scene.IsValid(); }

    /// There is something to come back to only once the first level is there.
    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::BeforeGame; }

    Task<> OnEntryPointLoading() override;

protected:
    void AddOptions(DebugPage&) override {}

private:
    const Scene mainScene; // never sleeps
    ScenesManager& scenesManager;
    GameCamera& gameCamera;
    const std::shared_ptr<DemoViewModel> viewModel;
    Scene scene, level;
    Subscription subscriptions[2];
};

} // namespace KV
