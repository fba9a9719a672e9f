/*
 * Checks both aiming profiles, the quasi-ballistic and the physical one, through their common
 * interface. Flights are made with CreateTrajectory and a point on them is handed to Solve, which
 * must find arcs back to it. Targets out of reach and senseless input must give a plain answer
 * instead of a false hit. The last test builds quasi-ballistic profiles from bad settings and
 * compares them with one that has the defaults.
 */
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "game/battle/aim/PhysicalAimingProfile.h"
#include "game/battle/aim/QuasiBallisticAimingProfile.h"

#include <gtest/gtest.h>
#include <limits>

using namespace Engine;
using namespace KV;

namespace
{

constexpr float Speed = 25, NoNumber = std::numeric_limits<float>::quiet_NaN();
constexpr Vec3 Down{0, -9.81f, 0};

// The profiles array points at the members above it, so these must be declared first. The fixed
// seed gives the same draws in each run.
class ArcTests : public testing::Test
{
protected:
    Vec3 Draw(float reach)
    {
        // Braces evaluate from left to right, which keeps the order of the three draws fixed.
        return {random.Range(-reach, reach), random.Range(-reach, reach), random.Range(-reach, reach)};
    }

    Random random{3};
    QuasiBallisticAimingProfileConfig config;
    QuasiBallisticAimingProfile quasi{config};
    PhysicalAimingProfile plain;
    const IAimingProfile* const profiles[2] = {&quasi, &plain};
};

TEST_F(ArcTests, FindsTheWayToEachPlaceOfAFlight)
{
    for (const IAimingProfile* profile : profiles)
        for (int i = 0; i < 300; i++)
        {
            // Gravity points in a random direction, so nothing below may take y for up.
            const Vec3 origin = Draw(10), up = NormalizeOrZero(Draw(1)), gravity = up * -9.81f;
            const BallisticTrajectory flight = profile->CreateTrajectory(origin, Draw(1), Speed, gravity);
            // The target lies on a real flight of the same speed and gravity, so an arc to it
            // surely exists. At least 0.2 seconds of flight keep it away from the origin.
            const Vec3 target = flight.GetPosition(random.Range(0.2f, 3.f));
            const BallisticSolveResult arcs = profile->Solve(origin, target, Speed, gravity);
            EXPECT_TRUE(arcs.IsInRange()) << i;
            for (const BallisticSolution& arc : {arcs.LowArc(), arcs.HighArc()})
            {
                EXPECT_LT(Distance(arc.Trajectory.GetPosition(arc.TimeToTarget), target), 0.02f) << i;
                EXPECT_NEAR(Length(arc.Trajectory.InitialVelocity), Speed, 0.001f) << i;
            }
            // Low and high are told apart by the speed against gravity, with a little room for the
            // case where both arcs nearly meet.
            EXPECT_LE(Dot(arcs.LowArc().Trajectory.InitialVelocity, up),
                      Dot(arcs.HighArc().Trajectory.InitialVelocity, up) + 0.001f)
                << i;
        }
}

TEST_F(ArcTests, ComesNearOrSaysThatItCant)
{
    const struct
    {
        const char* What;
        Vec3 Target;
        float Speed;
        Vec3 Gravity;
        bool HasSolution;
    } cases[] = {
        {"too far", {0, 0, 500}, Speed, Down, true},       {"right above", {0, 9, 0}, Speed, Down, false},
        {"without speed", {0, 0, 9}, 0, Down, false},      {"weightless", {0, 0, 9}, Speed, {}, false},
        {"nowhere", {0, NoNumber, 9}, Speed, Down, false},
    };

    for (const IAimingProfile* profile : profiles)
        for (const auto& [what, target, speed, gravity, hasSolution] : cases)
        {
            const BallisticSolveResult arcs = profile->Solve({}, target, speed, gravity);
            EXPECT_EQ(arcs.HasSolution(), hasSolution) << what;
            EXPECT_FALSE(arcs.IsInRange()) << what;
            // Without a real hit there is no pair of arcs to choose from, so both must be the
            // same.
            EXPECT_EQ(arcs.LowArc(), arcs.HighArc()) << what;
        }
}

TEST_F(ArcTests, MendsAnAimingProfileThatCantWork)
{
    using Config = QuasiBallisticAimingProfileConfig;

    // A case sets one of the two member pointers. The other stays null and its setting is left at
    // the default.
    const struct
    {
        float Config::* Pitch;
        int Config::* Count;
        float Value;
        const char* Warning;
    } cases[] = {
        {&Config::MaximumRangePitch, {}, 0, "MaximumRangePitch 0; 45 is used"},
        {&Config::MaximumRangePitch, {}, 90, "MaximumRangePitch 90; 45 is used"},
        {&Config::MaximumRangePitch, {}, NoNumber, "MaximumRangePitch nan; 45 is used"},
        {{}, &Config::OptimizationSamples, 0, "OptimizationSamples 0; 720 is used"},
        {{}, &Config::OptimizationIterations, -1, "OptimizationIterations -1; 36 is used"},
        {{}, &Config::RootIterations, 10001, "RootIterations 10001; 40 is used"},
        {&Config::MaximumRangePitch, {}, 30, ""},
    };

    const BallisticSolveResult usual = quasi.Solve({}, {0, 2, 30}, Speed, Down);
    for (const auto& [pitch, count, value, warning] : cases)
    {
        Config broken;
        if (pitch) broken.*pitch = value;
        if (count) broken.*count = static_cast<int>(value);
        // The capture must start before the profile is built, because the constructor gives the
        // warning.
        const LogCapture log;
        const QuasiBallisticAimingProfile mended(broken);
        EXPECT_EQ(log.Entries().size(), *warning ? 1u : 0u) << warning;
        EXPECT_TRUE(!*warning || log.Contains(warning)) << warning;
        // A mended setting must aim exactly as the default does. A case without a warning must aim
        // differently, which shows that the setting is really used.
        EXPECT_EQ(mended.Solve({}, {0, 2, 30}, Speed, Down).LowArc() == usual.LowArc(), *warning != 0) << warning;
    }
}

} // namespace
