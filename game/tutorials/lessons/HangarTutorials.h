/*
 * Declares three menu lessons over a common base that runs their steps and releases the guide
 * afterwards. A lesson gets its services through Construct(), which must come before TeachAsync(),
 * as the pointers are null until then. Its GuideAsync() settles on a vehicle, and the small
 * predicates then compare the live data with that choice while the guide waits.
 */
#pragma once

#include "game/core/inventory/InventoryStorage.h"
#include "game/meta/upgrades/ProjectileUpgradeEligibility.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/tutorials/TutorialController.h"
#include "game/tutorials/lessons/MenuGuide.h"

namespace KV
{

/// What the lessons of hangar and ammunition have in common.
class ProgressTutorial : public TutorialFlow
{
public:
    // Wraps GuideAsync(), so a lesson writes only its steps and needn't release the guide itself.
    Task<LessonEnd> TeachAsync(Token token) override;

protected:
    void Use(MenuGuide& guide, PlayerVehicleDataManager& vehicles, TutorialController& tutorials);

    /// The steps.
    virtual Task<LessonEnd> GuideAsync(Token token) = 0;

    // Set by Use() and not owned.
    MenuGuide* guide = nullptr;
    PlayerVehicleDataManager* vehicles = nullptr;
    TutorialController* tutorials = nullptr;

private:
    BOOST_DESCRIBE_CLASS(ProgressTutorial, (TutorialFlow), (), (), ())
};

/// From the start window to the hangar, and there the first improvement of the vehicle.
class VehicleUpgradeTutorial : public ProgressTutorial
{
public:
    void Construct(MenuGuide& guide, PlayerVehicleDataManager& vehicles, TutorialController& tutorials,
                   InventoryStorage& inventory);

protected:
    Task<LessonEnd> GuideAsync(Token token) override;

private:
    bool IsUpgraded() const;
    bool CanPay() const;

    // False while a list of the hangar lies open, because VehicleOnShow() is empty then.
    bool IsHangarReady() const { return vehicles->IsOwned(vehicleId) && guide->VehicleOnShow() == vehicleId; }

    std::string legacyTutorialId = "UpgradeTutorial"; // who knows that one needs no help with this
    InventoryStorage* inventory = nullptr;
    // Chosen at the start of GuideAsync() and kept, so that a change of vehicle is noticed.
    std::string vehicleId;

    // Only the setting is described; the pointer and the id found at run time are left out.
    BOOST_DESCRIBE_CLASS(VehicleUpgradeTutorial, (ProgressTutorial), (), (), (legacyTutorialId))
};

/// To the ammunition, and there the first improvement of the projectile that stands in a slot.
class ProjectileUpgradeTutorial : public ProgressTutorial
{
public:
    void Construct(MenuGuide& guide, PlayerVehicleDataManager& vehicles, TutorialController& tutorials,
                   PlayerProjectileDataManager& projectiles, ProjectileUpgradeEligibility& eligibility);

protected:
    Task<LessonEnd> GuideAsync(Token token) override;

private:
    bool TryPrepare();
    bool IsTargetValid() const;

    // Needs the projectile that TryPrepare() finds.
    bool IsUpgraded() const { return projectile->UpgradeStep().Value() > 0; }

    // Stays true once the projectile is upgraded, whatever is left to pay with; who needs an
    // upgrade still to come asks IsUpgraded() as well.
    bool CanPay() const { return IsUpgraded() || eligibility->Evaluate(*projectile).CanUpgrade(); }

    bool IsHangarReady() const { return IsTargetValid() && guide->VehicleOnShow() == vehicleId; }

    bool IsAmmoReady() const;
    bool IsPopupReady() const;
    Task<bool> UpgradeAsync(Token token);

    int projectileSlot = 0;
    std::string prerequisiteTutorialId = "TankUpgradeTutorial";
    PlayerProjectileDataManager* projectiles = nullptr;
    ProjectileUpgradeEligibility* eligibility = nullptr;
    std::string vehicleId;
    // Not owned. Null until TryPrepare() has found it; the predicates dereference it unchecked.
    PlayerProjectileData* projectile = nullptr;

    BOOST_DESCRIBE_CLASS(ProjectileUpgradeTutorial, (ProgressTutorial), (), (),
                         (projectileSlot, prerequisiteTutorialId))
};

/// In the hangar: puts a new projectile into an empty slot.
class EquipTutorial : public ProgressTutorial
{
public:
    void Construct(MenuGuide& guide, PlayerVehicleDataManager& vehicles, TutorialController& tutorials,
                   PlayerProjectileDataManager& projectiles);

protected:
    Task<LessonEnd> GuideAsync(Token token) override;

private:
    bool TryPrepare();
    bool IsEquipped() const;

    // An empty id stands for an empty slot.
    bool IsSlotEmpty() const { return vehicles->GetEquippedProjectileId(vehicleId, projectileSlot).empty(); }

    // Unlike its namesakes in the other lessons, it holds while the projectile selection is open,
    // since the steps in there rely on it.
    bool IsHangarReady() const;
    bool IsSelectionReady() const;
    bool IsProjectileSelected() const;
    Task<bool> EquipAsync(Token token);

    std::string projectileId = "Volley";
    // The lesson for upgrades looks at slot 0, so the two don't compete for a slot by default.
    int projectileSlot = 1;
    std::string prerequisiteTutorialId = "TankUpgradeTutorial";
    PlayerProjectileDataManager* projectiles = nullptr;
    std::string vehicleId;

    BOOST_DESCRIBE_CLASS(EquipTutorial, (ProgressTutorial), (), (),
                         (projectileId, projectileSlot, prerequisiteTutorialId))
};

} // namespace KV
