/*
 * Does the arithmetic behind the engine's numbers, directions, rotations, matrices, boxes and
 * colours. Angles arrive and leave as degrees and become radians only around the trigonometry.
 * Directions too short to use become zero vectors in NormalizeOrZero, and the rotation builders
 * test for exactly that zero before they go on. Matrix inverses, determinants and projections are
 * left to glm, by way of a bitwise cast. Nothing here keeps state; the velocity of SmoothDamp
 * belongs to the caller.
 */
#include "engine/core/Math.h"

#include "engine/core/Errors.h"

#include <bit>
#include <cmath>
#include <glm/ext/matrix_clip_space.hpp>
#include <glm/matrix.hpp>

namespace Engine
{

namespace
{

constexpr float ShortestLength = 1e-5f;

// The casts below reinterpret the bits, so both types must stay four columns of four floats; this
// checks the size only.
static_assert(sizeof(Matrix4) == sizeof(glm::mat4));

glm::mat4 ToGlm(const Matrix4& m)
{
    return std::bit_cast<glm::mat4>(m);
}

Matrix4 FromGlm(const glm::mat4& m)
{
    return std::bit_cast<Matrix4>(m);
}

/// Any direction at right angles to a unit vector.
Vec3 Perpendicular(Vec3 unit)
{
    // Crossing with a nearly parallel axis would give almost no length, so steep vectors are
    // crossed with Right instead of Up.
    const Vec3 other = std::abs(unit.y) < 0.9f ? Axis::Up : Axis::Right;
    return NormalizeOrZero(Cross(other, unit));
}

/// The turn that brings the world's axes to these three, computed from its largest component.
Quaternion FromAxes(Vec3 right, Vec3 up, Vec3 forward)
{
    // The differences are 4wx, 4wy and 4wz, the sums 4xy, 4xz and 4yz. Each case below is thus the
    // quaternion times four times one of its components, chosen to be well away from zero, and
    // Normalize takes the factor out. A half turn about Up has the diagonal -1, 1, -1 and takes
    // the third case: (0, 4, 0, 0) becomes (0, 1, 0, 0).
    const float x = up.z - forward.y, y = forward.x - right.z, z = right.y - up.x;
    const float xy = right.y + up.x, xz = right.z + forward.x, yz = up.z + forward.y;
    if (right.x + up.y + forward.z > 0) return Normalize({x, y, z, 1 + right.x + up.y + forward.z});
    if (right.x >= up.y && right.x >= forward.z) return Normalize({1 + right.x - up.y - forward.z, xy, xz, x});
    if (up.y >= forward.z) return Normalize({xy, 1 + up.y - right.x - forward.z, yz, y});
    return Normalize({xz, yz, 1 + forward.z - right.x - up.y, z});
}

/// From 0 up to, but without, 360.
float FullCircle(double radians)
{
    float degrees = static_cast<float>(std::remainder(radians * 180 / std::numbers::pi, 360));
    if (degrees < 0) degrees += 360;
    // A tiny negative angle plus 360 rounds to 360 itself and must become 0; abs turns -0 into 0.
    return degrees < 360 ? std::abs(degrees) : 0;
}

} // namespace

bool Approximately(float a, float b)
{
    const float largest = std::max(std::abs(a), std::abs(b));
    // The tolerance grows with the larger value, about 0.001 at 1000; the second term keeps it
    // above zero near zero.
    return std::abs(b - a) < std::max(1e-6f * largest, 8 * std::numeric_limits<float>::denorm_min());
}

double RoundHalfEven(double value)
{
    // Follows the current rounding mode, which is half to even by default: 2.5 gives 2, 3.5 gives
    // 4.
    return std::nearbyint(value);
}

double RoundHalfAway(double value)
{
    return std::round(value);
}

int ToInt32(double value)
{
    constexpr double smallest = std::numeric_limits<int>::min(), largest = std::numeric_limits<int>::max();
    // Casting NaN or a value outside int's range is undefined, so both are dealt with before the
    // cast.
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp(value, smallest, largest));
}

void ThrowOverflow()
{
    throw OverflowError("Arithmetic operation resulted in an overflow.");
}

float SmoothDamp(float now, float target, float& velocity, float time, float dt, float topSpeed)
{
    // Written as a negation so that a NaN step also changes nothing.
    if (!(dt > 0)) return now;
    time = std::max(time, 1e-4f);

    float away = now - target;
    const float distance = std::abs(away), reach = topSpeed * time;
    // Limits speed by pulling the goal closer: with a top speed of 10 and a time of 0.5, the
    // spring sees at most 5 units.
    if (distance > reach) away = away * (reach / distance);

    // The exact solution of the damped spring, not a step-by-step estimate, so a long dt can't
    // make it swing out of control.
    const float stiffness = 2 / time, rest = std::exp(-stiffness * dt);
    const float push = (velocity + away * stiffness) * dt;
    const float next = now - away + (away + push) * rest;
    // Not negative when next has reached or passed the target, or when now was already there. From
    // 0 to 10 with next at 10.5 the product is 5, so it stops at 10.
    if ((target - now) * (next - target) >= 0)
    {
        velocity = 0;
        return target;
    }
    velocity = (velocity - push * stiffness) * rest;
    return next;
}

