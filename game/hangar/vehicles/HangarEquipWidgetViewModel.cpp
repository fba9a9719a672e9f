/*
 * Lets the player pick a projectile for one slot of a vehicle at a time. SelectSlot sets the
 * active slot and picks a first item; every selection then runs through OnSelected, which builds
 * the equipment model for that item and slot and marks the projectile as seen. Losing the slot,
 * closing, or equipping raises CloseRequested, and the owner does the rest.
 */
#include "game/hangar/vehicles/HangarEquipWidgetViewModel.h"

#include "engine/async/Combine.h"
#include "game/hangar/ammo/AmmoPopup.h"

namespace KV
{

HangarEquipWidgetViewModel::HangarEquipWidgetViewModel(
    std::string vehicle, Scope& scope, const ProjectileListOrder& order, const std::shared_ptr<PlayerAmmoConfig>& ammo,
    const ProjectileCardViewModel::Factory& cards, const ProjectileEquipmentViewModel::Factory& equipments,
    PlayerVehicleDataManager& vehicles, PlayerProjectileDataManager& projectiles)
    : VehicleId(vehicle), vehicleId(std::move(vehicle)), scope(scope), equipments(equipments), vehicles(vehicles),
      projectiles(projectiles)
{
    SelectedItem = selection.Selected;
    std::vector<std::shared_ptr<ViewModel>> items;
    for (PlayerProjectileData* projectile : order.Get())
    {
        const auto item = std::make_shared<HangarEquipItemViewModel>(cards.Create(*projectile));
        selection.Add(item);
        items.push_back(item);
    }
    // Fills the list up to the minimum: with 9 projectiles and a minimum of 12 come 3
    // placeholders. They aren't in `selection`, so they can't be selected or become the first
    // item.
    while (static_cast<int>(items.size()) < ammo->MinimumCatalogSize)
        items.push_back(std::make_shared<ProjectilePlaceholderViewModel>());
    Items.Replace(std::move(items));
}

void HangarEquipWidgetViewModel::OnEnabled()
{
    for (const auto& item : selection.Group())
        item->Enable();
    WhileEnabled(selection.Selected.Subscribe([this] { OnSelected(); }, [this] { OnSelected(); }));
    // The slot may stop being open while it is shown. At -1 no slot is active, and there is
    // nothing to close.
    WhileEnabled(vehicles.Changed.Subscribe([this] {
        if (ActiveSlot.Value() >= 0 && !IsOpen(ActiveSlot.Value())) CloseRequested.Raise();
    }));
    WhileEnabled(Close.Subscribe([this] { CloseRequested.Raise(); }));
    WhileEnabled(Details.Subscribe(
        [this] { Forget(OpenAmmoPopup(scope, SelectedItem.Value()->Item.Value(), Equipment.Value()), this); }));
}

void HangarEquipWidgetViewModel::OnDisabled()
{
    SetEquipment(nullptr);
    selection.ClearSelection();
    FocusedItem.Clear();
    // Without this, SelectSlot would take the same slot at the next opening for a repetition and
    // do nothing.
    ActiveSlot.Set(-1);
    for (const auto& item : selection.Group())
        item->Disable();
}

void HangarEquipWidgetViewModel::SelectSlot(int slot)
{
    if (slot == ActiveSlot.Value() || !IsOpen(slot)) return;
    // Must precede the selection, since OnSelected reads the slot from here.
    ActiveSlot.Set(slot);
    const HangarEquipItemViewModel* initial = FindInitialItem(slot);
    // The projectile stays but the slot is another, so the equipment model has to be built anew
    // without a change of selection.
    if (initial && initial == SelectedItem.Value().get()) return OnSelected();
    selection.Select(initial);
}

/// What stands in the slot, or else the strongest one that isn't on board, or else any that the player has.
const HangarEquipItemViewModel* HangarEquipWidgetViewModel::FindInitialItem(int slot) const
{
    const auto loadout = vehicles.GetResolvedSlots(vehicleId);
    const auto isOnBoard = [&](const std::string& id) {
        return std::ranges::any_of(loadout, [&](const auto& equipped) { return equipped.second == id; });
    };
    const std::string present = vehicles.GetEquippedProjectileId(vehicleId, slot);
    const HangarEquipItemViewModel *strongest = nullptr, *owned = nullptr;
    for (const auto& item : selection.Group())
    {
        const ProjectileCardViewModel& card = *item->Item.Value();
        // Checked before ownership, and ends the search whatever was found so far.
        if (card.Id.Value() == present) return item.get();
        if (!card.IsOwned.Value()) continue;
        if (!owned) owned = item.get();
        if (isOnBoard(card.Id.Value())) continue;
        // Only a higher damage replaces the candidate, so of equals the first in the list wins.
        // With A (40) on board and B (30) and C (30) free, B is chosen; with all on board it is A,
        // the first owned.
        if (!strongest || card.Damage.Value() > strongest->Item.Value()->Damage.Value()) strongest = item.get();
    }
    if (strongest) return strongest;
    if (owned) return owned;
    return selection.Group().empty() ? nullptr : selection.Group().front().get();
}

void HangarEquipWidgetViewModel::OnSelected()
{
    const std::shared_ptr<HangarEquipItemViewModel> item = SelectedItem.Value();
    // Equipment needs both an item and a slot; lacking either, it is cleared.
    SetEquipment(item && ActiveSlot.Value() >= 0 ? equipments.Create(item->Item.Value(), vehicleId, ActiveSlot.Value())
                                                 : nullptr);
    // Set silently and then told by hand: listeners hear it exactly once, even if the item is the
    // same.
    FocusedItem.SetSilently(item);
    FocusedItem.Notify();
    if (item) projectiles.MarkSeen(item->Item.Value()->Id.Value());
}

void HangarEquipWidgetViewModel::SetEquipment(std::shared_ptr<ProjectileEquipmentViewModel> next)
{
    const std::shared_ptr<ProjectileEquipmentViewModel> old = Equipment.Value();
    // The old model must no longer be able to ask for closing once it is being replaced.
    equipped.Reset();
    if (next)
    {
        next->Enable();
        equipped = next->Equipped.Subscribe([this] { CloseRequested.Raise(); });
    }
    Equipment.Set(next);
    // Disabled only after Equipment names the new one, so nobody is handed a model that has just
    // been switched off.
    if (old) old->Disable();
    // The handler of Details reads the selected item without a check; equipment exists only with
    // an item, which makes this the guard.
    Details.CanExecute().Set(next != nullptr);
}

} // namespace KV
