#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/levels/bots/BotDrivingStyleConfig.h"
#include "game/levels/bots/BotMovementSensor.h"

namespace KV
{

/// An opponent's thumb on the drive buttons. It presses only while the battle lets it drive and the way is free, and
/// lets go in time, so that the vehicle rolls out where it shall.
class BotVehicleMovement : public Living
{
public:
    BotVehicleMovement(BotVehicleInputController& inputController, const TankController& tankController,
                       const RigidBody& body, const VehicleFuel& fuel, const VehicleFreezeState& freezeState,
                       const EntityHealth& health, BotMovementSensor& sensor, const BotMovementConfig& config);

    /// One drive of so many metres, forward or back.
    Task<> TryMoveAsync(RangeValue distance, Token token);

    /// A few short presses.
    Task<> TryNudgeAsync(BotDrivingStyleSettings style, Token token);

private:
    /// Goes the other way when the preferred one isn't free. Gives the direction driven; 0: none.
    Task<float> TryDriveAsync(RangeValue distance, float preferredDirection, Token token);
    Task<> DriveAsync(float direction, float distance, Token token);

    /// Seconds until it was time to let go; none when the vehicle may no longer drive.
    Task<std::optional<float>> RollAsync(float direction, float distance, Token token);
    Task<> SettleAsync(Vec3 axis, float elapsed, Token token);

    bool CanMove() const;

    BotVehicleInputController& inputController;
    const TankController& tankController;
    const RigidBody& body;
    const VehicleFuel& fuel;
    const VehicleFreezeState& freezeState;
    const EntityHealth& health;
    BotMovementSensor& sensor;
    const BotMovementConfig& config;
    int drives = 0;
};

} // namespace KV