float SmoothDampAngle(float now, float target, float& velocity, float time, float dt, float topSpeed)
{
    // The result isn't wrapped: from 350 towards 10 the goal is 370.
    return SmoothDamp(now, now + DeltaAngle(now, target), velocity, time, dt, topSpeed);
}

float DeltaAngle(float from, float to)
{
    // The remainder lies in [-180, 180]: from 350 to 10, -340 becomes 20. The next line folds the
    // lower end into the upper.
    const float delta = std::remainder(to - from, 360.f);
    return delta == -180 ? 180 : delta;
}

Vec2 NormalizeOrZero(Vec2 v)
{
    const float length = Length(v);
    return length > ShortestLength ? v / length : Vec2();
}

Vec3 NormalizeOrZero(Vec3 v)
{
    const float length = Length(v);
    return length > ShortestLength ? v / length : Vec3();
}

float Angle(Vec3 a, Vec3 b)
{
    const float lengths = std::sqrt(SquaredLength(a) * SquaredLength(b));
    // Rounding can push the cosine just past 1, where acos gives NaN.
    return lengths < 1e-15f ? 0 : ToDegrees(std::acos(std::clamp(Dot(a, b) / lengths, -1.f, 1.f)));
}

float SignedAngle(Vec3 a, Vec3 b, Vec3 axis)
{
    return Dot(axis, Cross(a, b)) < 0 ? -Angle(a, b) : Angle(a, b);
}

Vec3 ProjectOnPlane(Vec3 v, Vec3 normal)
{
    const float squared = SquaredLength(normal);
    // Dividing by the squared length spares the normal from having to be a unit vector.
    return squared < std::numeric_limits<float>::min() ? v : v - normal * (Dot(v, normal) / squared);
}

Vec3 RotateTowards(Vec3 v, Vec3 to, float degrees)
{
    const Vec3 from = NormalizeOrZero(v), goal = NormalizeOrZero(to);
    if (goal == Vec3()) return v;
    const Vec3 normal = Cross(from, goal);
    // atan2 stays accurate near 0 and 180 degrees, where acos loses digits. Once within reach, the
    // goal is returned directly, without overshoot.
    if (degrees >= ToDegrees(std::atan2(Length(normal), Dot(from, goal)))) return goal * Length(v);
    Vec3 axis = NormalizeOrZero(normal);
    // Opposite directions have no cross product to turn about.
    if (axis == Vec3()) axis = Perpendicular(from);
    return AngleAxis(degrees, axis) * v;
}

Quaternion Normalize(Quaternion q)
{
    const float length = std::sqrt(Dot(q, q));
    return length > 0 ? Quaternion{q.x / length, q.y / length, q.z / length, q.w / length} : Quaternion();
}

Quaternion AngleAxis(float degrees, Vec3 axis)
{
    const Vec3 unit = NormalizeOrZero(axis);
    if (unit == Vec3()) return {};
    const float half = ToRadians(degrees) / 2;
    const Vec3 part = unit * std::sin(half);
    return {part.x, part.y, part.z, std::cos(half)};
}

Quaternion FromEuler(Vec3 degrees)
{
    return AngleAxis(degrees.y, Axis::Up) * AngleAxis(degrees.x, Axis::Right) * AngleAxis(degrees.z, Axis::Forward);
}

Vec3 ToEuler(Quaternion q)
{
    const double x = q.x, y = q.y, z = q.z, w = q.w;
    // The sine of the x angle. As asin covers only -90 to 90, x comes out in [0, 90] or [270,
    // 360): -30 reads 330.
    const double sine = std::clamp(2 * (w * x - y * z), -1., 1.);

    // Looking straight up or down, the other two turn about the same axis: all of it counts as y.
    if (std::abs(sine) > 0.999999)
        return {FullCircle(std::asin(sine)), FullCircle(std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z))), 0};

    return {FullCircle(std::asin(sine)), FullCircle(std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y))),
            FullCircle(std::atan2(2 * (x * y + w * z), 1 - 2 * (x * x + z * z)))};
}

