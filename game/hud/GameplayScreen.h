#pragma once

#include "engine/inject/Factory.h"
#include "engine/ui/UIView.h"
#include "game/battle/emoji/EmojiBubblePresenter.h"
#include "game/battle/emoji/EmojiPickerViewModel.h"
#include "game/hud/battle/AimAnglesViewModel.h"
#include "game/hud/battle/ArmamentViewModel.h"
#include "game/hud/battle/DamageNumbersViewModel.h"
#include "game/hud/battle/EntityStatusViewModel.h"
#include "game/hud/battle/WindIndicatorViewModel.h"
#include "game/hud/toasts/GameplayToastPresenter.h"

namespace KV
{

class GameCamera;
class GameplayFlowConfig;
class GameplaySystem;
class GameplayTurnTimer;
class RestrictionsProcessor;
class ShootingConfig;

/// All that the player sees of a battle beside the battle itself. It only shows what others own, and belongs to one
/// battle: whoever tries another vehicle before the start gets a new one.
class GameplayScreenViewModel : public ViewModel
{
public:
    GameplayScreenViewModel(GameplayRoster& roster, GameplaySystem& gameplay, const GameplayTurnTimer& timer,
                            const IWindState& wind, const GameCamera& camera, const ShootingConfig& shooting,
                            const GameplayFlowConfig& flow, const RestrictionsProcessor& restrictions,
                            const GameplayToastPresenter& toasts, const Factory<EmojiPickerViewModel>& emojiPicker,
                            const EmojiBubblePresenter& bubbles);

    ReadOnly<bool> ShowMoveControls;
    ReadOnly<bool> ShowAimControls; // also while the choice of projectiles is locked
    ReadOnly<bool> ShowWeaponsSelector;
    ReadOnly<bool> IsYawAimingAvailable; // known anew whenever the player may aim or choose

    ReadOnly<bool> ShowTurnTimer, IsPlayerTurn, TurnWarning;
    ReadOnly<int> TurnSeconds;
    ReadOnly<float> TurnProgress;
    ObservableEvent<> PlayerTurnStarted;   // of a turn with a time limit
    ObservableEvent<> TurnCountdownTicked; // each of its last seconds

    Observable<std::shared_ptr<AimAnglesViewModel>> Pitch, Yaw;
    Observable<std::shared_ptr<PlayerStatusViewModel>> PlayerStatus;
    Observable<std::shared_ptr<EntityStatusViewModel>> OpponentsStatus;
    Observable<std::shared_ptr<ArmamentViewModel>> PlayerWeapons;
    Observable<std::shared_ptr<DamageNumbersViewModel>> DamageNumbers;
    Observable<std::shared_ptr<WindIndicatorViewModel>> Wind;
    Observable<std::shared_ptr<GameplayToastViewModel>> Toasts;
    Observable<std::shared_ptr<EmojiPickerViewModel>> EmojiPicker;

protected:
    void OnEnabled() override;

private:
    void CountDown();

    int lastCountdownSecond = 0;

    BOOST_DESCRIBE_CLASS(GameplayScreenViewModel, (ViewModel),
                         (ShowMoveControls, ShowAimControls, ShowWeaponsSelector, IsYawAimingAvailable, ShowTurnTimer,
                          IsPlayerTurn, TurnWarning, TurnSeconds, TurnProgress, PlayerTurnStarted, TurnCountdownTicked,
                          Pitch, Yaw, PlayerStatus, OpponentsStatus, PlayerWeapons, DamageNumbers, Wind, Toasts,
                          EmojiPicker),
                         (), ())
};

class GameplayScreen : public Window<GameplayScreenViewModel>
{};

} // namespace KV
