#pragma once

#include "engine/core/Command.h"
#include "engine/core/Observable.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/battle/emoji/EmojiBubblePresenter.h"

#include <span>

namespace KV
{

class GameEntityScope;
class VehicleScope;

/// One panel of the battle: who fights on a side, and how much is left of them. Several are shown as one: their names
/// in a row, the first picture, and all health together.
class EntityStatusViewModel : public ViewModel
{
public:
    explicit EntityStatusViewModel(std::span<const Ref<GameEntityScope>> entities,
                                   std::shared_ptr<EmojiBubbleViewModel> emojiBubble = nullptr);

    ReadOnly<std::string> Name;
    ReadOnly<std::shared_ptr<Sprite>> Avatar;
    ReadOnly<int> CombatPower, CurrentHealth, MaxHealth;
    ReadOnly<float> HealthPercents; // whole ones; only the dead have none
    Observable<std::shared_ptr<EmojiBubbleViewModel>> EmojiBubble;

    static float CalculateHealthPercents(int current, int max);

private:
    BOOST_DESCRIBE_CLASS(EntityStatusViewModel, (ViewModel),
                         (Name, Avatar, CombatPower, CurrentHealth, MaxHealth, HealthPercents, EmojiBubble), (), ())
};

/// The player's own panel. Fuel counts in seconds of driving.
class PlayerStatusViewModel : public EntityStatusViewModel
{
public:
    explicit PlayerStatusViewModel(const Ref<VehicleScope>& player,
                                   std::shared_ptr<EmojiBubbleViewModel> emojiBubble = nullptr);

    ReadOnly<float> CurrentFuel, MaxFuel;
    ReadOnly<bool> IsOutOfFuel;
    ReadOnly<bool> IsAlive;
    ObservableEvent<> OutOfFuelMovementAttempted;

private:
    BOOST_DESCRIBE_CLASS(PlayerStatusViewModel, (EntityStatusViewModel),
                         (CurrentFuel, MaxFuel, IsOutOfFuel, IsAlive, OutOfFuelMovementAttempted), (), ())
};

} // namespace KV
