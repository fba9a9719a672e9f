/*
 * Solves a throw in the plane through the origin, the target and the direction of gravity. Find
 * reduces the vectors to a distance and a height, or refuses the input; Solve gets the slopes of
 * both arcs from a quadratic equation and turns them back into velocities.
 */
#include "game/combat/shots/BallisticSolver.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr float MinMagnitude = 1e-4f;

} // namespace

bool BallisticSolver::IsFinite(float value)
{
    return std::isfinite(value);
}

bool BallisticSolver::IsFinite(Vec3 value)
{
    return Engine::IsFinite(value);
}

std::optional<BallisticTarget> BallisticTarget::Find(Vec3 origin, Vec3 target, float launchSpeed, Vec3 gravity)
{
    const float g = Length(gravity);
    if (!IsFinite(origin) || !IsFinite(target) || !std::isfinite(launchSpeed) || launchSpeed <= 0 ||
        !std::isfinite(g) || g <= MinMagnitude)
        return {};

    const Vec3 up = -gravity / g, way = target - origin;
    const float height = Dot(way, up);
    const Vec3 horizontal = way - up * height;
    const float distance = Length(horizontal);
    // Without a level distance there is no forward direction to divide out.
    if (!std::isfinite(distance) || distance <= MinMagnitude) return {};
    return BallisticTarget{up, horizontal / distance, distance, height, g};
}

BallisticSolveResult BallisticSolver::Solve(Vec3 origin, Vec3 target, float launchSpeed, Vec3 gravity)
{
    const std::optional<BallisticTarget> seen = BallisticTarget::Find(origin, target, launchSpeed, gravity);
    if (!seen) return {};
    const auto& [up, forward, distance, height, g] = *seen;
    const auto aim = [&](float rise, float run, float wayAlong) {
        const Vec3 velocity = NormalizeOrZero(up * rise + forward * run) * launchSpeed;
        // Gravity has no part along forward, so that speed stays constant and the time is a plain
        // division. The distance and gravity that Find demands keep it above zero.
        return BallisticSolution{{origin, velocity, gravity}, wayAlong / Dot(velocity, forward)};
    };
    const float v2 = launchSpeed * launchSpeed;
    // With speed 20, gravity 10, distance 24 and height 0 this is 160000 - 57600 = 102400, its
    // root 320. The slopes are then 80 / 240 and 720 / 240: a third for the low arc, 3 for the
    // high one.
    const float discriminant = v2 * v2 - g * (g * distance * distance + 2 * height * v2);
    // Out of reach it throws at 45 degrees, timed for the range on level ground: 40 with the speed
    // and gravity of the example below.
    if (!IsFinite(discriminant) || discriminant < 0) return BallisticSolveResult::OutOfRange(aim(1, 1, v2 / g));
    const float root = std::sqrt(discriminant);
    return BallisticSolveResult::InRange(aim(v2 - root, g * distance, distance),
                                         aim(v2 + root, g * distance, distance));
}

} // namespace KV
