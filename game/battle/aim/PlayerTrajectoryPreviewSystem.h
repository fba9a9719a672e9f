/*
 * Reads the shared aim state in the late tick and hands the arcs to the view, which it hides on
 * Dispose. State, aim system and configs are only read; the view is the one thing it changes. It
 * keeps no arcs of its own between frames, so each draw follows the state of that moment.
 */
#pragma once

#include "game/battle/aim/PlayerAimState.h"
#include "game/battle/aim/PlayerTrajectoryPreviewView.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/combat/wind/WindConfig.h"

namespace KV
{

/// Draws the player's arcs while he may shoot, from where the muzzle is in this frame.
class PlayerTrajectoryPreviewSystem : public Living, public IPostLateTickable, public IDisposable
{
public:
    PlayerTrajectoryPreviewSystem(const PlayerAimState& aimState, const VehicleAimSystem& aimSystem,
                                  PlayerTrajectoryPreviewView& previewView, const ShootingConfig& shootingConfig,
                                  const WindConfig& windConfig)
        : aimState(aimState), aimSystem(aimSystem), previewView(previewView), shootingConfig(shootingConfig),
          windConfig(windConfig)
    {}

    void PostLateTick() override;
    void Dispose() override;

private:
    void ShowPrevious();
    void ShowReference();
    void ShowCurrent();
    WindShotSnapshot GetPreviewWind(const WindShotSnapshot& wind) const;

    // These are references, so what they name must outlive this system.
    const PlayerAimState& aimState;
    const VehicleAimSystem& aimSystem;
    PlayerTrajectoryPreviewView& previewView;
    const ShootingConfig& shootingConfig;
    const WindConfig& windConfig;
};

} // namespace KV
