#include "game/hud/GameplayScreen.h"

#include "game/battle/GameplaySystem.h"
#include "game/battle/input/PlayerVehicleInputController.h"

namespace KV
{

namespace
{

ReadOnly<bool> MayMove(const GameplayRoster& roster)
{
    auto& controls = roster.Player()->Resolve<PlayerVehicleInputController>();
    return Combine([](bool isActive, bool isLocked) { return isActive && !isLocked; }, controls.IsMovementActive(),
                   controls.MovementLock.IsHeld());
}

} // namespace

GameplayScreenViewModel::GameplayScreenViewModel(GameplayRoster& roster, GameplaySystem& gameplay)
    : ShowMoveControls(MayMove(roster)), ShowAimControls(gameplay.CanSelectPlayerWeapon())
{}

} // namespace KV