Quaternion LookRotation(Vec3 forward, Vec3 up)
{
    const Vec3 ahead = NormalizeOrZero(forward);
    if (ahead == Vec3()) return {};
    Vec3 right;
    // The first candidate not parallel to ahead wins. Up and Forward can't both be parallel to it,
    // so right is found.
    for (const Vec3 candidate : {NormalizeOrZero(up), Axis::Up, Axis::Forward})
        if (right == Vec3()) right = NormalizeOrZero(Cross(candidate, ahead));
    return FromAxes(right, Cross(ahead, right), ahead);
}

Quaternion FromToRotation(Vec3 from, Vec3 to)
{
    const Vec3 start = NormalizeOrZero(from), end = NormalizeOrZero(to);
    if (start == Vec3() || end == Vec3()) return {};
    const float cosine = Dot(start, end);
    // For opposite directions the formula below shrinks to nearly zero in all four parts and would
    // lose the axis.
    if (cosine < -0.999999f) return AngleAxis(180, Perpendicular(start));
    const Vec3 axis = Cross(start, end);
    // Adding 1 to the cosine halves the angle once normalized: Forward to Right gives (0, 1, 0,
    // 1), which is 90 degrees about Up.
    return Normalize({axis.x, axis.y, axis.z, 1 + cosine});
}

float Angle(Quaternion a, Quaternion b)
{
    // q and -q are the same turn, hence abs. The dot product is the cosine of half the angle,
    // hence the doubling below.
    const float cosine = std::min(std::abs(Dot(a, b)), 1.f);
    return cosine > 0.999999f ? 0 : ToDegrees(2 * std::acos(cosine));
}

Quaternion Slerp(Quaternion a, Quaternion b, float t)
{
    return SlerpUnclamped(a, b, Clamp01(t));
}

Quaternion SlerpUnclamped(Quaternion a, Quaternion b, float t)
{
    float cosine = Dot(a, b);
    // Flipping b's sign where needed takes the short way round.
    const float side = cosine < 0 ? -1 : 1;
    cosine *= side;
    float partA = 1 - t, partB = t;
    // For nearly equal rotations the sine approaches 0, so the plain linear weights stay.
    if (cosine < 0.9999f)
    {
        const float angle = std::acos(cosine), sine = std::sin(angle);
        partA = std::sin(partA * angle) / sine;
        partB = std::sin(partB * angle) / sine;
    }
    partB *= side;
    return Normalize(
        {a.x * partA + b.x * partB, a.y * partA + b.y * partB, a.z * partA + b.z * partB, a.w * partA + b.w * partB});
}

Matrix4 PlacementMatrix(Vec3 position, Quaternion rotation, Vec3 scale)
{
    // Each column is where an axis ends up; its last part, 0 or 1, decides whether the position
    // applies.
    return {{{rotation * Axis::Right * scale.x, 0},
             {rotation * Axis::Up * scale.y, 0},
             {rotation * Axis::Forward * scale.z, 0},
             {position, 1}}};
}

Matrix4 Inverse(const Matrix4& m)
{
    return FromGlm(glm::inverse(ToGlm(m)));
}

Matrix4 Transpose(const Matrix4& m)
{
    return FromGlm(glm::transpose(ToGlm(m)));
}

float Determinant(const Matrix4& m)
{
    return glm::determinant(ToGlm(m));
}

Matrix4 PerspectiveMatrix(float degrees, float aspect, float nearClip, float farClip)
{
    return FromGlm(glm::perspectiveLH_NO(ToRadians(degrees), aspect, nearClip, farClip));
}

Matrix4 OrthographicMatrix(float left, float right, float bottom, float top, float nearClip, float farClip)
{
    return FromGlm(glm::orthoLH_NO(left, right, bottom, top, nearClip, farClip));
}

Box TransformBox(const Matrix4& m, const Box& box)
{
    // The infinite-like limits of Nothing() would overflow in Size().
    if (box.IsNothing()) return box;
    const Vec3 half = box.Size() / 2;
    // Absolute values add up the farthest reach of all corners: half sizes of 1 turned 45 degrees
    // about Up reach about 1.414 along x.
    const Vec3 reach = Abs(m[0].XYZ()) * half.x + Abs(m[1].XYZ()) * half.y + Abs(m[2].XYZ()) * half.z;
    const Vec3 center = TransformPoint(m, box.Center());
    return {center - reach, center + reach};
}

Color32 ToColor32(Color color)
{
    // 0.5 becomes 127.5 and then 128, the even neighbour; NaN ends as 0.
    const auto byte = [](float part) { return static_cast<std::uint8_t>(ToInt32(RoundHalfEven(Clamp01(part) * 255))); };
    return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

Color ToColor(Color32 color)
{
    return {color.r / 255.f, color.g / 255.f, color.b / 255.f, color.a / 255.f};
}

} // namespace Engine
