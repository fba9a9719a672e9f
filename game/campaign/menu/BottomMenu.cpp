/*
 * Keeps the buttons of the menu bar in step with the game while the bar is enabled: the lock on
 * duels, the badge counts, and taps, which leave as Picked. The buttons also sit in one group,
 * through which they are selected, enabled and disabled together. OnEnabled both subscribes to
 * each source and copies its present value, so that the bar is right before anything changes.
 */
#include "game/campaign/menu/BottomMenu.h"

#include "game/meta/alerts/AlertsSystem.h"
#include "game/pvp/screens/PvpAlertsSystem.h"
#include "game/shop/ShopAlertsSystem.h"

namespace KV
{

// Runs from the initialisers of the button members, so group has to be declared ahead of them.
std::shared_ptr<MainMenuButtonViewModel> BottomMenuViewModel::Add(bool isLocked)
{
    const auto button = std::make_shared<MainMenuButtonViewModel>(isLocked);
    group.Add(button);
    return button;
}

const MainMenuButtonViewModel* BottomMenuViewModel::Find(std::optional<BottomMenuTab> tab) const
{
    // Null goes on to the group as "no button", which is how Select takes the mark away.
    if (!tab) return nullptr;
    switch (*tab)
    {
    case BottomMenuTab::Battle:
        return BattleButton.Value().get();
    case BottomMenuTab::Ammo:
        return AmmoButton.Value().get();
    case BottomMenuTab::Hangar:
        return HangarButton.Value().get();
    case BottomMenuTab::Shop:
        return ShopButton.Value().get();
    case BottomMenuTab::Pvp:
        return PvpButton.Value().get();
    }
    return nullptr;
}

void BottomMenuViewModel::Select(std::optional<BottomMenuTab> tab)
{
    group.Select(Find(tab));
}

void BottomMenuViewModel::OnEnabled()
{
    const auto unlockDuels = [this] { PvpButton.Value()->IsLocked.Set(!duels.IsUnlocked()); };
    WhileEnabled(progression.Changed.Subscribe(unlockDuels));
    WhileEnabled(PvpButton.Value()->Click.Subscribe(unlockDuels)); // before the button itself looks at it
    unlockDuels();

    for (const auto& button : group.Group())
        button->Enable();

    const auto count = [this](const ReadOnly<int>& alerts, MainMenuButtonViewModel& button) {
        WhileEnabled(alerts.Subscribe([&button](int now) { button.AlertsCount.Set(now); }));
        button.AlertsCount.Set(alerts.Value());
    };
    count(vehicleAlerts.AlertsCount(), *HangarButton.Value());
    count(projectileAlerts.AlertsCount(), *AmmoButton.Value());
    count(shopAlerts.AlertsCount(), *ShopButton.Value());

    // Duels have just a yes or no, not a number, so the badge shows 1 or 0.
    const auto callToDuels = [this] { PvpButton.Value()->AlertsCount.Set(duelAlerts.HasAlert().Value() ? 1 : 0); };
    WhileEnabled(duelAlerts.HasAlert().Subscribe(callToDuels));
    callToDuels();

    const auto pick = [this](MainMenuButtonViewModel& button, BottomMenuTab tab) {
        WhileEnabled(button.Click.Subscribe([this, &button, tab] {
            // The lock is read at the tap, not when subscribing, so a tab that opens later needs
            // no new subscription.
            if (!button.IsLocked.Value()) Picked.Raise(tab);
        }));
    };
    pick(*ShopButton.Value(), BottomMenuTab::Shop);
    pick(*AmmoButton.Value(), BottomMenuTab::Ammo);
    pick(*BattleButton.Value(), BottomMenuTab::Battle);
    pick(*HangarButton.Value(), BottomMenuTab::Hangar);
    pick(*PvpButton.Value(), BottomMenuTab::Pvp);
}

void BottomMenuViewModel::OnDisabled()
{
    for (const auto& button : group.Group())
        button->Disable();
}

} // namespace KV
