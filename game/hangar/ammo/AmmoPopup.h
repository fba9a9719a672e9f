#pragma once

#include "engine/ui/UIFrame.h"
#include "game/hangar/ammo/ProjectileEquipmentViewModel.h"

namespace KV
{

/// One projectile in full: its card, and what can be done with it in the slot from which it was opened.
class AmmoPopupViewModel : public ViewModel
{
public:
    /// `equipment` may be null.
    AmmoPopupViewModel(std::shared_ptr<ProjectileCardViewModel> item,
                       std::shared_ptr<ProjectileEquipmentViewModel> equipment, UIFrame& uiFrame,
                       PlayerProjectileDataManager& projectiles);

    Observable<std::shared_ptr<ProjectileCardViewModel>> Item;
    Observable<std::shared_ptr<ProjectileEquipmentViewModel>> Equipment;
    ReadOnly<bool> ShowEquip, ShowUnequip;
    Command<> Close;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    UIFrame& uiFrame;
    PlayerProjectileDataManager& projectiles;

    BOOST_DESCRIBE_CLASS(AmmoPopupViewModel, (ViewModel), (Item, Equipment, ShowEquip, ShowUnequip, Close), (), ())
};

class AmmoPopup : public Popup<AmmoPopupViewModel>
{};

/// Unless it is open already.
Task<> OpenAmmoPopup(Scope& scope, std::shared_ptr<ProjectileCardViewModel> item,
                     std::shared_ptr<ProjectileEquipmentViewModel> equipment = nullptr);

} // namespace KV
