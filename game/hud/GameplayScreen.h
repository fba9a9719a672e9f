#pragma once

#include "engine/ui/UIView.h"
#include "game/battle/GameplayRoster.h"

namespace KV
{

class GameplaySystem;

/// What the player needs to fight. Belongs to one battle.
class GameplayScreenViewModel : public ViewModel
{
public:
    GameplayScreenViewModel(GameplayRoster& roster, GameplaySystem& gameplay);

    ReadOnly<bool> ShowMoveControls, ShowAimControls;

private:
    BOOST_DESCRIBE_CLASS(GameplayScreenViewModel, (ViewModel), (ShowMoveControls, ShowAimControls), (), ())
};

class GameplayScreen : public Window<GameplayScreenViewModel>
{};

} // namespace KV
