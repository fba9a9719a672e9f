#pragma once

#include "game/battle/input/BaseInputController.h"
#include "game/battle/input/IVehicleInputController.h"

namespace KV
{

/// What player and bots have in common. Wishes count only while the controller is active, and end with that.
class BaseVehicleInputController : public BaseInputController<IVehicleInputController>
{
public:
    Observable<bool>& IsMovementActive() override { return isMovementActive; }

    std::optional<TrajectoryIntent> DesiredTrajectory() const override { return desiredTrajectory; }

    void SetTrajectory(const TrajectoryIntent& intent)
    {
        if (CanAcceptInput()) desiredTrajectory = intent;
    }

    void RequestFire() { isFireRequested |= CanAcceptInput(); }

    bool ConsumeFireRequest() override { return std::exchange(isFireRequested, false); }

protected:
    void OnDeactivated() override
    {
        isFireRequested = false;
        desiredTrajectory.reset();
    }

    Observable<bool> isMovementActive{false};

private:
    std::optional<TrajectoryIntent> desiredTrajectory;
    bool isFireRequested = false;
};

} // namespace KV
