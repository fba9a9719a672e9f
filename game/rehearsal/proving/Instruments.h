#pragma once

#include "game/hud/battle/AimAnglesViewModel.h"
#include "game/hud/battle/ArmamentViewModel.h"
#include "game/hud/battle/DamageNumbersViewModel.h"
#include "game/hud/battle/EntityStatusViewModel.h"
#include "game/hud/battle/WindIndicatorViewModel.h"

namespace KV
{

/// What a HUD can tell without a battle, about a tank alone and those that it shoots at.
class InstrumentsViewModel : public ViewModel
{
public:
    InstrumentsViewModel(const Ref<VehicleScope>& tank, std::span<const Ref<GameEntityScope>> targets);

    Observable<std::shared_ptr<AimAnglesViewModel>> Pitch, Yaw;
    Observable<std::shared_ptr<PlayerStatusViewModel>> PlayerStatus;
    Observable<std::shared_ptr<ArmamentViewModel>> PlayerWeapons;
    Observable<std::shared_ptr<DamageNumbersViewModel>> DamageNumbers;
    Observable<std::shared_ptr<WindIndicatorViewModel>> Wind;

private:
    BOOST_DESCRIBE_CLASS(InstrumentsViewModel, (ViewModel),
                         (Pitch, Yaw, PlayerStatus, PlayerWeapons, DamageNumbers, Wind), (), ())
};

} // namespace KV
