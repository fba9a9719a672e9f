#pragma once

#include "engine/scene/Scene.h"
#include "engine/ui/UIFrame.h"
#include "game/core/scenes/ScenesManager.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/hangar/stage/HangarPreviewFactory.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

/// Loads the hangar with the game, lets it sleep, and wakes it while a window stands before it. The last window
/// decides.
class HangarSceneController : public Living, public IInitializable, public IDisposable, public IGameEntryPointLoadable
{
public:
    HangarSceneController(Scope& scope, UIFrame& uiFrame, ScenesManager& scenes, HangarPreviewFactory& previews,
                          PlayerVehicleDataManager& vehicles)
        : scope(scope), uiFrame(uiFrame), scenes(scenes), previews(previews), vehicles(vehicles)
    {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::BeforeLevelLoad; }

    Task<> OnEntryPointLoading() override;

    void Initialize() override;
    void Dispose() override;

private:
    void FollowWindows();

    Scope& scope;
    UIFrame& uiFrame;
    ScenesManager& scenes;
    HangarPreviewFactory& previews;
    PlayerVehicleDataManager& vehicles;

    CancellationScope lifetime;
    Subscription windows;
    Scene hangar;
    bool isShown = false;
    std::optional<CancellationScope> switching;
};

} // namespace KV
