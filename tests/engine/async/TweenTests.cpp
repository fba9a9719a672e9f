/*
 * Plays tweens against a clock that is moved by hand, one step of Frames at a time, and looks at
 * the values they pass to a callback. Animate applies the starting value before it returns and
 * later steps apply the rest, so a callback can already throw or touch its starter's variables
 * inside Animate. Cancelling, errors and callbacks that change tweens are tried the same way.
 */
#include "engine/async/Combine.h"
#include "engine/async/Tween.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "tests/engine/async/Frames.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

std::vector<float> Play(Frames& frames, double seconds, TweenOptions options)
{
    std::vector<float> values;
    Tween tween = Animate(0.f, 8.f, seconds, [&](float value) { values.push_back(value); }, std::move(options));
    for (int i = 0; i < 8 && tween.IsActive(); i++)
        frames.Step(0.25);
    // The callback writes to a local vector, so a tween without end must stop before this function
    // returns.
    tween.Cancel();
    return values;
}

TEST(Tween, AppliesItsValuesFrameByFrame)
{
    struct Case
    {
        double Seconds;
        TweenOptions Options;
        std::vector<float> Values;
    };

    Frames frames;
    frames.clock.SetScale(0.5);
    // Steps last 0.25 seconds. With 0.6 seconds and InQuad the second value is 8 * (0.25 / 0.6)²,
    // and the third step passes the end and gives exactly 8. Scaled time runs at half speed, so
    // 0.5 seconds take four steps. A loop that is followed by another shows 0 in place of 8. The
    // endless one is stopped after Play's eight steps, with nine values; without a positive length
    // even an endless one ends at once.
    for (const auto& [seconds, options, values] : {
             Case{1, {}, {0, 2, 4, 6, 8}},
             Case{0.6, {.Easing = Ease::InQuad}, {0, 8 * 0.25f * 0.25f / 0.36f, 8 * 0.25f / 0.36f, 8}},
             Case{0.5, {.Scaled = true}, {0, 2, 4, 6, 8}},
             Case{0.5, {.Loops = 2}, {0, 4, 0, 4, 8}},
             Case{1, {.Loops = -1}, {0, 2, 4, 6, 0, 2, 4, 6, 0}},
             Case{0, {}, {8}},
             Case{-1, {.Loops = -1}, {8}},
             Case{0.5, {.Easing = Ease::Custom, .Curve = AnimationCurve::Straight({{0, 1}, {1, 0.5}})}, {8, 6, 4}},
         })
    {
        const std::vector<float> played = Play(frames, seconds, options);
        ASSERT_EQ(played.size(), values.size()) << seconds;
        for (std::size_t i = 0; i < values.size(); i++)
            EXPECT_NEAR(played[i], values[i], 1e-5) << seconds;
        EXPECT_EQ(played.back(), values.back());
    }
}

TEST(Tween, EndsAsCancelledWithItsValueWhereItStands)
{
    Frames frames;
    float value = 0;
    const auto start = [&](Token until = {}) {
        return Animate(0.f, 1.f, 1, [&](float now) { value = now; }, {.Until = until});
    };
    CancellationSource component, wait;
    Tween byHandle = start(), byWait = start(), byComponent = start(component.GetToken());
    // A cancelled wait takes its tween along: byWait is stopped through nothing but the token of
    // its wait.
    const Task<> waits[] = {byHandle.Wait(), byWait.Wait(wait.GetToken()), byComponent.Wait(wait.GetToken())};
    frames.Step(0.5);
    byHandle.Cancel();
    component.Cancel();
    wait.Cancel();
    frames.Step(0.5);
    EXPECT_EQ(value, 0.5f);
    for (const Task<>& task : waits)
        EXPECT_TRUE(task.IsCancelled());
    EXPECT_FALSE(byWait.IsActive());
    EXPECT_FALSE(start(component.GetToken()).IsActive());

    const Tween tween = start();
    EXPECT_TRUE(tween.Wait(wait.GetToken()).IsCancelled());
    EXPECT_FALSE(tween.IsActive());
}

TEST(Tween, ItsErrorReachesTheWaiterOrTheLog)
{
    // Lets a starting 0 pass, so that the error comes with a step; starting at 1 throws out of
    // Animate itself.
    const auto fail = [](float value) {
        if (value > 0) throw InvalidDataError("No bar.");
    };
    Frames frames;
    LogCapture log;
    const Tween awaited = Animate(0.f, 1.f, 1, fail);
    const Task<bool> waiter = UnlessCancelled(awaited.Wait());
    frames.Step();
    EXPECT_THROW(waiter.Result(), InvalidDataError);
    EXPECT_TRUE(log.Entries().empty());

    Animate(0.f, 1.f, 1, fail);
    frames.Step();
    frames.Step();
    EXPECT_EQ(log.Entries().size(), 1u);
    EXPECT_THROW(Animate(1.f, 2.f, 1, fail), InvalidDataError);
}

TEST(Tween, MayCancelItselfAndStartOthersWhileItIsApplied)
{
    Frames frames;
    std::string story;
    Tween first, second;
    const auto resource = std::make_shared<int>(0);
    first = Animate(0.f, 1.f, 1, [&, resource](float value) {
        // The first call comes while Animate still runs and its result is not yet assigned to
        // first.
        if (value == 0) return;
        first.Cancel();
        second = Animate(0.f, 1.f, 0.1, [&](float value) { story += std::to_string(value).substr(0, 1); });
        // Gives 2, as the test and this callback hold one each: cancelling must not destroy a
        // callback that is still running.
        story += std::to_string(resource.use_count());
    });
    frames.Step();
    EXPECT_EQ(story, "02");
    EXPECT_EQ(resource.use_count(), 1);
    frames.Step();
    EXPECT_EQ(story, "021");
}

TEST(Tween, APunchSwingsAroundItsPlaceAndEndsThere)
{
    Frames frames;
    std::vector<Vec3> places;
    const Vec3 rest{1, 2, 3};
    Punch(rest, Vec3{0, 2, 0}, 1, [&](Vec3 place) { places.push_back(place); }, {.Frequency = 3, .Damping = 0.5f});
    for (int i = 0; i < 50; i++)
        frames.Step(0.02);
    float highest = 0, lowest = 0;
    for (const Vec3& place : places)
    {
        highest = std::max(highest, place.y - rest.y);
        lowest = std::min(lowest, place.y - rest.y);
    }
    // The greatest swing goes past half of the strength of 2 and the one to the other side stays
    // weaker.
    EXPECT_TRUE(highest > 1 && highest <= 2) << highest;
    EXPECT_TRUE(lowest < -0.3f && lowest > -highest) << lowest;
    EXPECT_EQ(places.front(), rest);
    EXPECT_EQ(places.back(), rest);
}

} // namespace
