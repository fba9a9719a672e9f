/*
 * Follows the player's aim from its state to what is felt and seen. PlayerAimState is tested
 * first, as it decides when an aim may change or leave. The feedback system listens to that state
 * and plays haptic ticks, which are counted here. The last tests draw trajectories into line
 * renderers and read back points, visibility, order and colour. Haptics, clock and scenes are
 * reached through global accessors, so these tests keep an Application alive.
 */
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "game/battle/aim/PlayerAimFeedbackSystem.h"
#include "game/battle/aim/PlayerTrajectoryPreviewView.h"
#include "tests/support/Author.h"

#include <gtest/gtest.h>
#include <limits>

using namespace Engine;
using namespace KV;

namespace
{

constexpr float Endless = std::numeric_limits<float>::infinity(), NoNumber = std::numeric_limits<float>::quiet_NaN();

TEST(PlayerAimState, LetsOnlyAPreparedAimLeaveAndOnlyInItsTurn)
{
    PlayerAimState state;
    const auto at = [&] {
        return std::tuple(state.IsArmed().Value(), state.IsPreviewActive().Value(),
                          state.ShotPreparationProgress().Value());
    };
    // Before a turn begins, each of these calls must do nothing.
    state.BeginPreview();
    state.AdvanceShotPreparation(1);
    state.Update({{9, 9}, {}});
    EXPECT_EQ(at(), std::tuple(false, false, 0));
    EXPECT_FALSE(state.Current().HasValue());

    state.BeginTurn({{1, 2}, {}});
    // Armed but without a preview: progress doesn't count yet, and Release must not use up the
    // turn.
    state.AdvanceShotPreparation(1);
    state.Release();
    EXPECT_EQ(at(), std::tuple(true, false, 0));

    state.BeginPreview();
    // Progress never falls within a preview: 0.2 after 0.3 keeps 0.3. NaN is ignored and infinity
    // is cut to 1.
    for (const auto& [progress, expected] : {std::pair(0.3f, 0.3f), {0.2f, 0.3f}, {NoNumber, 0.3f}, {Endless, 1.f}})
    {
        state.AdvanceShotPreparation(progress);
        EXPECT_EQ(at(), std::tuple(true, true, expected));
    }
    // Cancelling drops the progress but keeps the turn, while a release during a preview ends it.
    state.CancelPreview();
    EXPECT_EQ(at(), std::tuple(true, false, 0));
    state.BeginPreview();
    state.Release();
    EXPECT_EQ(at(), std::tuple(false, false, 0));
}

TEST(PlayerAimReference, IsNearAroundTheCircle)
{
    const PlayerAimReference reference{.Angles = {10, 359}, .AngleTolerance = 2};
    // Yaw 359 and 1 are 2 degrees apart across zero, and the tolerance itself still counts as
    // near. 12.1 is 2.1 off in pitch, and 356.9 is 2.1 off in yaw.
    EXPECT_TRUE(reference.IsWithinRange({12, 1}));
    EXPECT_FALSE(reference.IsWithinRange({12.1f, 1}));
    EXPECT_FALSE(reference.IsYawWithinRange(356.9f));
}

TEST(PlayerAimFeedback, TicksOnceForEachDegreeButNotTooOften)
{
    Application application;
    PlayerAimState state;
    ShootingConfig shooting;
    PlayerAimFeedbackSystem feedback(state, shooting);
    feedback.Initialize();
    const auto turnTo = [&](float pitch, float yaw, double seconds) {
        // Time moves before the aim does, because ticks are also limited by the time since the
        // last one.
        application.Step(seconds);
        const int before = Haptics::Current().PlayCount();
        state.Update({{pitch, yaw}, {}});
        return Haptics::Current().PlayCount() - before;
    };

    state.BeginTurn({{15, 0}, {}});
    EXPECT_EQ(turnTo(20, 0, 0.1), 0); // nobody sees it
    state.BeginPreview();

    const struct
    {
        float Pitch, Yaw;
        double Seconds;
        int Ticks;
    } steps[] = {
        {20.5f, 0, 0.1, 0},                                                                              // on the edge
        {20.7f, 0, 0.1, 1}, {20.5f, 0, 0.1, 0}, {20.3f, 0, 0.1, 1}, {20.3f, 5, 0.1, 1}, {22, 7, 0.1, 1}, // both at once
        {23, 7, 0.01, 0},   {24, 7, 0.1, 1},
    };

    for (const auto& [pitch, yaw, seconds, ticks] : steps)
        EXPECT_EQ(turnTo(pitch, yaw, seconds), ticks) << pitch << ", " << yaw;
    shooting.AimFeedback.DegreesPerStep = 5;
    EXPECT_EQ(turnTo(60, 7, 0.1), 0); // counts anew
    // In steps of 5, 60 is step 12 and 64 rounds to step 13.
    EXPECT_EQ(turnTo(64, 7, 0.1), 1);
    feedback.Dispose();
}

class PreviewTests : public testing::Test
{
protected:
    TrajectoryPreviewController& AddArc(const char* name)
    {
        SceneObject& object = Scenes::Current().Active().Create(name);
        // The line goes in first, and LineOf later finds it on the same object.
        object.Add<LineRenderer>();
        return object.Add<TrajectoryPreviewController>();
    }

