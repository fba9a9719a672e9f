#include "game/battle/aim/PlayerAimState.h"

#include <cmath>

namespace KV::Skarnhold
{

void PlayerAimState::BeginTurn(const VehicleAimSnapshot& snapshot)
{
    current.Set(snapshot);
    isArmed.Set(true);
    ClearPreview();
}

void PlayerAimState::BeginPreview()
{
    if (!isArmed.Value()) return;
    isPreviewActive.Set(true);
    shotPreparationProgress.Set(0);
}

void PlayerAimState::AdvanceShotPreparation(float progress)
{
    if (!isArmed.Value() || !isPreviewActive.Value() || std::isnan(progress)) return;
    shotPreparationProgress.Set(std::max(shotPreparationProgress.Value(), Clamp01(progress)));
}

void PlayerAimState::Update(const VehicleAimSnapshot& snapshot)
{
    if (isArmed.Value()) current.Set(snapshot);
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
    isArmed.Set(false);
    ClearPreview();
}

void PlayerAimState::ClearPreview()
{
    isPreviewActive.Set(false);
    shotPreparationProgress.Set(0);
}

} // namespace KV::Skarnhold
