/*
 * Keeps the player's panel in step with the window stack. Each change of window works out the
 * wanted mode again, and the panel is shown or hidden when its visibility flips.
 */
#include "game/meta/profile/PlayerInfoPanel.h"

#include "engine/async/Combine.h"
#include "engine/scene/SceneObject.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/meta/profile/PlayerProfileScreen.h"

#include <ranges>

namespace KV
{

void PlayerInfoPanelViewModel::OnEnabled()
{
    WhileEnabled(OpenProfile.Subscribe([this] { Forget(OpenScreen(scope, typeid(PlayerProfileScreen)), this); }));
}

Task<> PlayerInfoPanelStartup::OnEntryPointLoading()
{
    windows = frame.CurrentChanged.Subscribe([this](UIView*, UIView*, bool) { Refresh(); });
    Refresh();
    return {};
}

PlayerInfoPanelMode PlayerInfoPanelStartup::WantedMode() const
{
    PlayerInfoPanelMode wanted = PlayerInfoPanelMode::Hidden;
    // Goes from the top window down to the first that isn't a popup, which still has its say.
    for (const UIFrame::Entry& entry : frame.Path() | std::views::reverse)
    {
        const auto* own = entry.View ? entry.View->Get<PlayerInfoPanelVisibility>() : nullptr;
        if (own && (entry.View.Get() == frame.Current() || own->mode == PlayerInfoPanelMode::Hidden)) return own->mode;
        // A lower window overrides a higher one, except that PvpDetails sticks once found.
        if (own && wanted != PlayerInfoPanelMode::PvpDetails) wanted = own->mode;
        if (!entry.IsPopup) break;
    }
    return wanted;
}

void PlayerInfoPanelStartup::Refresh()
{
    const PlayerInfoPanelMode mode = WantedMode();
    const bool shouldShow = mode != PlayerInfoPanelMode::Hidden;
    // Set before the early return, since a step from Details to PvpDetails leaves the visibility
    // as it was.
    viewModel.ShowPvpRating.Set(mode == PlayerInfoPanelMode::PvpDetails);
    if (std::exchange(isShown, shouldShow) == shouldShow) return;
    UIView& panel = FindOrCreate<PlayerInfoPanel>(frame, views);
    Forget(shouldShow ? frame.Show(panel, viewModel, {.Transition = Transition::None})
                      : frame.Hide(panel, Transition::None),
           this);
}

} // namespace KV
