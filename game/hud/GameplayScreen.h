#pragma once

#include "engine/inject/Factory.h"
#include "engine/ui/UIView.h"
#include "game/battle/emoji/EmojiBubblePresenter.h"
#include "game/battle/emoji/EmojiPickerViewModel.h"
#include "game/hud/battle/EntityStatusViewModel.h"
#include "game/hud/battle/WindIndicatorViewModel.h"

namespace KV
{

class GameplaySystem;

/// What the player needs to fight. Belongs to one battle.
class GameplayScreenViewModel : public ViewModel
{
public:
    GameplayScreenViewModel(GameplayRoster& roster, GameplaySystem& gameplay, const IWindState& wind,
                            const Factory<EmojiPickerViewModel>& emojiPicker, const EmojiBubblePresenter& bubbles);

    ReadOnly<bool> ShowMoveControls, ShowAimControls;
    Observable<std::shared_ptr<EntityStatusViewModel>> PlayerStatus, OpponentsStatus;
    Observable<std::shared_ptr<WindIndicatorViewModel>> Wind;
    Observable<std::shared_ptr<EmojiPickerViewModel>> EmojiPicker;
    Observable<std::shared_ptr<EmojiBubbleViewModel>> PlayerBubble, OpponentBubble;

private:
    BOOST_DESCRIBE_CLASS(GameplayScreenViewModel, (ViewModel),
                         (ShowMoveControls, ShowAimControls, PlayerStatus, OpponentsStatus, Wind, EmojiPicker,
                          PlayerBubble, OpponentBubble),
                         (), ())
};

class GameplayScreen : public Window<GameplayScreenViewModel>
{};

} // namespace KV
