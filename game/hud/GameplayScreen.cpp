/*
 * Joins the state of a battle into what its screen binds to. The constructor takes the timer's
 * values over as they are and derives the visibility of the controls from the player's vehicle and
 * its locks, so these follow by themselves. Only the two events need subscriptions: the start of a
 * timed player turn, and the ticks of its countdown.
 */
#include "game/hud/GameplayScreen.h"

#include "game/battle/GameplaySystem.h"
#include "game/battle/GameplayTurnTimer.h"
#include "game/battle/input/PlayerVehicleInputController.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

namespace KV
{

namespace
{

// Follows both sources, so the control comes back as soon as the lock is let go, provided that it
// is still active.
ReadOnly<bool> IsFree(const ReadOnly<bool>& isActive, const CountedLock& lock)
{
    return Combine([](bool isActive, bool isLocked) { return isActive && !isLocked; }, isActive, lock.IsHeld());
}

} // namespace

GameplayScreenViewModel::GameplayScreenViewModel(
    GameplayRoster& roster, GameplaySystem& gameplay, const GameplayTurnTimer& timer, const IWindState& wind,
    const GameCamera& camera, const ShootingConfig& shooting, const GameplayFlowConfig& flow,
    const RestrictionsProcessor& restrictions, const GameplayToastPresenter& toasts,
    const Factory<EmojiPickerViewModel>& emojiPicker, const EmojiBubblePresenter& bubbles)
    : ShowAimControls(gameplay.CanSelectPlayerWeapon()), ShowTurnTimer(timer.Active()),
      IsPlayerTurn(timer.IsPlayerTurn()), TurnWarning(timer.Warning()), TurnSeconds(timer.Seconds()),
      TurnProgress(timer.Progress()),
      PlayerStatus(std::make_shared<PlayerStatusViewModel>(roster.Player(), bubbles.PlayerBubble())),
      OpponentsStatus(std::make_shared<EntityStatusViewModel>(roster.Opponents(), bubbles.OpponentBubble())),
      DamageNumbers(
          std::make_shared<DamageNumbersViewModel>(roster.Entities(), camera, flow.PassThroughDamageNumberHold)),
      Wind(std::make_shared<WindIndicatorViewModel>(wind)), Toasts(toasts.Banner()), EmojiPicker(emojiPicker.Create())
{
    // The roster must already hold the player's vehicle. All that is resolved here belongs to that
    // one vehicle, so the model can't be carried over to another.
    const VehicleScope& player = *roster.Player();
    auto& armament = player.Resolve<Armament>();
    auto& controls = player.Resolve<PlayerVehicleInputController>();
    const auto& aim = player.Resolve<PlayerAimState>();
    ShowMoveControls = IsFree(controls.IsMovementActive(), controls.MovementLock);
    ShowWeaponsSelector = IsFree(gameplay.CanSelectPlayerWeapon(), armament.SelectionLock);
    // The lambda ignores both values: they are only there to have the restrictions asked again
    // when either changes. It holds references to the restrictions and the shooting config, so
    // both must outlive this property.
    IsYawAimingAvailable = Combine([&](bool, bool) { return restrictions.IsPassed(shooting.YawRestrictions); },
                                   gameplay.CanSelectPlayerWeapon(), armament.SelectionLock.IsHeld());
    PlayerWeapons.Set(std::make_shared<ArmamentViewModel>(armament));
    Pitch.Set(std::make_shared<AimAnglesViewModel>(aim, AimAnglesViewModel::Axis::Pitch, shooting.PitchDisplayRange));
    Yaw.Set(std::make_shared<AimAnglesViewModel>(aim, AimAnglesViewModel::Axis::Yaw, shooting.YawLimit));
}

void GameplayScreenViewModel::OnEnabled()
{
    // IsPlayerTurn is read at the moment the timer changes, so it has to be right before the timer
    // becomes active.
    WhileEnabled(ShowTurnTimer.Subscribe([this](bool isRunning) {
        if (isRunning && IsPlayerTurn.Value()) PlayerTurnStarted.Raise();
    }));
    WhileEnabled(TurnSeconds.Subscribe([this] { CountDown(); }));
    WhileEnabled(TurnWarning.Subscribe([this] { CountDown(); }));
}

// Both the seconds and the warning lead here, and the last second remembered keeps them from
// ticking twice for the same one. With the warning on, a change from 4 to 3 ticks once, and
// another call at 3 does nothing. Without timer or warning the second counts as 0, which never
// ticks but resets the memory, so a later countdown may begin at the same number.
void GameplayScreenViewModel::CountDown()
{
    const int second = ShowTurnTimer.Value() && TurnWarning.Value() ? std::max(TurnSeconds.Value(), 0) : 0;
    if (std::exchange(lastCountdownSecond, second) != second && second > 0) TurnCountdownTicked.Raise();
}

} // namespace KV
