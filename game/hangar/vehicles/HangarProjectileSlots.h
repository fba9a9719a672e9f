/*
 * Describes each place in a vehicle's row of projectiles by a type of its own, so that the kind of
 * object, not a flag, tells whether the place is missing, locked or open. Locked places only carry
 * data. Open ones pass a tap on to a command they were given, together with their index, and the
 * equipped kind is filled by Show after it was made.
 */
#pragma once

#include "engine/ui/binding/ViewModel.h"
#include "game/meta/projectiles/PlayerProjectileData.h"
#include "game/meta/vehicles/PlayerVehiclesConfig.h"

namespace KV
{

/// One of the places for projectiles below a vehicle: what can stand there is derived from it.
class HangarProjectileSlotViewModel : public ViewModel
{
public:
    BOOST_DESCRIBE_CLASS(HangarProjectileSlotViewModel, (ViewModel), (), (), ())
};

/// The vehicle has no such place; it fills the row.
class HangarPlaceholderProjectileSlotViewModel : public HangarProjectileSlotViewModel
{
public:
    BOOST_DESCRIBE_CLASS(HangarPlaceholderProjectileSlotViewModel, (HangarProjectileSlotViewModel), (), (), ())
};

/// The player doesn't own the vehicle.
class HangarEntityLockedProjectileSlotViewModel : public HangarProjectileSlotViewModel
{
public:
    BOOST_DESCRIBE_CLASS(HangarEntityLockedProjectileSlotViewModel, (HangarProjectileSlotViewModel), (), (), ())
};

/// Why a place is locked.
class HangarSlotUnlockConditionViewModel : public ViewModel
{
public:
    BOOST_DESCRIBE_CLASS(HangarSlotUnlockConditionViewModel, (ViewModel), (), (), ())
};

// Unlocks by stars: carries the number needed and the highest possible, so that both can be shown
// side by side.
class HangarTankStarsUnlockConditionViewModel : public HangarSlotUnlockConditionViewModel
{
public:
    explicit HangarTankStarsUnlockConditionViewModel(int requiredStars) : RequiredStars(requiredStars) {}

    Observable<int> RequiredStars;
    Observable<int> MaxStars{VehicleProgressionSettings::MaxStars};

    BOOST_DESCRIBE_CLASS(HangarTankStarsUnlockConditionViewModel, (HangarSlotUnlockConditionViewModel),
                         (RequiredStars, MaxStars), (), ())
};

// A place that the vehicle has but that still needs stars.
class HangarLockedProjectileSlotViewModel : public HangarProjectileSlotViewModel
{
public:
    HangarLockedProjectileSlotViewModel(int index, int requiredStars)
        : Index(index), UnlockCondition(std::make_shared<HangarTankStarsUnlockConditionViewModel>(requiredStars))
    {}

    Observable<int> Index;
    // Held as the base type, so that another kind of condition can stand here without a change to
    // the slot.
    Observable<std::shared_ptr<HangarSlotUnlockConditionViewModel>> UnlockCondition;

    BOOST_DESCRIBE_CLASS(HangarLockedProjectileSlotViewModel, (HangarProjectileSlotViewModel), (Index, UnlockCondition),
                         (), ())
};

/// An open place. A tap asks the vehicle's panel to choose what stands there.
class HangarSelectableProjectileSlotViewModel : public HangarProjectileSlotViewModel
{
public:
    // The selection is given from outside; a tap doesn't change it here, it only asks for the slot
    // to be opened.
    HangarSelectableProjectileSlotViewModel(int index, const Command<int>& openSlot, bool isSelected)
        : Index(index), IsSelected(isSelected), openSlot(openSlot)
    {}

    Observable<int> Index;
    Observable<bool> IsSelected;
    Command<> Open;

protected:
    void OnEnabled() override
    {
        // The index is read at the tap, not when subscribing, so a later change of Index counts.
        // While the slot is disabled a tap leads nowhere.
        WhileEnabled(Open.Subscribe([this] { openSlot.Execute(Index.Value()); }));
    }

private:
    // Kept by value, so the slot doesn't hold on to the reference that the constructor was given.
    Command<int> openSlot;

    BOOST_DESCRIBE_CLASS(HangarSelectableProjectileSlotViewModel, (HangarProjectileSlotViewModel),
                         (Index, IsSelected, Open), (), ())
};

// Adds no data: its type alone says that nothing stands there, and a tap works as on a filled
// place.
class HangarEmptyProjectileSlotViewModel : public HangarSelectableProjectileSlotViewModel
{
public:
    using HangarSelectableProjectileSlotViewModel::HangarSelectableProjectileSlotViewModel;

    BOOST_DESCRIBE_CLASS(HangarEmptyProjectileSlotViewModel, (HangarSelectableProjectileSlotViewModel), (), (), ())
};

// An open place with a projectile in it. The constructor sets only the index, command and
// selection, so Show has to follow before the fields below mean anything.
class HangarEquippedProjectileSlotViewModel : public HangarSelectableProjectileSlotViewModel
{
public:
    using HangarSelectableProjectileSlotViewModel::HangarSelectableProjectileSlotViewModel;

    Observable<std::string> ProjectileId;
    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<int> Damage;
    Observable<int> UpgradeLevel; // from 1

    // Copies the present values and subscribes to nothing, so it must be called again after an
    // upgrade or a change of projectile.
    void Show(const PlayerProjectileData& projectile)
    {
        ProjectileId.Set(projectile.Id());
        Icon.Set(projectile.Config()->SharedConfig->Icon);
        // The step's data is dereferenced unchecked: the projectile must have some for its current
        // step.
        Damage.Set(projectile.StepData().Value()->Damage);
        // Steps count from 0 and the shown level from 1: step 0 appears as level 1, step 4 as
        // level 5.
        UpgradeLevel.Set(projectile.UpgradeStep().Value() + 1);
    }

    BOOST_DESCRIBE_CLASS(HangarEquippedProjectileSlotViewModel, (HangarSelectableProjectileSlotViewModel),
                         (ProjectileId, Icon, Damage, UpgradeLevel), (), ())
};

} // namespace KV
