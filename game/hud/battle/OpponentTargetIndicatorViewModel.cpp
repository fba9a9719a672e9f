/*
 * Puts an indicator on an opponent's view model when the gameplay is initialized and takes it off
 * on disposal; it is visible while the player's input is active and the opponent lives.
 */
#include "game/hud/battle/OpponentTargetIndicatorViewModel.h"

#include "game/battle/input/IVehicleInputController.h"
#include "game/combat/entities/EntityHealth.h"

namespace KV
{

OpponentTargetIndicatorViewModel::OpponentTargetIndicatorViewModel(const GameEntityScope& opponent,
                                                                   const GameplayRoster& roster)
    : IsVisible(Combine(std::logical_and<bool>(), roster.Player()->Resolve<IVehicleInputController>().IsActive(),
                        opponent.Resolve<EntityHealth>().IsAlive())),
      view(opponent.Resolve<EntityViewModel>())
{}

void OpponentTargetIndicatorViewModel::OnGameplayInitialized(GameplaySystem&)
{
    view->TargetIndicator.Set(Keep<ViewModel>(*this));
}

void OpponentTargetIndicatorViewModel::Dispose()
{
    // The opponent's view model may be gone already.
    if (view) view->TargetIndicator.Set(nullptr);
}

} // namespace KV
