/*
 * Builds the view models of a HUD from what one tank's scope resolves, with no battle behind them.
 * The tank must therefore be set up with armament, aim, camera and wind, as ProvingGround::Enter
 * does for the player's.
 */
#include "game/rehearsal/proving/Instruments.h"

#include "game/battle/VehicleScope.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/core/scenes/GameCamera.h"

namespace KV
{

InstrumentsViewModel::InstrumentsViewModel(const Ref<VehicleScope>& tank, std::span<const Ref<GameEntityScope>> targets)
    : PlayerStatus(std::make_shared<PlayerStatusViewModel>(tank)),
      PlayerWeapons(std::make_shared<ArmamentViewModel>(tank->Resolve<Armament>())),
      DamageNumbers(std::make_shared<DamageNumbersViewModel>(
          targets, tank->Resolve<GameCamera>(), tank->Resolve<GameplayFlowConfig>().PassThroughDamageNumberHold)),
      Wind(std::make_shared<WindIndicatorViewModel>(tank->Resolve<IWindState>()))
{
    using Axis = AimAnglesViewModel::Axis;
    // Both angles watch the same aim state; each has its own range from the shooting
    // configuration.
    const auto& aim = tank->Resolve<PlayerAimState>();
    const auto& shooting = tank->Resolve<ShootingConfig>();
    Pitch.Set(std::make_shared<AimAnglesViewModel>(aim, Axis::Pitch, shooting.PitchDisplayRange));
    Yaw.Set(std::make_shared<AimAnglesViewModel>(aim, Axis::Yaw, shooting.YawLimit));
}

} // namespace KV