    static const LineRenderer& LineOf(const TrajectoryPreviewController& arc) { return *arc.Get<LineRenderer>(); }

    Application application;
};

TEST_F(PreviewTests, DrawsEachArcToItsLengthAndNeverForever)
{
    const BallisticTrajectory level{{1, 2, 3}, {0, 0, 10}, {}}, still{{1, 2, 3}, {}, {}};

    const struct
    {
        const char* What;
        BallisticTrajectory Flight;
        float Distance, Interval;
        std::size_t Points;
        float End; // along z
        bool IsShown;
    } cases[] = {
        {"cut in its last step", level, 2.3f, 0.1f, 4, 5.3f, true},
        {"not begun", level, 0, 0.1f, 1, 3, true},
        {"without an interval", level, 5, 0, 11, 8, true},
        {"with a broken one", level, 5, NoNumber, 11, 8, true},
        {"endless", level, Endless, 0.1f, 1024, 1026, true},
        {"without motion", still, 10, 0.1f, 1024, 3, true},
        {"from nowhere", {{0, NoNumber, 0}, {0, 0, 10}, {}}, 10, 0.1f, 2, 1, false},
        {"to nowhere", {{}, {0, 0, 1e38f}, {0, 0, 1e38f}}, Endless, 10, 2, Endless, false},
    };

    TrajectoryPreviewController& arc = AddArc("Arc");
    const LineRenderer& line = LineOf(arc);
    for (const auto& [what, flight, distance, interval, points, end, isShown] : cases)
    {
        SCOPED_TRACE(what);
        arc.Show(flight, {}, distance, interval);
        EXPECT_EQ(line.Points.size(), points);
        EXPECT_EQ(line.IsEnabled(), isShown);
        if (isShown) EXPECT_NEAR(line.Points.back().z, end, 0.01f);
    }
}

TEST_F(PreviewTests, PutsTheArcsInOrderAndHidesTheReferenceFromAGoodAim)
{
    TrajectoryPreviewController &previous = AddArc("Previous"), &reference = AddArc("Reference"),
                                &current = AddArc("Current");
    SceneObject& object = Scenes::Current().Active().Create("View");
    // Inactive until the three arcs are assigned, so the view doesn't wake without them.
    object.SetActive(false);
    auto& view = object.Add<PlayerTrajectoryPreviewView>();
    for (const auto& [name, arc] : {std::pair("previous", &previous), {"reference", &reference}, {"current", &current}})
        Author(view, name, Ref(*arc));
    object.SetActive(true);
    const ShootingConfig shooting;
    view.Construct(shooting);
    const BallisticTrajectory flight{{}, {0, 5, 5}, {0, -9.81f, 0}};
    const auto orders = [&] {
        return std::array{LineOf(previous).Settings.SortingOrder, LineOf(reference).Settings.SortingOrder,
                          LineOf(current).Settings.SortingOrder};
    };

    view.ShowPrevious(flight, {}, 20, 10, 0.1f);
    view.ShowCurrent(flight, {}, 20, 10, 0.1f);
    // With 20 for both arcs the current one has order 1, and with 19 it drops to 0. Once the
    // reference is shown, the order is previous, reference, current.
    EXPECT_EQ(orders()[2], 1);
    view.ShowCurrent(flight, {}, 19, 10, 0.1f);
    EXPECT_EQ(orders()[2], 0);
    view.ShowReference(flight, {}, 10, 0.1f);
    EXPECT_EQ(orders(), (std::array{0, 1, 2}));

    view.SetCurrentHighlighted(true);
    // The reference is asked for again, but a highlighted aim must keep it hidden. The current arc
    // turns green instead.
    view.ShowReference(flight, {}, 10, 0.1f);
    EXPECT_FALSE(LineOf(reference).IsEnabled());
    EXPECT_EQ(LineOf(current).Colors.Evaluate(0), Color(0, 1, 0, 1));
    view.SetCurrentHighlighted(false);
    view.ShowReference(flight, {}, 10, 0.1f);
    EXPECT_TRUE(LineOf(reference).IsEnabled());
    view.HideAll();
    for (const auto* arc : {&previous, &reference, &current})
        EXPECT_FALSE(LineOf(*arc).IsEnabled());
}

} // namespace
