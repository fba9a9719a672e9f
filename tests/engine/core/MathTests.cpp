/*
 * Checks the vector, rotation, matrix, box and number functions against values that can be worked
 * out by hand. Directions follow a left-handed system with x to the right, y up and z forward, and
 * angles are in degrees. Much of the weight lies on input without a natural answer, such as zero
 * vectors, opposite directions, NaN and numbers out of range, for which the functions promise a
 * fixed result. Rotations are mostly compared by what they do to a vector, since two quaternions
 * of opposite sign mean the same turn.
 */
#include "engine/core/Errors.h"
#include "engine/core/Math.h"

#include <gtest/gtest.h>

namespace Engine
{

// Has to stand in the namespace of Vec3, outside the unnamed one, because GoogleTest finds it by
// the type of its argument.
void PrintTo(Vec3 v, std::ostream* out)
{
    *out << "(" << v.x << ", " << v.y << ", " << v.z << ")";
}

namespace
{

constexpr float NaN = std::numeric_limits<float>::quiet_NaN(), Infinity = std::numeric_limits<float>::infinity();

// If a coordinate is NaN, the comparison is false and the check fails, so a broken result can't
// pass.
testing::AssertionResult Near(Vec3 actual, Vec3 expected, float tolerance = 1e-4f)
{
    if (Distance(actual, expected) <= tolerance) return testing::AssertionSuccess();
    return testing::AssertionFailure() << testing::PrintToString(actual) << " instead of "
                                       << testing::PrintToString(expected);
}

TEST(Math, TurnsAreLeftHanded)
{
    EXPECT_TRUE(Near(AngleAxis(90, Axis::Up) * Axis::Forward, Axis::Right));
    EXPECT_TRUE(Near(AngleAxis(90, Axis::Right) * Axis::Up, Axis::Forward));
    EXPECT_FLOAT_EQ(SignedAngle(Axis::Forward, Axis::Right, Axis::Up), 90);
    EXPECT_FLOAT_EQ(SignedAngle(Axis::Right, Axis::Forward, Axis::Up), -90);
    // The roll of 45 comes first and leaves Forward where it is, then the pitch of 30 about Right,
    // then the yaw of 60 about Up.
    EXPECT_TRUE(Near(FromEuler({30, 60, 45}) * Axis::Forward,
                     AngleAxis(60, Axis::Up) * (AngleAxis(30, Axis::Right) * Axis::Forward)));
}

TEST(Math, EulerAnglesReadBack)
{
    // Angles read back between 0 and 360, so 350 doesn't return as -10. At a pitch of 90 or 270
    // yaw and roll turn about the same line, so these rows have no roll.
    const Vec3 cases[] = {{0, 0, 0},   {10, 20, 30},  {350, 359, 1}, {30, 200, 300},
                          {90, 40, 0}, {270, 123, 0}, {0, 180, 0},   {89.9f, 10, 350}};
    for (const Vec3 angles : cases)
        EXPECT_TRUE(Near(ToEuler(FromEuler(angles)), angles, 0.05f));
    // Looking straight down, roll can't be told from yaw and is folded into it: 40 - 15 = 25.
    EXPECT_TRUE(Near(ToEuler(FromEuler({90, 40, 15})), {90, 25, 0}, 0.05f));
}

TEST(Math, LookRotationAlwaysHasAnAnswer)
{
    // An Up that is zero or parallel to Forward gives no direction, so another one steps in: the
    // world's up, or z if Forward is itself vertical.
    struct
    {
        Vec3 Forward, Up, ExpectedUp;
    } cases[] = {
        {{0, 0, 2}, {0, 3, 0}, {0, 1, 0}},  {{1, 0, 0}, {0, 0, 0}, {0, 1, 0}},  {{-1, 0, 0}, {5, 0, 0}, {0, 1, 0}},
        {{0, 1, 0}, {0, 1, 0}, {0, 0, 1}},  {{0, -4, 0}, {0, 1, 0}, {0, 0, 1}}, {{0, 0, -1}, {0, -1, 0}, {0, -1, 0}},
        {{0, 0, -1}, {1, 0, 0}, {1, 0, 0}}, {{0, 0, -1}, {0, 1, 0}, {0, 1, 0}},
    };

    for (const auto& [forward, up, expectedUp] : cases)
    {
        const Quaternion rotation = LookRotation(forward, up);
        EXPECT_TRUE(Near(rotation * Axis::Forward, NormalizeOrZero(forward)));
        EXPECT_TRUE(Near(rotation * Axis::Up, expectedUp));
    }
    EXPECT_EQ(LookRotation({0, 0, 0}), Quaternion());
}

TEST(Math, DirectionsTurnIntoEachOther)
{
    // Each direction has its opposite in the list. For such a pair the cross product is zero and
    // doesn't yield an axis, yet the turn still has to arrive.
    const Vec3 directions[] = {{0, 0, 1}, {0, 0, -1}, {0, 1, 0},  {0, -1, 0},
                               {1, 0, 0}, {-3, 0, 0}, {1, 2, -3}, {-1, -2, 3}};
    for (const Vec3 from : directions)
        for (const Vec3 to : directions)
        {
            EXPECT_TRUE(Near(FromToRotation(from, to) * NormalizeOrZero(from), NormalizeOrZero(to)));
            const Vec3 turned = RotateTowards(from, to, 30);
            EXPECT_NEAR(Length(turned), Length(from), 1e-4);
            // The turn stops at its target: opposite directions are left 150 degrees apart, and
            // those closer than 30 end at 0.
            EXPECT_NEAR(Angle(turned, to), std::max(Angle(from, to) - 30, 0.f), 0.05);
        }
    EXPECT_EQ(FromToRotation({0, 0, 0}, {1, 0, 0}), Quaternion());
    EXPECT_EQ(RotateTowards({0, 0, 2}, {0, 0, 0}, 30), Vec3(0, 0, 2));
    // A length of 0.00001 already counts as zero, so noise isn't blown up into a direction.
    EXPECT_EQ(NormalizeOrZero(Vec3(1e-5f, 0, 0)), Vec3());
    EXPECT_EQ(NormalizeOrZero(Vec3(NaN, 0, 0)), Vec3());
    EXPECT_EQ(Angle(Vec3(), Axis::Up), 0);
    EXPECT_EQ(ProjectOnPlane({1, 2, 3}, {0, 0, 0}), Vec3(1, 2, 3));
    EXPECT_EQ(ProjectOnPlane({1, 2, 3}, {0, 5, 0}), Vec3(1, 0, 3));
}

TEST(Math, SlerpTakesTheShortWayAndClamps)
{
    const Quaternion a = AngleAxis(10, Axis::Up), b = AngleAxis(80, Axis::Up);
    // The same rotation as b with all signs turned. Blending the raw numbers would go the long way
    // round; the short way gives 45, halfway between 10 and 80.
    const Quaternion same{-b.x, -b.y, -b.z, -b.w};
    EXPECT_NEAR(Angle(Slerp(a, same, 0.5f), AngleAxis(45, Axis::Up)), 0, 0.1);
    EXPECT_NEAR(Angle(Slerp(a, b, 7), b), 0, 0.1);
    // Unclamped, 2 goes on past b: 10 + 2 * 70 = 150.
    EXPECT_NEAR(Angle(SlerpUnclamped(a, b, 2), AngleAxis(150, Axis::Up)), 0, 0.1);
    EXPECT_NEAR(Angle(a, b), 70, 1e-3);
}

TEST(Math, SmoothDampNeverOvershoots)
{
    for (const float dt : {1e-4f, 0.016f, 0.1f, 3.f, 1e6f})
    {
        // The starting speed of 100 would carry the value far past 10 in the longer steps if
        // nothing held it back.
        float value = 0, velocity = 100;
        for (int step = 0; step < 200; step++)
        {
            const float next = SmoothDamp(value, 10, velocity, 0.3f, dt);
            EXPECT_GE(next, value) << dt;
            EXPECT_LE(next, 10) << dt;
            value = next;
        }
        // With the smallest step, 200 steps cover only 0.02 seconds, too little to arrive with a
        // smoothing time of 0.3.
        if (dt > 0.01f) EXPECT_NEAR(value, 10, 1e-3);
    }

    float velocity = 3;
    // A step without time has to leave value and velocity alone; a speed worked out as distance
    // over time would divide by zero.
    EXPECT_EQ(SmoothDamp(2, 10, velocity, 0.3f, 0), 2);
    EXPECT_EQ(velocity, 3);
    velocity = 0;
    // A top speed of 5 for 0.1 seconds allows at most 0.5.
    EXPECT_LE(SmoothDamp(0, 1000, velocity, 1, 0.1f, 5), 0.5f);
    velocity = 0;
    // From 10 to 350 the short way leads down through 0, so the angle has to fall.
    EXPECT_LT(SmoothDampAngle(10, 350, velocity, 0.3f, 0.1f), 10);
}

TEST(Math, RoundsAndSaturates)
{
    // The fourth value is the largest double below 0.5; adding 0.5 and cutting would wrongly give
    // 1. NaN becomes 0, and numbers too large for an int stop at its ends.
    struct
    {
        double Value;
        int Truncated, HalfEven, HalfAway;
    } cases[] = {
        {2.5, 2, 2, 3},
        {-2.5, -2, -2, -3},
        {3.5, 3, 4, 4},
        {0.49999999999999994, 0, 0, 0},
        {NaN, 0, 0, 0},
        {1e20, INT_MAX, INT_MAX, INT_MAX},
        {-Infinity, INT_MIN, INT_MIN, INT_MIN},
    };

    for (const auto& [value, truncated, halfEven, halfAway] : cases)
    {
        EXPECT_EQ(ToInt32(value), truncated) << value;
        EXPECT_EQ(ToInt32(RoundHalfEven(value)), halfEven) << value;
        EXPECT_EQ(ToInt32(RoundHalfAway(value)), halfAway) << value;
    }
    EXPECT_EQ(CheckedAdd(INT_MAX, -1), INT_MAX - 1);
    EXPECT_THROW(CheckedAdd(INT_MAX, 1), OverflowError);
    // 2^62 * 2 is 2^63, one more than the largest 64-bit integer.
    EXPECT_THROW(CheckedMultiply(std::int64_t{1} << 62, 2), OverflowError);
    EXPECT_EQ(SaturatingAdd(INT_MAX, 5), INT_MAX);
    EXPECT_EQ(SaturatingAdd(INT_MIN, -5), INT_MIN);
    // 0.5 * 255 = 127.5 rounds to 128.
    EXPECT_EQ(ToColor32({0.5f, -1, 7, NaN}), (Color32{128, 0, 255, 0}));
}

TEST(Math, ComparesAndInterpolates)
{
    // The tolerance grows with the numbers: 0.5 is little beside a million, while 0.00001 is too
    // much beside 1. Next to zero there is no fixed allowance, so even 1e-20 differs from it.
    EXPECT_TRUE(Approximately(1e6f, 1e6f + 0.5f));
    EXPECT_FALSE(Approximately(1.f, 1.00001f));
    EXPECT_TRUE(Approximately(0.f, 0.f));
    EXPECT_FALSE(Approximately(0.f, 1e-20f));
    EXPECT_TRUE(Approximately(Vec3(1, 2, 3), Vec3(1, 2, 3.000005f)));
    EXPECT_EQ(Lerp(Vec2(0, 10), Vec2(10, 20), 3), Vec2(10, 20));
    EXPECT_EQ(LerpUnclamped(0.f, 10.f, 1.5f), 15);
    // A range without length gives 0 instead of a division by zero.
    EXPECT_EQ(InverseLerp(3, 3, 9), 0);
    EXPECT_EQ(InverseLerp(10, 0, 2.5f), 0.75f);
    EXPECT_EQ(DeltaAngle(350, 10), 20);
    EXPECT_EQ(DeltaAngle(0, 540), 180);
}

TEST(Math, MatricesPlaceAndProject)
{
    // Scale comes first, then the turn, then the move: (0, 0, 1) becomes (0, 0, 2), then (2, 0,
    // 0), then (12, 0, 0). Directions leave out the move.
    const Matrix4 placement = PlacementMatrix({10, 0, 0}, AngleAxis(90, Axis::Up), {1, 1, 2});
    EXPECT_TRUE(Near(TransformPoint(placement, {0, 0, 1}), {12, 0, 0}));
    EXPECT_TRUE(Near(TransformDirection(placement, {0, 1, 0}), {0, 1, 0}));
    EXPECT_TRUE(Near(TransformPoint(Inverse(placement) * placement, {1, 2, 3}), {1, 2, 3}));
    // Mirroring one axis makes the determinant negative.
    EXPECT_LT(Determinant(PlacementMatrix({}, {}, {-1, 1, 1})), 0);

    const Matrix4 projection = PerspectiveMatrix(90, 1, 1, 100);
    // At 90 degrees the view is as high as it is deep on either side of its middle, so (1, 1, 1)
    // is a corner of the near plane. After the division by w, depth runs from -1 at the near plane
    // to 1 at the far one.
    const Vec4 near = projection * Vec4(1, 1, 1, 1), far = projection * Vec4(0, 0, 100, 1);
    EXPECT_TRUE(Near(near.XYZ() / near.w, {1, 1, -1}));
    EXPECT_TRUE(Near(far.XYZ() / far.w, {0, 0, 1}));
}

TEST(Math, BoxesGatherAndMeet)
{
    // Starts as a box that meets nothing, so the first point gathered sets both corners and no
    // origin slips in.
    Box box = Box::Nothing();
    EXPECT_TRUE(box.IsNothing());
    EXPECT_FALSE(box.Intersects(Box::Around({}, Vec3(2))));
    box.Encapsulate({1, 2, 3});
    box.Encapsulate({-1, 0, 3});
    EXPECT_EQ(box.Center(), Vec3(0, 1, 3));
    EXPECT_EQ(box.Size(), Vec3(2, 2, 0));
    EXPECT_TRUE(box.Contains({1, 1, 3}));
    EXPECT_FALSE(box.Contains({1, 1, NaN}));
    // Boxes that merely touch, here at x = 1 and y = 2, count as meeting. The next one starts at
    // 1.1 and misses.
    EXPECT_TRUE(box.Intersects({{1, 2, 0}, {5, 5, 5}}));
    EXPECT_FALSE(box.Intersects({{1.1f, 2, 0}, {5, 5, 5}}));

    const Box turned = TransformBox(PlacementMatrix({5, 0, 0}, AngleAxis(45, Axis::Up)), Box::Around({}, Vec3(2)));
    // The turned cube reaches as far as half the diagonal of its base, √2, and the new box is
    // widened to hold it.
    EXPECT_TRUE(Near(turned.Max, {5 + std::sqrt(2.f), 1, std::sqrt(2.f)}));
}

} // namespace
} // namespace Engine
