#pragma once

#include "engine/core/Math.h"
#include "game/combat/shots/BallisticTrajectory.h"

#include <optional>

namespace KV
{

struct BallisticSolution
{
    BallisticTrajectory Trajectory;
    float TimeToTarget = 0; // seconds along it until it has covered the way

    bool operator==(const BallisticSolution&) const = default;
};

/// The arcs that reach a target. When none does, both are the one that comes nearest. A default one is unsolvable.
class BallisticSolveResult
{
public:
    static BallisticSolveResult Unsolvable() { return {}; }

    static BallisticSolveResult InRange(const BallisticSolution& low, const BallisticSolution& high)
    {
        return {true, true, low, high};
    }

    static BallisticSolveResult OutOfRange(const BallisticSolution& maxRangeArc)
    {
        return {true, false, maxRangeArc, maxRangeArc};
    }

    BallisticSolveResult() = default;

    bool HasSolution() const { return hasSolution; }

    bool IsInRange() const { return isInRange; }

    const BallisticSolution& LowArc() const { return lowArc; }

    const BallisticSolution& HighArc() const { return highArc; }

private:
    BallisticSolveResult(bool hasSolution, bool isInRange, const BallisticSolution& low, const BallisticSolution& high)
        : hasSolution(hasSolution), isInRange(isInRange), lowArc(low), highArc(high)
    {}

    bool hasSolution = false, isInRange = false;
    BallisticSolution lowArc, highArc;
};

/// A target as the thrower sees it from the side.
struct BallisticTarget
{
    Vec3 Up, Forward;       // of length one: against the gravity, and level towards the target
    float Distance, Height; // along them
    float Gravity;          // its strength

    /// None when the target stands right above or below, or a value makes no throw.
    static std::optional<BallisticTarget> Find(Vec3 origin, Vec3 target, float launchSpeed, Vec3 gravity);
};

/// Finds the arcs of a plain throw. The gravity may point anywhere.
class BallisticSolver
{
public:
    static BallisticSolveResult Solve(Vec3 origin, Vec3 target, float launchSpeed, Vec3 gravity);

    static bool IsFinite(float value);
    static bool IsFinite(Vec3 value);
};

} // namespace KV
