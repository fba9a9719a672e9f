#include "game/hud/connection/OpenNoInternetPopupCommand.h"

#include "game/hud/UIFrameExtensions.h"
#include "game/hud/connection/NoInternetPopup.h"

namespace KV
{

Task<> OpenNoInternetPopupCommand::ExecuteAsync()
{
    const Token lifetime = uiFrame.Lifetime();
    if (lifetime.IsCancelled()) co_return;
    auto& popup = FindOrCreate<NoInternetPopup>(uiFrame, viewFactory);
    if (popup.IsVisible() || popup.IsAnimating()) co_return;
    if (!co_await UnlessCancelled(uiFrame.Show(popup)) || lifetime.IsCancelled()) co_return;
    co_await AutoClosePopupAsync(uiFrame, popup, popup.AutoCloseDelay(), lifetime);
}

} // namespace KV
