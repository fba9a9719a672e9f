/*
 * Brings the shop to the front at the chosen section: it stays if it is current, is returned to if
 * it lies behind, and is shown anew otherwise.
 */
#include "game/shop/screen/OpenShopCommand.h"

#include "game/hud/UIFrameExtensions.h"

#include <ranges>

namespace KV
{

std::shared_ptr<OpenShopCommand> OpenShopCommand::WithSection(ShopSection value)
{
    section = value;
    return Keep(*this);
}

std::shared_ptr<OpenShopCommand> OpenShopCommand::WithBackDestination(ViewClass value)
{
    backTo = value;
    return Keep(*this);
}

Task<> OpenShopCommand::ExecuteAsync()
{
    // Done before the early return, so that a shop already open changes its section too.
    shop.FocusSection(section);
    UIView& window = FindOrCreate<ShopScreen>(uiFrame, views);
    if (uiFrame.Current() == &window) return {};
    return IsBehind() ? uiFrame.Close(TypeOf<ShopScreen>()) : uiFrame.Show(window, shop, {.BackTo = backTo});
}

/// The player has come from there, and not beyond where "back" shall lead.
bool OpenShopCommand::IsBehind() const
{
    // Searched from the newest entry back. With the path shop, garage and `backTo` naming the
    // garage, the garage is met first and the shop opens anew; without `backTo` the player returns
    // to the earlier shop.
    for (const UIFrame::Entry& entry : uiFrame.Path() | std::views::reverse)
    {
        if (dynamic_cast<ShopScreen*>(entry.View.Get())) return true;
        if (backTo && entry.View && backTo.Includes(*entry.View)) return false;
    }
    return false;
}

} // namespace KV
