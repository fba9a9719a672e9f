#pragma once

#include "engine/inject/Roles.h"
#include "engine/ui/UIFrame.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/common/CancellationScope.h"
#include "game/core/inventory/ItemValue.h"

namespace KV
{

class AmmoScreenViewModel;
class BottomMenuVisibility;
class CommandsFactory;
class CurrencyPanelVisibilityState;

/// Shows the menu bar on the windows that have it, and leads the player to the tabs that he picks, and to the shop when
/// he wants more of a currency: one after another, and of several wishes the last one.
class BottomMenuController : public Living, public IInitializable, public IDisposable
{
public:
    BottomMenuController(UIFrame& uiFrame, BottomMenuViewModel& viewModel, AmmoScreenViewModel& ammo,
                         CommandsFactory& commands, BottomMenuVisibility& visibility,
                         CurrencyPanelVisibilityState& currencies);

    void Initialize() override;
    void Dispose() override;

private:
    /// A tab's window. Goes there from any other one that shows the menu bar; `backTo` is where "back" shall lead.
    struct Place
    {
        BottomMenuTab Tab;
        ViewClass Window;
        bool ShowsMenu;
        std::function<Task<>(ViewClass backTo)> Open;
    };

    /// The tabs are there as long as the menu bar is; the counters of currencies stand elsewhere, too.
    struct Wish
    {
        BottomMenuTab Tab;
        ItemType Missing = ItemType::None;
    };

    const Place* Find(UIView* window) const;
    bool ShowsMenu(UIView* window) const;

    void HandleWindowChanged(UIView* current);
    void RefreshVisibility(UIView* window);
    void Want(Wish wish);
    void TryNavigate();
    Task<> NavigateAsync(Token token);
    Task<> GoAsync(Wish wish);
    Task<> OpenStoreAsync(ItemType missing);
    Task<> OpenAmmoAsync(AmmoScreenViewModel& ammo, ViewClass backTo);
    bool IsOnPath(ViewClass window) const;
    ViewClass DuelsBehind() const;

    UIFrame& uiFrame;
    CommandsFactory& commands;
    CurrencyPanelVisibilityState& currencies;
    BottomMenuViewModel& viewModel;
    BottomMenuVisibility& visibility;

    std::vector<Place> places;
    std::optional<Wish> pending;
    bool isNavigating = false, isShown = false;
    std::vector<Subscription> subscriptions;
    CancellationScope lifetime;
};

} // namespace KV
