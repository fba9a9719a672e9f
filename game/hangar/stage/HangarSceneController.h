/*
 * Ties the hangar scene to the start of the game and to the windows in front of it. While the game
 * loads, the scene comes first and then the preview of the player's current vehicle. The other two
 * overrides answer whether a given window shows the hangar, and whether the scene has all it
 * should show.
 */
#pragma once

#include "game/common/scenes/SceneUtils.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/hangar/stage/HangarPreviewFactory.h"
#include "game/hangar/stage/HangarVehiclePreviewer.h"
#include "game/hangar/stage/IShowsHangar.h"
#include "game/hud/WindowSceneController.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

/// Loads the hangar with the game, and the vehicle that the player will see first.
class HangarSceneController : public WindowSceneController, public IGameEntryPointLoadable
{
public:
    HangarSceneController(Scope& scope, UIFrame& uiFrame, ScenesManager& scenes, HangarPreviewFactory& previews,
                          PlayerVehicleDataManager& vehicles)
        : WindowSceneController("Hangar", scope, uiFrame, scenes), previews(previews), vehicles(vehicles)
    {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::BeforeLevelLoad; }

    Task<> OnEntryPointLoading() override
    {
        co_await LoadAsync();
        co_await previews.PreloadAsync(vehicles.Current().Value().Config, Lifetime());
    }

protected:
    bool IsShownBehind(const UIView& window) const override { return dynamic_cast<const IShowsHangar*>(&window); }

    bool IsComplete(const Scene& scene) const override
    {
        // Ready once no previewer waits for its vehicle. A scene without previewers counts as
        // ready too, since none_of is true for an empty list.
        const auto places = SceneUtils::GetAllComponents<HangarVehiclePreviewer>(scene);
        return std::ranges::none_of(places, &HangarVehiclePreviewer::IsLoading);
    }

private:
    HangarPreviewFactory& previews;
    PlayerVehicleDataManager& vehicles;
};

} // namespace KV
