/*
 * Checks easing curves, animation curves, gradients and random numbers against known values. The
 * first three map a time to a value and hold their end values outside their range, so callers may
 * pass times that run over. Random is checked for repeatable sequences, for the number of raw
 * draws its methods use and for the limits of its ranges, with Feed supplying chosen draws where
 * chance wouldn't reach the edge.
 */
#include "engine/core/AnimationCurve.h"
#include "engine/core/Ease.h"
#include "engine/core/Errors.h"
#include "engine/core/Gradient.h"
#include "engine/core/Random.h"

#include <gtest/gtest.h>

namespace Engine
{

namespace
{

constexpr float Infinity = std::numeric_limits<float>::infinity();

TEST(Ease, FollowsTheKnownCurves)
{
    // Number pins the numeric value of each listed curve, so reordering the enum fails here.
    // Custom without a curve of its own runs straight.
    struct
    {
        Ease Easing;
        int Number;
        float Quarter, Half, ThreeQuarters;
    } cases[] = {
        {Ease::Linear, 0, 0.25f, 0.5f, 0.75f},
        {Ease::InSine, 1, 0.0761205f, 0.292893f, 0.617317f},
        {Ease::OutCubic, 8, 0.578125f, 0.875f, 0.984375f},
        {Ease::InOutExpo, 18, 0.015625f, 0.5f, 0.984375f},
        {Ease::OutCirc, 20, 0.661438f, 0.866025f, 0.968246f},
        {Ease::InElastic, 22, -0.00552427f, -0.0156250f, 0.0883883f},
        {Ease::InOutElastic, 24, 0.0119694f, 0.5f, 0.988031f},
        {Ease::InBack, 25, -0.0641366f, -0.0876975f, 0.182590f},
        {Ease::OutBack, 26, 0.817410f, 1.0876975f, 1.0641366f},
        {Ease::InOutBack, 27, -0.0996818f, 0.5f, 1.0996818f},
        {Ease::OutBounce, 29, 0.472656f, 0.765625f, 0.972656f},
        {Ease::Custom, 31, 0.25f, 0.5f, 0.75f},
    };

    for (const auto& [ease, number, quarter, half, threeQuarters] : cases)
    {
        EXPECT_EQ(static_cast<int>(ease), number);
        EXPECT_NEAR(Evaluate(ease, 0.25f), quarter, 1e-5) << number;
        EXPECT_NEAR(Evaluate(ease, 0.5f), half, 1e-5) << number;
        EXPECT_NEAR(Evaluate(ease, 0.75f), threeQuarters, 1e-5) << number;
    }
    // Time is clamped before any curve applies, so even those that swing past their ends give
    // exactly 0 and 1 here.
    for (int number = 0; number <= 31; number++)
    {
        EXPECT_EQ(Evaluate(static_cast<Ease>(number), -1), 0);
        EXPECT_EQ(Evaluate(static_cast<Ease>(number), 2), 1);
    }
    const AnimationCurve curve = AnimationCurve::Constant(7);
    EXPECT_EQ(Evaluate(Ease::Custom, 0.5f, &curve), 7);
}

TEST(AnimationCurve, IsSmoothSteppedOrStraight)
{
    // A key holds time, value and the slopes arriving and leaving. Slopes of zero give a soft S: a
    // quarter of the way from 10 to 20 is 10 + 10 * (3/16 - 2/64) = 11.5625. An infinite slope on
    // either side of a stretch holds the left value until the next key.
    const AnimationCurve smooth({{1, 10}, {3, 20}}), steps({{0, 1, 0, Infinity}, {1, 2}, {2, 5, -Infinity, 0}});
    // Two keys share time 1, which makes a jump: the stretch before runs towards 0.2, and at 1
    // itself the later key's 8 applies.
    const AnimationCurve straight = AnimationCurve::Straight({{0, 1}, {1, 0.2f}, {1, 8}, {3, 4}});

    struct
    {
        const AnimationCurve& Curve;
        float Time, Value;
    } cases[] = {
        {AnimationCurve(), 3, 0}, {smooth, 0, 10},   {smooth, 1, 10},     {smooth, 1.5f, 11.5625f}, {smooth, 2, 15},
        {smooth, 9, 20},          {steps, 0.99f, 1}, {steps, 1, 2},       {steps, 1.99f, 2},        {steps, 2, 5},
        {straight, 0.5f, 0.6f},   {straight, 1, 8},  {straight, 2.5f, 5}, {straight, Infinity, 4},
    };

    for (const auto& [curve, time, value] : cases)
        EXPECT_NEAR(curve.Evaluate(time), value, 1e-5) << time;
}

TEST(Gradient, BlendsColourAndOpacityApart)
{
    // Colours and opacities have their own keys. At 0.25 the colour is still that of its first key
    // at 0.5, while opacity has risen to 0.25.
    const Gradient gradient{{{0.5f, {1, 0, 0}}, {1, {0, 0, 1}}}, {{0, 0}, {1, 1}}};
    EXPECT_EQ(gradient.Evaluate(0.25f), (Color{1, 0, 0, 0.25f}));
    EXPECT_EQ(gradient.Evaluate(0.75f), (Color{0.5f, 0, 0.5f, 0.75f}));
    EXPECT_EQ(gradient.Evaluate(5), (Color{0, 0, 1, 1}));
    EXPECT_EQ(Gradient().Evaluate(0), (Color{1, 1, 1, 1}));
}

TEST(Random, RepeatsItselfForASeed)
{
    // Known outputs of SplitMix64.
    EXPECT_EQ(Random((std::uint64_t{1} << 32) | 1).Double(), 0.12603102042098713);
    EXPECT_EQ(Random(1).Double(), 0.5665615751722809);
    EXPECT_EQ(Random(1234567).Bits(), 6457827717110365317u);
}

TEST(Random, StaysInItsRangesAndDrawsAsOftenAsPromised)
{
    // The twin shares the seed and makes six raw draws a round. If the calls below used another
    // number, both would drift apart and the comparison after the loop would fail.
    Random random(7), twin(7);
    std::array<int, 6> seen{};
    Vec3 sum;
    for (int i = 0; i < 6000; i++)
    {
        seen[random.Range(0, 6)]++;
        EXPECT_LT(random.Value(), 1);
        const Vec3 direction = random.OnUnitSphere();
        EXPECT_NEAR(Length(direction), 1, 1e-5);
        EXPECT_LE(Length(random.InsideUnitDisc()), 1);
        sum += direction;
        for (int draw = 0; draw < 6; draw++)
            twin.Bits();
    }
    EXPECT_EQ(random.Bits(), twin.Bits());
    EXPECT_LT(Length(sum) / 6000, 0.05f);
    // 6000 draws over 6 numbers give 1000 each; chance strays by about 29, so 150 leaves ample
    // room.
    for (const int count : seen)
        EXPECT_NEAR(count, 1000, 150);

    // An empty or reversed range gives its lower end.
    EXPECT_EQ(random.Range(4, 4), 4);
    EXPECT_EQ(random.Range(4, 2), 4);
    // The fed numbers are used up in order. A draw of 1 would hit the upper end, which whole
    // numbers exclude and fractions include; the full int range is also wider than an int can
    // count.
    random.Feed({0.25, 1, 1, 0.5});
    EXPECT_EQ(random.Value(), 0.25f);
    EXPECT_EQ(random.Range(INT_MIN, INT_MAX), INT_MAX - 1);
    EXPECT_EQ(random.Range(-1.f, 3.f), 3);
    EXPECT_EQ(random.Range(10, 20), 15);

    // There is no current generator until one is made current.
    EXPECT_THROW(Random::Current(), InvalidOperationError);
    const Subscription use = Random::MakeCurrent(random);
    EXPECT_EQ(&Random::Current(), &random);
}

} // namespace
} // namespace Engine
