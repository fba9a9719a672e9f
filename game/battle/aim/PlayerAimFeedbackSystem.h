/*
 * Watches the aim state from Initialize to Dispose and answers movement in steps of a configured
 * angle. The counters for pitch and yaw are set by anchoring and moved by later aim changes, both
 * in units of the step size last anchored.
 */
#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/combat/shots/ShootingConfig.h"

#include <limits>

namespace KV
{

/// Lets the player feel and hear each degree while he aims.
class PlayerAimFeedbackSystem : public Living, public IInitializable, public IDisposable
{
public:
    PlayerAimFeedbackSystem(const PlayerAimState& aimState, const ShootingConfig& shootingConfig)
        : aimState(aimState), shootingConfig(shootingConfig)
    {}

    void Initialize() override;
    void Dispose() override;

private:
    void HandlePreviewActivityChanged(bool isActive);
    void HandleAimChanged(const VehicleAimSnapshot& snapshot);
    void AnchorSteps(const VehicleAimAngles& angles);
    float GetDegreesPerStep() const;
    void PlayFeedback();

    const PlayerAimState& aimState;
    const ShootingConfig& shootingConfig;
    // Zero matches no step size, so an aim change without an earlier anchor only anchors.
    float anchoredDegreesPerStep = 0;
    int pitchStep = 0, yawStep = 0;
    // Lets the first feedback through at once.
    double lastFeedbackTime = -std::numeric_limits<double>::infinity();
    Subscription subscriptions[2];
};

} // namespace KV
