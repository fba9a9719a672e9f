#pragma once

#include "engine/ui/UIView.h"
#include "game/hud/widgets/SelectableButton.h"

#include <optional>

namespace KV
{

class PlayerProgressionDataManager;
class ProjectileAlertsSystem;
class PvpAlertsSystem;
class PvpService;
class ShopAlertsSystem;
class VehicleAlertsSystem;

enum class BottomMenuTab : std::int32_t
{
    Battle,
    Ammo,
    Hangar,
    Shop,
    Pvp
};

/// A tab of the menu bar. A tap doesn't select it: the marked tab is always that of the window on the screen.
class MainMenuButtonViewModel : public SelectableButtonViewModel<MainMenuButtonViewModel>
{
public:
    explicit MainMenuButtonViewModel(bool isLocked) : IsLocked(isLocked) {}

    Observable<bool> IsLocked;
    Observable<int> AlertsCount; // on its badge
    ReadOnly<bool> HasAlerts = Map(AlertsCount, [](int count) { return count > 0; });
    Command<> LockedClick; // a tap while it is locked

protected:
    void HandleClickCommand() override
    {
        if (IsLocked.Value()) LockedClick.Execute();
    }

private:
    BOOST_DESCRIBE_CLASS(MainMenuButtonViewModel, (SelectableButtonViewModel<MainMenuButtonViewModel>),
                         (IsLocked, AlertsCount, HasAlerts, LockedClick), (), ())
};

/// The five places outside a battle, from left to right: shop, ammunition, battle, hangar, duels.
class BottomMenuViewModel : public ViewModel
{
    SelectableButtonsViewModelsGroup<MainMenuButtonViewModel> group;

public:
    BottomMenuViewModel(const VehicleAlertsSystem& vehicleAlerts, const ProjectileAlertsSystem& projectileAlerts,
                        const ShopAlertsSystem& shopAlerts, const PvpAlertsSystem& duelAlerts, const PvpService& duels,
                        PlayerProgressionDataManager& progression)
        : vehicleAlerts(vehicleAlerts), projectileAlerts(projectileAlerts), shopAlerts(shopAlerts),
          duelAlerts(duelAlerts), duels(duels), progression(progression)
    {}

    // Duels open later in the career.
    Observable<std::shared_ptr<MainMenuButtonViewModel>> ShopButton{Add(false)}, AmmoButton{Add(false)},
        BattleButton{Add(false)}, HangarButton{Add(false)}, PvpButton{Add(true)};

    /// The player wants to go there.
    Event<BottomMenuTab> Picked;

    /// Marks a tab, or none.
    void Select(std::optional<BottomMenuTab> tab);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::shared_ptr<MainMenuButtonViewModel> Add(bool isLocked);
    const MainMenuButtonViewModel* Find(std::optional<BottomMenuTab> tab) const;

    const VehicleAlertsSystem& vehicleAlerts;
    const ProjectileAlertsSystem& projectileAlerts;
    const ShopAlertsSystem& shopAlerts;
    const PvpAlertsSystem& duelAlerts;
    const PvpService& duels;
    PlayerProgressionDataManager& progression;

    BOOST_DESCRIBE_CLASS(BottomMenuViewModel, (ViewModel),
                         (ShopButton, AmmoButton, BattleButton, HangarButton, PvpButton), (), ())
};

class BottomMenu : public Panel<BottomMenuViewModel>
{};

} // namespace KV
