/*
 * Finds or creates the popup and shows it for the delay it names itself, or does nothing once the
 * frame's lifetime is cancelled.
 */
#include "game/hud/connection/OpenNoInternetPopupCommand.h"

#include "game/hud/UIFrameExtensions.h"
#include "game/hud/connection/NoInternetPopup.h"

namespace KV
{

Task<> OpenNoInternetPopupCommand::ExecuteAsync()
{
    if (uiFrame.Lifetime().IsCancelled()) return {};
    auto& popup = FindOrCreate<NoInternetPopup>(uiFrame, viewFactory);
    return ShowBrieflyAsync(uiFrame, popup, popup.AutoCloseDelay());
}

} // namespace KV
