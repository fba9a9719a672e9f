#pragma once

#include "engine/core/Observable.h"
#include "game/battle/input/TrajectoryIntent.h"

#include <optional>

namespace KV
{

/// A hand on a vehicle's controls, the player's or a bot's. The battle decides when it may act.
class IVehicleInputController
{
public:
    virtual ~IVehicleInputController() = default;

    /// It may aim and fire.
    virtual Observable<bool>& IsActive() = 0;

    /// It may drive.
    virtual Observable<bool>& IsMovementActive() = 0;

    /// Sideways and forward, each from -1 to 1.
    virtual Vec2 Move() const = 0;

    virtual std::optional<TrajectoryIntent> DesiredTrajectory() const = 0;

    /// Whether it has asked to fire since the last call.
    virtual bool ConsumeFireRequest() = 0;
};

} // namespace KV
