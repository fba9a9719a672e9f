#pragma once

#include "game/battle/aim/VehicleAim.h"
#include "game/rehearsal/Rehearsal.h"

#include <functional>
#include <optional>
#include <string>

namespace KV
{

/// Watches the player's finger for what must hold in every battle: no shot without full preparation, nothing that a
/// finger did survives a lock, a turn or a look away, and the barrel stays within its limits.
class AimReferee
{
public:
    using Require = std::function<void(bool holds, const std::string& what)>;

    AimReferee(Rehearsal& rehearsal, Require require);

    /// After each frame.
    void LookAround();

private:
    void FollowPlayer();
    void FollowTurn();
    void CheckShot(const VehicleAimAngles& angles) const;
    void CheckLimits() const;
    bool MayAim() const;

    Rehearsal& rehearsal;
    Require require;
    Subscription made;
    std::vector<Subscription> subscriptions;
    std::optional<double> aimingSince; // a finger that may aim has been down without a break
    bool wasTouching = false, wasAiming = false, hasTurnChanged = false;
    VehicleAimAngles lastAngles;
};

} // namespace KV
