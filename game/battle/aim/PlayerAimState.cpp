/*
 * Guards the changes of the player's aim: BeginTurn arms it, a preview may then run, and Release
 * or EndTurn disarms it. Previews, updates and releases outside an armed turn are dropped, while
 * BeginTurn and EndTurn work at any time.
 */
#include "game/battle/aim/PlayerAimState.h"

#include <cmath>

namespace KV
{

void PlayerAimState::BeginTurn(const VehicleAimSnapshot& snapshot)
{
    // Set before arming, so that listeners of the armed state find the new turn's aim.
    current.SetEach(ListenerFailed, snapshot);
    isArmed.SetEach(ListenerFailed, true);
    ClearPreview();
}

void PlayerAimState::BeginPreview()
{
    if (!isArmed.Value()) return;
    isPreviewActive.SetEach(ListenerFailed, true);
    shotPreparationProgress.SetEach(ListenerFailed, 0);
}

void PlayerAimState::AdvanceShotPreparation(float progress)
{
    if (!isArmed.Value() || !isPreviewActive.Value() || std::isnan(progress)) return;
    // After 0.6, a progress of 0.4 leaves 0.6, and 1.3 gives 1.
    shotPreparationProgress.SetEach(ListenerFailed, std::max(shotPreparationProgress.Value(), Clamp01(progress)));
}

void PlayerAimState::Update(const VehicleAimSnapshot& snapshot)
{
    if (isArmed.Value()) current.SetEach(ListenerFailed, snapshot);
}

void PlayerAimState::Release()
{
    if (isArmed.Value() && isPreviewActive.Value()) EndTurn();
}

void PlayerAimState::CancelPreview()
{
    if (isArmed.Value()) ClearPreview();
}

void PlayerAimState::EndTurn()
{
    isArmed.SetEach(ListenerFailed, false);
    ClearPreview();
}

void PlayerAimState::ClearPreview()
{
    isPreviewActive.SetEach(ListenerFailed, false);
    shotPreparationProgress.SetEach(ListenerFailed, 0);
}

} // namespace KV
