/*
 * Drives the vehicle by holding the throttle and watching its body at each physics step. Both
 * public methods go through TryDriveAsync, which picks a free direction and a distance; DriveAsync
 * then presses, RollAsync decides when to let go, and SettleAsync waits until the vehicle is slow
 * enough. Token and vehicle state are checked again after waits, since either may have changed.
 * Elapsed time runs on from rolling into settling, so one MoveTimeout covers both.
 */
#include "game/levels/bots/BotVehicleMovement.h"

#include "engine/core/Clock.h"
#include "game/levels/bots/BotWaits.h"

namespace KV
{

namespace
{

constexpr float MinMovementDistance = 0.1f;

float RandomDirection()
{
    return Random::Current().Value() < 0.5f ? 1.f : -1.f;
}

/// The next step of the physics; its seconds, or none when it was cancelled.
Task<std::optional<float>> FixedStepAsync(Token token)
{
    if (!co_await UnlessCancelled(Reach(Phase::FixedUpdate, std::move(token)))) co_return std::nullopt;
    co_return static_cast<float>(Clock::Current().FixedDelta());
}

} // namespace

BotVehicleMovement::BotVehicleMovement(BotVehicleInputController& inputController, const TankController& tankController,
                                       const RigidBody& body, const VehicleFuel& fuel,
                                       const VehicleFreezeState& freezeState, const EntityHealth& health,
                                       BotMovementSensor& sensor, const BotMovementConfig& config)
    : inputController(inputController), tankController(tankController), body(body), fuel(fuel),
      freezeState(freezeState), health(health), sensor(sensor), config(config)
{}

Task<> BotVehicleMovement::TryMoveAsync(RangeValue distance, Token token)
{
    return TryDriveAsync(distance, RandomDirection(), std::move(token));
}

Task<> BotVehicleMovement::TryNudgeAsync(BotDrivingStyleSettings style, Token token)
{
    const int count = std::max(1, style.NudgeCount.GetRandomInt());
    float direction = RandomDirection();
    for (int nudge = 0; nudge < count; nudge++)
    {
        if (nudge > 0)
        {
            if (!co_await PauseAsync(style.NudgePause.GetRandom(), token)) co_return;
            if (Random::Current().Value() < style.ReverseChance) direction = -direction;
        }
        // The direction really driven may be the opposite of the wanted one, and the next nudge
        // starts from it. 0 means that no drive was possible, which ends the series.
        direction = co_await TryDriveAsync(style.NudgeDistance, direction, token);
        if (direction == 0) co_return;
    }
}

bool BotVehicleMovement::CanMove() const
{
    return inputController.IsMovementActive().Value() && health.IsAlive().Value() && !freezeState.IsFrozen() &&
           fuel.CurrentFuel().Value() > 0;
}

Task<float> BotVehicleMovement::TryDriveAsync(RangeValue distance, float preferredDirection, Token token)
{
    if (token.IsCancelled() || !CanMove()) co_return 0;
    const float least = std::max(distance.Min(), MinMovementDistance);
    // Fuel times top speed caps the range: with fuel 2 and speed 5, a range of 4 to 20 becomes 4
    // to 10. With fuel 0.5 the cap is 2.5, below the least distance, and nothing is driven.
    const float most = std::min(distance.Max(), fuel.CurrentFuel().Value() * tankController.MaxSpeed());
    if (most < least) co_return 0;
    for (const float direction : {preferredDirection, -preferredDirection})
    {
        const float free = sensor.GetFreeDistance(direction, most);
        if (free < least) continue;
        co_await DriveAsync(direction, Random::Current().Range(least, free), token);
        // Returned even if the drive was cut short; the next pause or drive of a series looks at
        // the token again.
        co_return direction;
    }
    co_return 0;
}

/// A drive that was cut short may end when the next one has begun, so each lets go only of its own press.
Task<> BotVehicleMovement::DriveAsync(float direction, float distance, Token token)
{
    const int drive = ++drives;
    // Taken before the wait, so that settling is measured along the heading at the start, even if
    // the vehicle turns on its way.
    const Vec3 axis = tankController.MovementForward() * direction;
    inputController.SetThrottle(direction);
    const std::optional<float> elapsed = co_await RollAsync(direction, distance, token);
    if (drive == drives) inputController.SetThrottle(0);
    if (elapsed) co_await SettleAsync(axis, *elapsed, token);
}

Task<std::optional<float>> BotVehicleMovement::RollAsync(float direction, float distance, Token token)
{
    const Vec3 axis = tankController.MovementForward() * direction;
    const Vec3 start = body.Position();
    float elapsed = 0, progressTime = 0, lastProgress = 0, nextLook = config.RevalidationInterval;
    for (;;)
    {
        const std::optional<float> step = co_await FixedStepAsync(token);
        if (!step || !CanMove()) co_return std::nullopt;
        elapsed += *step;
        if (elapsed >= config.MoveTimeout) co_return elapsed;

        const float progress = Dot(body.Position() - start, axis);
        // The mark moves only after a full MinimumProgressDistance, so small gains add up, but
        // creeping too slowly still counts as stuck. With 0.2 metres and a StuckTimeout of 1
        // second, gaining 0.1 metres in that second ends the roll.
        if (progress >= lastProgress + config.MinimumProgressDistance)
        {
            progressTime = elapsed;
            lastProgress = progress;
        }
        else if (elapsed - progressTime >= config.StuckTimeout)
            co_return elapsed;

        if (elapsed >= nextLook)
        {
            nextLook += config.RevalidationInterval;
            // Free distance counts from the present place and distance from the start, so progress
            // is added. With 10 metres planned, 4 driven and 3 free, 7 remain as the goal. A look
            // can only shorten the drive.
            distance = std::min(distance, progress + sensor.GetFreeDistance(direction, distance - progress));
        }
        // Lets go early enough to roll out: with a goal of 7 metres and 2 needed to stop, the
        // throttle is released at 5.
        if (tankController.EstimateStoppingDistance(Dot(body.Velocity(), axis)) >= distance - progress)
            co_return elapsed;
    }
}

Task<> BotVehicleMovement::SettleAsync(Vec3 axis, float elapsed, Token token)
{
    // Unlike CanMove, this ignores fuel and freezing, so an empty tank doesn't end the wait while
    // the vehicle still rolls. The absolute value makes rolling backwards count as motion too.
    while (inputController.IsMovementActive().Value() && elapsed < config.MoveTimeout && health.IsAlive().Value() &&
           std::abs(Dot(body.Velocity(), axis)) > config.SettleSpeed)
    {
        const std::optional<float> step = co_await FixedStepAsync(token);
        if (!step) co_return;
        elapsed += *step;
    }
}

} // namespace KV
