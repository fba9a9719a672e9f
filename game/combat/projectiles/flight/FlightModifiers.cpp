/*
 * Implements manual steering, spin and spiral, and the factory methods by which their
 * configurations create them. Steering changes the velocity itself, spin yields only a rotation,
 * and the spiral yields an offset from the arc. Spin and spiral draw their random values once, at
 * construction, so each projectile differs from others but stays consistent along its own flight.
 */
#include "engine/core/Random.h"
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"
#include "game/combat/projectiles/flight/IProjectileFlightModifier.h"
#include "game/combat/wind/Horizon.h"

namespace KV
{

namespace
{

// Gathers finger movement between steps and turns the velocity by it in the next one, yaw before
// pitch.
class ProjectileSteeringFlightModifier : public IProjectileFlightModifier
{
public:
    explicit ProjectileSteeringFlightModifier(const ManualSteeringFlightModifierConfig& config) : config(config) {}

    bool IsSteering() const override { return true; }

    float MaxTurnRate() const override { return config.MaxTurnRate; }

    void ApplyAimDelta(Vec2 delta) override { stroke += delta; }

    /// Takes the whole stroke at once. What it may not turn now is lost.
    Vec3 UpdateVelocity(Vec3 velocity, const ProjectileMotionStep& step, float availableTurn) override
    {
        // Emptying the stroke before the early return matters: movement made while the projectile
        // hardly moves must not pile up. A stroke of 0.1 at a sensitivity of 60 asks for 6
        // degrees.
        const Vec2 turn = std::exchange(stroke, {}) * config.Sensitivity;
        if (turn == Vec2() || SquaredLength(velocity) < 1e-4f) return velocity;
        const Vec3 up = UpAgainst(step.Gravity);
        const Vec3 yawed = AngleAxis(turn.x, up) * velocity;
        // Pitch turns around the side of the already yawed heading. Flying straight up or down
        // leaves no such side, so a fixed one steps in.
        Vec3 side = Cross(up, yawed);
        if (SquaredLength(side) < 1e-4f) side = Axis::Right;
        return RotateTowards(velocity, AngleAxis(-turn.y, side) * yawed, availableTurn);
    }

private:
    const ManualSteeringFlightModifierConfig& config;
    Vec2 stroke; // since the last step
};

/// Evenly spread over the cap around the axis.
Vec3 DrawAxis(Vec3 axis, float spread)
{
    // Equal steps in z cover equal areas of a sphere, whereas drawing the tilt angle evenly would
    // crowd the axes near the middle. A spread of 60 degrees draws z from 0.5 to 1.
    const float z = Random::Current().Range(std::cos(ToRadians(spread)), 1.f);
    const float angle = Random::Current().Range(0.f, 2 * std::numbers::pi_v<float>);
    const float radius = std::sqrt(std::max(0.f, 1 - z * z));
    return FromToRotation(Axis::Forward, axis) * Vec3(radius * std::cos(angle), radius * std::sin(angle), z);
}

// Works out the rotation from the flight time alone, without adding up steps, so asking twice for
// one time gives the same answer.
class SpinFlightModifier : public IProjectileFlightModifier
{
public:
    explicit SpinFlightModifier(const SpinFlightModifierConfig& config)
        : axis(NormalizeOrZero(config.LocalAxis)), speed(config.AngularSpeed), deceleration(config.AngularDeceleration)
    {
        if (config.AxisSpread > 0 && axis != Vec3()) axis = DrawAxis(axis, config.AxisSpread);
        const float spread = config.AngularSpeedSpread;
        // A speed of 360 with a spread of 0.25 ends up between 270 and 450.
        if (spread > 0) speed *= 1 + Random::Current().Range(-spread, spread);
    }

    ProjectileRotationModification GetRotation(float flightTime) const override
    {
        if (speed <= 0) return {};
        // Time stops counting once the spin has run down, or the formula would turn it backwards.
        // At 360 slowing by 120 it halts after 3 seconds, having turned (360 - 180) * 3 = 540
        // degrees, which fmod makes 180.
        const float time = deceleration > 0 ? std::min(flightTime, speed / deceleration) : flightTime;
        const float angle = std::fmod((speed - deceleration * time / 2) * time, 360.f);
        return {AngleAxis(angle, axis), axis * ToRadians(std::max(0.f, speed - deceleration * flightTime))};
    }

private:
    Vec3 axis;
    float speed;
    const float deceleration;
};

// Moves the projectile on a circle across the direction of its arc, which itself stays as it was.
class SpiralFlightModifier : public IProjectileFlightModifier
{
public:
    explicit SpiralFlightModifier(const SpiralFlightModifierConfig& config) : config(config) {}

    Vec3 NextOffset(const BallisticTrajectory& spine, float time, float) override
    {
        const Vec3 forward = NormalizeOrZero(spine.GetVelocity(time));
        Vec3 side = Cross(NormalizeOrZero(spine.Gravity), forward);
        // When the arc runs straight along gravity, the first product vanishes and another
        // perpendicular is needed.
        if (SquaredLength(side) < 1e-4f) side = Cross(forward, Axis::Right);
        side = NormalizeOrZero(side);
        const float angle = phase + config.RevolutionsPerSecond * FullTurn * time;
        // Growing from 0 avoids a jump at launch: a radius of 0.5 with a ramp of 0.5 is 0.25 after
        // 0.25 seconds.
        const float radius = config.Radius * Clamp01(time / config.RadiusRampTime);
        return (Cross(side, forward) * std::cos(angle) + side * std::sin(angle)) * radius;
    }

private:
    static constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

    const SpiralFlightModifierConfig& config;
    const float phase = Random::Current().Range(0.f, FullTurn);
};

} // namespace

std::unique_ptr<IProjectileFlightModifier> ManualSteeringFlightModifierConfig::CreateModifier() const
{
    return std::make_unique<ProjectileSteeringFlightModifier>(*this);
}

std::unique_ptr<IProjectileFlightModifier> SpinFlightModifierConfig::CreateModifier() const
{
    return std::make_unique<SpinFlightModifier>(*this);
}

std::unique_ptr<IProjectileFlightModifier> SpiralFlightModifierConfig::CreateModifier() const
{
    return std::make_unique<SpiralFlightModifier>(*this);
}

} // namespace KV
