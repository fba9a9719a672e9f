/*
 * Shows one projectile and, if there is equipment, what can be done with it in its slot. The popup
 * enables the view models handed to it and disables them again in reverse order.
 */
#include "game/hangar/ammo/AmmoPopup.h"

#include "game/hud/UIFrameExtensions.h"

namespace KV
{

// Without equipment, ShowEquip and ShowUnequip are plain false. The pointer is copied into
// Equipment rather than moved, because the two initialisers after it still read it.
AmmoPopupViewModel::AmmoPopupViewModel(std::shared_ptr<ProjectileCardViewModel> item,
                                       std::shared_ptr<ProjectileEquipmentViewModel> equipment, UIFrame& uiFrame,
                                       PlayerProjectileDataManager& projectiles)
    : Item(std::move(item)), Equipment(equipment), ShowEquip(equipment ? equipment->ShowEquip : Observable(false)),
      ShowUnequip(equipment ? equipment->ShowUnequip : Observable(false)), uiFrame(uiFrame), projectiles(projectiles)
{}

void AmmoPopupViewModel::OnEnabled()
{
    Item.Value()->Enable();
    projectiles.MarkSeen(Item.Value()->Id.Value());
    WhileEnabled(HideOnce<AmmoPopup>(uiFrame, Close));
    if (const auto& equipment = Equipment.Value())
    {
        equipment->Enable();
        // Goes through the command Close, so the popup is hidden the same way as by its button.
        WhileEnabled(equipment->Applied.Subscribe([this] { Close.Execute(); }));
    }
}

void AmmoPopupViewModel::OnDisabled()
{
    // Close is shut first, so that it can't be run again while the popup goes away.
    Close.CanExecute().Set(false);
    if (Equipment.Value()) Equipment.Value()->Disable();
    Item.Value()->Disable();
}

Task<> OpenAmmoPopup(Scope& scope, std::shared_ptr<ProjectileCardViewModel> item,
                     std::shared_ptr<ProjectileEquipmentViewModel> equipment)
{
    return OpenPopup(scope, typeid(AmmoPopup), scope.Create<AmmoPopupViewModel>(std::move(item), std::move(equipment)));
}

} // namespace KV
