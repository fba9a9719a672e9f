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

GameplayScreenViewModel::GameplayScreenViewModel(GameplayRoster& roster, GameplaySystem& gameplay,
                                                 const IWindState& wind,
                                                 const Factory<EmojiPickerViewModel>& emojiPicker,
                                                 const EmojiBubblePresenter& bubbles)
    : ShowMoveControls(MayMove(roster)), ShowAimControls(gameplay.CanSelectPlayerWeapon()),
      PlayerStatus(std::make_shared<EntityStatusViewModel>(std::span(roster.Entities()).first(1))),
      OpponentsStatus(std::make_shared<EntityStatusViewModel>(roster.Opponents())),
      Wind(std::make_shared<WindIndicatorViewModel>(wind)), EmojiPicker(emojiPicker.Create()),
      PlayerBubble(bubbles.PlayerBubble()), OpponentBubble(bubbles.OpponentBubble())
{}

} // namespace KV
