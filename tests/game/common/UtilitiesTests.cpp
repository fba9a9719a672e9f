/*
 * Pins down the edge cases of small helpers that the game shares, from number texts, ranges and
 * weighted choice to a counting lock, times and searches in the object tree. Several tests are
 * tables of inputs and expected results, run through one loop. Where chance, time or the window
 * plays a part, the test first sets it through Random::Current(), Clock::Current() or the display,
 * so results are exact. Fed random draws are used up in order, so the order of the calls after a
 * Feed matters.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/data/Localization.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "game/common/AdaptiveCanvasScaler.h"
#include "game/common/AsyncOperationLocker.h"
#include "game/common/CompactNumberFormatter.h"
#include "game/common/ConfigAsset.h"
#include "game/common/MathUtils.h"
#include "game/common/RandomValues.h"
#include "game/common/RangeValue.h"
#include "game/common/TimeValues.h"
#include "game/common/TransformUtils.h"
#include "game/common/WeightedRandom.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace KV
{

namespace
{

TEST(CompactNumberFormatter, CutsOffWhatNobodyHas)
{
    // Digits beyond the allowed decimals are cut, not rounded: 99999 is 99.999K and gives 99.9K.
    // Zeros left at the end go too, so 10050 with one decimal is 10K. Amounts below 10000 stay
    // whole, a negative number of decimals counts as 0, and 12 decimals are held to 9. T is the
    // last unit, hence 1000T. The smallest 64-bit value is there because it has no positive
    // counterpart.
    const struct
    {
        std::int64_t Value;
        int Decimals;
        std::string_view Text;
    } cases[] = {
        {0, 1, "0"},
        {9999, 1, "9999"},
        {-9999, 1, "-9999"},
        {10000, 1, "10K"},
        {10050, 1, "10K"},
        {10050, 2, "10.05K"},
        {12345, 1, "12.3K"},
        {-15500, 1, "-15.5K"},
        {99999, 1, "99.9K"},
        {123456, 0, "123K"},
        {123456, -3, "123K"},
        {999999, 1, "999.9K"},
        {1000000, 1, "1M"},
        {1050000, 1, "1M"},
        {2500000000, 1, "2.5B"},
        {1000000000000000, 1, "1000T"},
        {1234567890123456789, 12, "1234567.890123456T"},
        {std::numeric_limits<std::int64_t>::min(), 3, "-9223372.036T"},
    };

    for (const auto& [value, decimals, text] : cases)
        EXPECT_EQ(CompactNumberFormatter::Format(value, decimals), text) << value << ", " << decimals;

    // Making a Localization is enough for the formatter to use it, so this stands after the table,
    // whose texts expect a point.
    Localization german({{"de", "Deutsch"}});
    german.AddTable("de", "Game", {{"Decimal", "{0},{1}"}});
    EXPECT_EQ(CompactNumberFormatter::Format(12345, 1), "12,3K");
}

TEST(RangeValue, TakesItsEndsInEitherOrder)
{
    const Application application;
    for (const RangeValue range : {RangeValue(2, 5), RangeValue(5, 2)})
    {
        EXPECT_EQ(range.Min(), 2);
        EXPECT_EQ(range.Max(), 5);
        EXPECT_TRUE(range.ContainsInclusive(2) && range.ContainsInclusive(5) && !range.ContainsInclusive(5.1f));
        EXPECT_TRUE(range.ContainsExclusive(3) && !range.ContainsExclusive(2) && !range.ContainsExclusive(5));
        EXPECT_EQ(range.Clamp(9), 5);
        EXPECT_EQ(range.Clamp(-9), 2);
        EXPECT_FLOAT_EQ(range.InverseLerp(3.5f), 0.5f);
        EXPECT_EQ(range.InverseLerp(9), 1);
        Random::Current().Feed({0, 1});
        EXPECT_EQ(range.GetRandom(), 2);
        EXPECT_EQ(range.GetRandom(), 5);
    }
    // A range without width has no length to divide by; it answers 0 even for a value above it.
    EXPECT_EQ(RangeValue(3, 3).InverseLerp(7), 0);
    EXPECT_FALSE(RangeValue(0, std::numeric_limits<float>::infinity()).IsFinite());

    // The ends are rounded before the draw, to 0 and 2, and the draw 0.5 then falls on 1. Rounding
    // the drawn 1.5 instead would give 2.
    Random::Current().Feed({0, 0.5, 1});
    for (const int expected : {0, 1, 2}) // both ends of 0.5 to 2.5 go to the even neighbour
        EXPECT_EQ(RangeValue(2.5f, 0.5f).GetRandomInt(), expected);

    Random::Current().Feed({1, 1, 0.5});
    EXPECT_EQ((RandomFloatValue{2, 5}.Value()), 5);
    EXPECT_EQ((RandomIntValue{2, 5}.Value()), 4) << "without the upper end";
    EXPECT_EQ((RandomIntValue{2, 2}.Value()), 2);
}

TEST(RangeValue, HasNamedEndsInDocuments)
{
    // The ends are stored as given, not sorted: 4 stays "from" though it is the greater one.
    EXPECT_EQ(ReadJson<RangeValue>(R"({"from": 4, "to": 1.5})", Json::Tagged), RangeValue(4, 1.5f));
    EXPECT_EQ(ReadJson<RangeValue>("[-8, 8]", Json::Authored), RangeValue(-8, 8));
    EXPECT_EQ(WriteJson(RangeValue(4, 1.5f), Json::Tagged), R"({"from":4.0,"to":1.5})");
}

TEST(WeightedRandom, ChoosesInProportion)
{
    const Application application;

    // The draw is scaled by the sum of the weights, and the weights are taken off in turn until
    // one is greater than what is left. For {2, 1, 1} the draw 0.49 gives 1.96, which is below 2
    // and picks entry 0; 0.5 gives exactly 2, leaves 0 and moves on to entry 1. The last entry
    // takes whatever gets that far, so a sum of 0 or a draw of 1 still has a result.
    const struct
    {
        std::vector<float> Weights;
        double Draw;
        int Chosen;
    } cases[] = {
        {{1, 0}, 0, 0},       {{1, 0}, 1, 1}, // what is left of exactly 0 moves on
        {{0, 0, 0}, 0.3, 2},  {{0, 5}, 0, 1},    {{2, 1, 1}, 0.49, 0}, {{2, 1, 1}, 0.5, 1},
        {{2, 1, 1}, 0.74, 1}, {{2, 1, 1}, 1, 2}, {{7}, 0.5, 0},
    };

    for (const auto& [weights, draw, chosen] : cases)
    {
        // The second value is a marker: if Pick drew twice, 0.125 would be gone below.
        Random::Current().Feed({draw, 0.125});
        const float* entry = WeightedRandom::Pick(weights, std::identity());
        EXPECT_EQ(entry - weights.data(), chosen) << testing::PrintToString(weights) << " at " << draw;
        EXPECT_EQ(Random::Current().Value(), 0.125f) << "one draw";
    }

    Random::Current().Feed({0.25});
    EXPECT_EQ(WeightedRandom::Pick(std::vector<float>(), std::identity()), nullptr);
    EXPECT_EQ(Random::Current().Value(), 0.25f) << "nothing was drawn";
}

TEST(AsyncOperationLocker, ReleasesWhenTheLastOperationEnds)
{
    Application application;
    AsyncOperationLocker locker;
    const Task<> early = locker.WaitUnlockAsync();
    EXPECT_FALSE(early.IsDone()) << "busy until something has run";

    locker.Lock();
    const Task<> late = locker.WaitUnlockAsync();
    locker.Lock();
    locker.Unlock();
    application.Step(1);
    EXPECT_FALSE(early.IsDone() || late.IsDone());

    // Whoever is let through may lock again at once.
    const Task<> next = [locker = &locker](this auto) -> Task<> {
        // The lambda itself is gone by the time this resumes. Its this parameter is taken by
        // value, so the coroutine holds its own copy of the captured pointer.
        co_await locker->WaitUnlockAsync();
        locker->Lock();
    }();
    // The count falls to 0 here, and the three waiters are let through before Unlock returns. The
    // third locks again on its way, which blocks later callers but not those already released.
    locker.Unlock();
    EXPECT_TRUE(early.IsDone() && late.IsDone() && next.IsDone());

    const Task<> again = locker.WaitUnlockAsync();
    EXPECT_FALSE(again.IsDone());
    locker.Unlock();
    EXPECT_TRUE(again.IsDone() && locker.WaitUnlockAsync().IsDone());
}

TEST(TimeValues, NextTimeOfDayIsTodayOrTomorrow)
{
    using namespace std::chrono;
    Application application;
    const LocalTime today = LocalTime() + days(730'000);
    Clock::Current().SetUtcTicks(ToUtc(today + hours(12)).time_since_epoch().count());

    EXPECT_EQ((DailyTimeData{18, 30, 5}.GetNext()), today + hours(18) + minutes(30) + seconds(5));
    EXPECT_EQ((DailyTimeData{12, 0, 0}.GetNext()), today + hours(12)) << "now counts";
    // A second too late for today, so this is tomorrow at 11:59:59.
    EXPECT_EQ((DailyTimeData{11, 59, 59}.GetNext()), today + days(2) - hours(12) - seconds(1));
    EXPECT_EQ((TimeSpanData{1, 30, 90, 0}.ToTimeSpan()), days(2) + hours(7) + minutes(30));
    constexpr int most = std::numeric_limits<int>::max();
    // Sums too great for a TimeSpan stop at the last whole second instead of overflowing, in both
    // directions.
    EXPECT_EQ((TimeSpanData{most, most, most, most}.ToTimeSpan()), floor<seconds>(LastTick));
    EXPECT_EQ((TimeSpanData{-most}.ToTimeSpan()), -floor<seconds>(LastTick));
}

TEST(TransformUtils, FindsTheNearestOfAName)
{
    const Application application;
    const Scene scene = Scenes::Current().Active();
    SceneObject& top = scene.Create("Tank");
    SceneObject& turret = scene.Create("Turret", top);
    // Made before the direct flag and lying deeper, so a depth-first search would return this one.
    SceneObject& inner = scene.Create("Flag", turret);
    const SceneObject& direct = scene.Create("Flag", top);
    scene.Create("Mast", inner).SetActive(false);

    EXPECT_EQ(TransformUtils::FindRecursively(&top.GetTransform(), "Flag"), &direct.GetTransform());
    const Transform* mast = TransformUtils::FindRecursively(&top.GetTransform(), "Mast");
    EXPECT_EQ(TransformUtils::GetFullPath(mast), "Tank/Turret/Flag/Mast");
    EXPECT_EQ(TransformUtils::FindRecursively(&top.GetTransform(), ""), nullptr);
    EXPECT_EQ(TransformUtils::FindRecursively(nullptr, "Flag"), nullptr);
    EXPECT_EQ(TransformUtils::GetFullPath(nullptr), "<null>");
}

TEST(AdaptiveCanvasScaler, FollowsTheShapeOfTheWindow)
{
    Application application({{"size", "900x1600"}});
    SceneObject& object = Scenes::Current().Active().Create("Screen");
    object.Add<RectTransform>();
    Canvas& canvas = object.Add<Canvas>();
    AdaptiveCanvasScaler& scaler = object.Add<AdaptiveCanvasScaler>();
    // Between the two ratios the match grows in a straight line: 1200 / 1600 = 0.75 lies halfway
    // from 0.5 to 1 and gives 0.5. Outside them it stays at 0 or 1.
    scaler.MatchWidthMinAspectRatio = 0.5f;
    scaler.MatchHeightMaxAspectRatio = 1;

    const struct
    {
        int Width;
        float Match;
    } cases[] = {{700, 0}, {1200, 0.5f}, {1600, 1}, {2400, 1}};

    for (const auto& [width, match] : cases)
    {
        application.Display().Resize(width, 1600);
        application.Step(0.1);
        EXPECT_FLOAT_EQ(canvas.MatchHeight, match) << width;
    }
}

TEST(MathUtils, RotationsAreDampedToTheirTarget)
{
    Quaternion rotation = AngleAxis(10, Axis::Up);
    const Quaternion target = AngleAxis(200, Axis::Up);
    float speed = 0, before = Angle(rotation, target);
    for (int i = 0; i < 200; i++)
    {
        rotation = SmoothDampQuaternion(rotation, target, speed, 0.1f, 0.02f);
        const float now = Angle(rotation, target);
        // Coming no further away in any step rules out swinging past the target; the small slack
        // is for rounding.
        EXPECT_LE(now, before + 1e-3f);
        before = now;
    }
    EXPECT_LT(before, 0.1f);
}

TEST(ConfigAsset, IsCalledLikeItsFileUnlessItSaysOtherwise)
{
    const auto scout = std::make_shared<ConfigAsset>("Scout");
    EXPECT_EQ(scout->Id(), "Scout");
    scout->SetId("vehicle_1");
    EXPECT_EQ(scout->Id(), "vehicle_1");

    EXPECT_TRUE(ConfigsAsset<ConfigAsset>::ValidateConfigs({scout}));
    EXPECT_FALSE(ConfigsAsset<ConfigAsset>::ValidateConfigs({scout, nullptr}));
}

} // namespace

} // namespace KV
