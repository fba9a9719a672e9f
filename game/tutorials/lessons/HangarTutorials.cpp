/*
 * Leads the player through the menus to a first vehicle upgrade, a first projectile upgrade or a
 * newly filled slot. Each lesson first reads the player's data and ends at once as completed or
 * declined if there is nothing to teach or no way to start. Otherwise it chains touches and waits
 * on the shared guide, and the first step that fails ends it as failed. The vehicle is chosen once
 * at the start, and the conditions of the later steps hold only while it is still the one in
 * question. Success is read from the data after the touch, not from the touch itself.
 */
#include "game/tutorials/lessons/HangarTutorials.h"

#include "engine/async/Combine.h"
#include "game/hangar/ammo/AmmoPopup.h"
#include "game/hangar/ammo/AmmoScreen.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

LessonEnd EndOf(bool isCompleted)
{
    return isCompleted ? LessonEnd::Completed : LessonEnd::Failed;
}

// Tells only that the control is registered, not that a finger can reach it; the guide finds that
// out during the step.
bool IsThere(std::string_view control)
{
    return ControlsRegistry::Current().Find(control) != nullptr;
}

} // namespace

void ProgressTutorial::Use(MenuGuide& guide, PlayerVehicleDataManager& vehicles, TutorialController& tutorials)
{
    this->guide = &guide;
    this->vehicles = &vehicles;
    this->tutorials = &tutorials;
}

Task<LessonEnd> ProgressTutorial::TeachAsync(Token token)
{
    // A finished step leaves its guidance in place for the next one, so without this release the
    // menus would stay blocked after the lesson. The guide may be gone by then, hence the Ref.
    return Finally(GuideAsync(std::move(token)), [guide = Ref(*guide)] {
        if (guide) guide->Release();
    });
}

void VehicleUpgradeTutorial::Construct(MenuGuide& guide, PlayerVehicleDataManager& vehicles,
                                       TutorialController& tutorials, InventoryStorage& inventory)
{
    Use(guide, vehicles, tutorials);
    this->inventory = &inventory;
}

Task<LessonEnd> VehicleUpgradeTutorial::GuideAsync(Token token)
{
    if (tutorials->IsTutorialCompleted(legacyTutorialId)) co_return LessonEnd::Completed;
    // On the start window the current vehicle counts, elsewhere the one on show in the hangar.
    // That id is empty when no vehicle is on show.
    vehicleId = guide->IsStartWindowReady() ? vehicles->Current().Value().Id : guide->VehicleOnShow();
    if (!vehicles->IsOwned(vehicleId)) co_return LessonEnd::Declined;
    // Comes before the demand for the start window: a vehicle that is upgraded already completes
    // the lesson in the hangar too, while one that isn't is declined there.
    if (IsUpgraded()) co_return LessonEnd::Completed;
    if (!guide->IsStartWindowReady() || !IsThere("MainMenu/Hangar") || !CanPay()) co_return LessonEnd::Declined;

    // The guide asks this again in each frame, so choosing another vehicle or spending the money
    // ends the step.
    const auto canOpenHangar = [this] {
        return guide->IsStartWindowReady() && vehicles->Current().Value().Id == vehicleId && CanPay();
    };
    // The upgrade makes this false, but the guide looks at its touch flag before it asks again, so
    // the touch that upgrades still counts.
    const auto canUpgrade = [this] { return IsHangarReady() && !IsUpgraded() && CanPay(); };
    if (!co_await guide->TouchAsync("MainMenu/Hangar", canOpenHangar, token) ||
        !co_await guide->ReachAsync([this] { return IsHangarReady(); }, token))
        co_return LessonEnd::Failed;
    // Read only now, since the currency decides which button is asked for. Without a next step the
    // soft button is named, but then CanPay() is false and TouchAsync() returns at once.
    const VehicleUpgradeStep* step = vehicles->GetNextUpgrade(vehicleId);
    const bool costsDiamonds = step && step->Cost.Item == ItemType::HardCurrency;
    const bool isTouched =
        co_await guide->TouchAsync(costsDiamonds ? "Hangar/UpgradeHard" : "Hangar/UpgradeSoft", canUpgrade, token);
    if (!isTouched || !IsUpgraded()) co_return LessonEnd::Failed;
    co_await guide->CelebrateAsync(token);
    co_return LessonEnd::Completed;
}

bool VehicleUpgradeTutorial::IsUpgraded() const
{
    const VehicleProgress progress = vehicles->GetVehicleProgress(vehicleId);
    // Either number is enough: one star with step 0 counts as upgraded, and so does step 1 without
    // a star.
    return progress.Stars > 0 || progress.Step > 0;
}

bool VehicleUpgradeTutorial::CanPay() const
{
    const VehicleUpgradeStep* step = vehicles->GetNextUpgrade(vehicleId);
    // A cost in any other item is refused, because the lesson knows a button only for these two.
    return step && (step->Cost.Item == ItemType::SoftCurrency || step->Cost.Item == ItemType::HardCurrency) &&
           inventory->Has(step->Cost);
}

void ProjectileUpgradeTutorial::Construct(MenuGuide& guide, PlayerVehicleDataManager& vehicles,
                                          TutorialController& tutorials, PlayerProjectileDataManager& projectiles,
                                          ProjectileUpgradeEligibility& eligibility)
{
    Use(guide, vehicles, tutorials);
    this->projectiles = &projectiles;
    this->eligibility = &eligibility;
}

Task<LessonEnd> ProjectileUpgradeTutorial::GuideAsync(Token token)
{
    // Must come first: it finds the projectile that IsUpgraded() and CanPay() dereference.
    if (!TryPrepare()) co_return LessonEnd::Declined;
    if (IsUpgraded()) co_return LessonEnd::Completed;
    if (!CanPay()) co_return LessonEnd::Declined;
    // There are three places to start from: the ammunition itself, the hangar if it has a way
    // back, or a menu with the button to the ammunition.
    if (!IsAmmoReady() && !(IsHangarReady() && IsThere("Hangar/Back")) && !IsThere("MainMenu/Ammo"))
        co_return LessonEnd::Declined;
    co_return EndOf(co_await UpgradeAsync(token));
}

// True only with an owned projectile in the unlocked slot of an owned vehicle; from then on the
// pointer may be dereferenced.
bool ProjectileUpgradeTutorial::TryPrepare()
{
    if (!tutorials->IsTutorialCompleted(prerequisiteTutorialId)) return false;
    vehicleId = guide->IsStartWindowReady() || guide->ReadyWindow<AmmoScreen>() ? vehicles->Current().Value().Id
                                                                                : guide->VehicleOnShow();
    if (!vehicles->IsOwned(vehicleId) || !vehicles->IsSlotUnlocked(vehicleId, projectileSlot)) return false;
    projectile = projectiles->TryGet(vehicles->GetEquippedProjectileId(vehicleId, projectileSlot));
    return projectile && projectile->IsOwned().Value();
}

// Enters the path wherever the player stands: from the hangar back to the start window, from there
// to the ammunition, and from the ammunition straight to the projectile. Both detours are skipped
// when their window isn't in front.
Task<bool> ProjectileUpgradeTutorial::UpgradeAsync(Token token)
{
    const auto canLeaveHangar = [this] { return IsHangarReady() && CanPay(); };
    const auto canOpenAmmo = [this] { return guide->IsStartWindowReady() && IsTargetValid() && CanPay(); };
    const auto canOpenProjectile = [this] { return IsAmmoReady() && CanPay(); };
    const auto canUpgrade = [this] { return IsPopupReady() && !IsUpgraded() && CanPay(); };
    const auto isStartWindowReady = [this] { return guide->IsStartWindowReady(); };
    const auto isAmmoReady = [this] { return IsAmmoReady(); };
    const auto isPopupReady = [this] { return IsPopupReady(); };
    const std::string popup = "AmmoPopup/Body";

    if (guide->ReadyWindow<HangarScreen>() && !(co_await guide->TouchAsync("Hangar/Back", canLeaveHangar, token) &&
                                                co_await guide->ReachAsync(isStartWindowReady, token)))
        co_return false;
    if (guide->IsStartWindowReady() && !co_await guide->TouchAsync("MainMenu/Ammo", canOpenAmmo, token))
        co_return false;
    // The popup's area is already named for the touch that opens it, because the guide goes on
    // holding that area until the next step.
    const bool isTouched =
        co_await guide->ReachAsync(isAmmoReady, token) &&
        co_await guide->TouchAsync("Ammo/Projectile/" + projectile->Id(), canOpenProjectile, token, popup) &&
        co_await guide->ReachAsync(isPopupReady, token) &&
        co_await guide->TouchAsync("AmmoPopup/Upgrade", canUpgrade, token, popup);
    if (!isTouched || !IsUpgraded()) co_return false;
    co_await guide->CelebrateAsync(token);
    // Closing belongs to the lesson: if it fails, so does the lesson, though the upgrade is made.
    // A later run that gets past TryPrepare() then completes at once.
    co_return co_await guide->TouchAsync("AmmoPopup/Close", isPopupReady, token, popup) &&
        co_await guide->ReachAsync(isAmmoReady, token);
}

bool ProjectileUpgradeTutorial::IsTargetValid() const
{
    // Putting another projectile into the slot makes this false, and with it the readiness of
    // hangar, ammunition and popup.
    return vehicles->IsOwned(vehicleId) && projectile->IsOwned().Value() &&
           vehicles->GetEquippedProjectileId(vehicleId, projectileSlot) == projectile->Id();
}

bool ProjectileUpgradeTutorial::IsAmmoReady() const
{
    return guide->ReadyWindow<AmmoScreen>() && IsTargetValid();
}

bool ProjectileUpgradeTutorial::IsPopupReady() const
{
    const auto* window = guide->ReadyWindow<AmmoPopup>();
    const auto popup = window ? window->GetViewModel() : nullptr;
    // A popup that shows some other projectile doesn't count.
    return popup && IsTargetValid() && popup->Item.Value()->Id.Value() == projectile->Id();
}

void EquipTutorial::Construct(MenuGuide& guide, PlayerVehicleDataManager& vehicles, TutorialController& tutorials,
                              PlayerProjectileDataManager& projectiles)
{
    Use(guide, vehicles, tutorials);
    this->projectiles = &projectiles;
}

Task<LessonEnd> EquipTutorial::GuideAsync(Token token)
{
    if (!TryPrepare()) co_return LessonEnd::Declined;
    // Asked before the slot is, since a slot that holds this very projectile isn't empty and would
    // have the lesson declined.
    if (IsEquipped()) co_return LessonEnd::Completed;
    if (!vehicles->IsSlotUnlocked(vehicleId, projectileSlot) || !IsSlotEmpty()) co_return LessonEnd::Declined;
    co_return EndOf(co_await EquipAsync(token));
}

bool EquipTutorial::TryPrepare()
{
    vehicleId = guide->VehicleOnShow();
    return tutorials->IsTutorialCompleted(prerequisiteTutorialId) && vehicles->IsOwned(vehicleId) &&
           projectiles->IsOwned(projectileId);
}

Task<bool> EquipTutorial::EquipAsync(Token token)
{
    const auto canOpenSlot = [this] {
        // The comparison with VehicleOnShow() isn't idle: IsHangarReady() also holds while a list
        // lies open, but the vehicle on show is empty then.
        return IsHangarReady() && guide->VehicleOnShow() == vehicleId && IsSlotEmpty() && !IsEquipped();
    };
    const auto isSelectionReady = [this] { return IsSelectionReady(); };
    const auto canEquip = [this] {
        return IsSelectionReady() && IsProjectileSelected() && IsSlotEmpty() && !IsEquipped();
    };
    const std::string widget = "Hangar/Interaction/EquipWidget";

    // The projectile is touched only if it isn't selected yet, and the selection is read again
    // before the button is asked for. At the end this one slot must hold it; for slot 1 the first
    // control is "Hangar/Slot/1".
    const bool isEquipped =
        co_await guide->TouchAsync(fmt::format("Hangar/Slot/{}", projectileSlot), canOpenSlot, token, widget) &&
        co_await guide->ReachAsync(isSelectionReady, token) &&
        (IsProjectileSelected() ||
         co_await guide->TouchAsync("Hangar/Projectile/" + projectileId, isSelectionReady, token, widget)) &&
        IsProjectileSelected() && co_await guide->TouchAsync("Hangar/Equip", canEquip, token) &&
        vehicles->GetEquippedProjectileId(vehicleId, projectileSlot) == projectileId;
    if (!isEquipped) co_return false;
    // It may have closed by itself.
    const bool isClosed = co_await guide->TouchAsync("Hangar/SelectionClose", isSelectionReady, token, widget);
    // A failed touch is forgiven if the selection is no longer open, but not while it still is.
    if (!isClosed && IsSelectionReady()) co_return false;
    // The id on show stays empty until the lists are closed, so this waits for the plain hangar.
    co_return co_await guide->ReachAsync([this] { return IsHangarReady() && guide->VehicleOnShow() == vehicleId; },
                                         token);
}

bool EquipTutorial::IsEquipped() const
{
    // Looks through all resolved slots, so the projectile counts in another slot as well.
    return std::ranges::any_of(vehicles->GetResolvedSlots(vehicleId),
                               [this](const auto& slot) { return slot.second == projectileId; });
}

bool EquipTutorial::IsHangarReady() const
{
    // Reads the selected vehicle directly, not through VehicleOnShow(), so that it stays true
    // while the projectile selection is open.
    const auto hangar = guide->Hangar();
    const auto vehicle = hangar ? hangar->SelectedVehicle.Value() : nullptr;
    return vehicle && vehicle->VehicleId.Value() == vehicleId && vehicles->IsOwned(vehicleId) &&
           vehicles->IsSlotUnlocked(vehicleId, projectileSlot) && projectiles->IsOwned(projectileId);
}

bool EquipTutorial::IsSelectionReady() const
{
    // IsHangarReady() has already proved that the hangar isn't null, so this order must stay.
    if (!IsHangarReady() || !guide->Hangar()->IsProjectileSelectionOpen.Value()) return false;
    const auto selection = guide->Hangar()->ProjectileSelection.Value();
    return selection && selection->VehicleId.Value() == vehicleId && selection->ActiveSlot.Value() == projectileSlot;
}

bool EquipTutorial::IsProjectileSelected() const
{
    // Checks each link for null, since EquipAsync() also calls this without asking for readiness
    // first.
    const auto selection = guide->Hangar() ? guide->Hangar()->ProjectileSelection.Value() : nullptr;
    const auto selected = selection ? selection->SelectedItem.Value() : nullptr;
    return selected && selected->Item.Value()->Id.Value() == projectileId;
}

} // namespace KV
