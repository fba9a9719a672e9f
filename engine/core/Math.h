#pragma once

#include "engine/core/Vector.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <numbers>

namespace Engine
{

// Angles are degrees, here and in all authored data. The world is left-handed: x right, y up, z forward. A positive
// turn looks clockwise when its axis points at you: 90 degrees about Up turns Forward to Right.

struct Axis
{
    static constexpr Vec3 Right{1, 0, 0}, Up{0, 1, 0}, Forward{0, 0, 1};
};

constexpr float ToRadians(float degrees)
{
    return degrees * (std::numbers::pi_v<float> / 180);
}

constexpr float ToDegrees(float radians)
{
    return radians * (180 / std::numbers::pi_v<float>);
}

// ---- Numbers

constexpr float Clamp01(float value)
{
    return std::clamp(value, 0.f, 1.f);
}

/// From a to b; t is clamped to [0, 1].
template <class T>
constexpr T Lerp(const T& a, const T& b, float t)
{
    return a + (b - a) * Clamp01(t);
}

/// The same beyond the ends, as motions that swing over their target need it.
template <class T>
constexpr T LerpUnclamped(const T& a, const T& b, float t)
{
    return a + (b - a) * t;
}

/// Where `value` lies between a and b, from 0 to 1; 0 for equal ends.
constexpr float InverseLerp(float a, float b, float value)
{
    return a == b ? 0 : Clamp01((value - a) / (b - a));
}

/// Equal but for the error of a few operations.
bool Approximately(float a, float b);

template <Vector V>
bool Approximately(V a, V b)
{
    return SquaredLength(a - b) < 1e-10f;
}

/// Halves go to the even neighbour, or away from zero.
double RoundHalfEven(double value);
double RoundHalfAway(double value);

/// Truncates; ends at the smallest or largest int; 0 for what is no number.
int ToInt32(double value);

[[noreturn]] void ThrowOverflow();

/// OverflowError when the result doesn't fit.
template <std::integral T>
constexpr T CheckedAdd(T a, std::type_identity_t<T> b)
{
    T sum;
    if (__builtin_add_overflow(a, b, &sum)) ThrowOverflow();
    return sum;
}

template <std::integral T>
constexpr T CheckedMultiply(T a, std::type_identity_t<T> b)
{
    T product;
    if (__builtin_mul_overflow(a, b, &product)) ThrowOverflow();
    return product;
}

/// The smallest or largest value when the sum doesn't fit.
template <std::integral T>
constexpr T SaturatingAdd(T a, std::type_identity_t<T> b)
{
    T sum;
    if (!__builtin_add_overflow(a, b, &sum)) return sum;
    return b < 0 ? std::numeric_limits<T>::min() : std::numeric_limits<T>::max();
}

/// Moves towards the target like a critically damped spring: about there after `time` seconds, never beyond. The caller
/// keeps `velocity` between the calls. Any `dt` is safe; 0 changes nothing.
float SmoothDamp(float now, float target, float& velocity, float time, float dt,
                 float topSpeed = std::numeric_limits<float>::infinity());

/// The same on the short way round the circle.
float SmoothDampAngle(float now, float target, float& velocity, float time, float dt,
                      float topSpeed = std::numeric_limits<float>::infinity());

/// The short way from one angle to the other, in (-180, 180].
float DeltaAngle(float from, float to);

// ---- Directions

/// Zero when the length is at most 1e-5.
Vec2 NormalizeOrZero(Vec2 v);
Vec3 NormalizeOrZero(Vec3 v);

/// From 0 to 180; 0 when one of them has no length to speak of.
float Angle(Vec3 a, Vec3 b);

/// Positive when the short turn from a to b is a positive one about `axis`.
float SignedAngle(Vec3 a, Vec3 b, Vec3 axis);

/// The part of v that lies in the plane; v itself for a zero normal.
Vec3 ProjectOnPlane(Vec3 v, Vec3 normal);

/// Turns v by at most that angle and keeps its length. For opposite directions any way round is right.
Vec3 RotateTowards(Vec3 v, Vec3 to, float degrees);

// ---- Rotations

/// A turn in space; none unless told otherwise. `a * b` turns by b first, `q * v` turns a direction.
struct Quaternion
{
    float x = 0, y = 0, z = 0, w = 1;

    bool operator==(const Quaternion&) const = default;
};

constexpr Quaternion operator*(Quaternion a, Quaternion b)
{
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

constexpr Vec3 operator*(Quaternion q, Vec3 v)
{
    const Vec3 axis{q.x, q.y, q.z}, turned = Cross(axis, v);
    return v + (turned * q.w + Cross(axis, turned)) * 2;
}

constexpr float Dot(Quaternion a, Quaternion b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}

/// The turn back.
constexpr Quaternion Inverse(Quaternion q)
{
    return {-q.x, -q.y, -q.z, q.w};
}

/// Takes out what many multiplications have added to the length; no rotation for a zero quaternion.
Quaternion Normalize(Quaternion q);

/// No rotation for a zero axis.
Quaternion AngleAxis(float degrees, Vec3 axis);

/// Turns about z, then x, then y, all three the world's axes.
Quaternion FromEuler(Vec3 degrees);

/// The angles for FromEuler, each in [0, 360).
Vec3 ToEuler(Quaternion q);

/// Turns Forward to `forward`, with Up as near to `up` as possible. A zero or parallel `up` falls back to the world's
/// up, then to its forward; a zero `forward` gives no rotation.
Quaternion LookRotation(Vec3 forward, Vec3 up = Axis::Up);

/// The shortest turn from one direction to the other; for opposite ones about any perpendicular axis.
Quaternion FromToRotation(Vec3 from, Vec3 to);

/// The angle of the turn from a to b, from 0 to 180.
float Angle(Quaternion a, Quaternion b);

/// The short way from a to b at even speed; t is clamped to [0, 1].
Quaternion Slerp(Quaternion a, Quaternion b, float t);
Quaternion SlerpUnclamped(Quaternion a, Quaternion b, float t);

/// Where something is and which way it faces.
struct Pose
{
    Vec3 Position;
    Quaternion Rotation;

    bool operator==(const Pose&) const = default;
};

// ---- Matrices

/// Four columns, as shaders take them; changes nothing unless told otherwise. `a * b` applies b first.
struct Matrix4
{
    Vec4 Columns[4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    constexpr Vec4& operator[](int column) { return Columns[column]; }

    constexpr const Vec4& operator[](int column) const { return Columns[column]; }

    bool operator==(const Matrix4&) const = default;
};

constexpr Vec4 operator*(const Matrix4& m, Vec4 v)
{
    return m[0] * v.x + m[1] * v.y + m[2] * v.z + m[3] * v.w;
}

constexpr Matrix4 operator*(const Matrix4& a, const Matrix4& b)
{
    return {{a * b[0], a * b[1], a * b[2], a * b[3]}};
}

/// Scales, then turns, then moves.
Matrix4 PlacementMatrix(Vec3 position, Quaternion rotation, Vec3 scale = Vec3(1));

constexpr Vec3 TransformPoint(const Matrix4& m, Vec3 point)
{
    return (m * Vec4(point, 1)).XYZ();
}

constexpr Vec3 TransformDirection(const Matrix4& m, Vec3 direction)
{
    return (m * Vec4(direction, 0)).XYZ();
}

/// Full of infinities and worse when the matrix flattens space: ask for the determinant where that can happen.
Matrix4 Inverse(const Matrix4& m);
Matrix4 Transpose(const Matrix4& m);
float Determinant(const Matrix4& m); // negative: it mirrors

/// To clip space as OpenGL has it, depth from -1 to 1. The vertical angle of view; `aspect` is width by height.
Matrix4 PerspectiveMatrix(float degrees, float aspect, float nearClip, float farClip);
Matrix4 OrthographicMatrix(float left, float right, float bottom, float top, float nearClip, float farClip);

// ---- Boxes

/// A box along the axes, both ends included. A default one is the point zero; start from Nothing() to gather points.
template <class V>
struct BoxOf
{
    V Min, Max;

    static constexpr BoxOf Nothing()
    {
        using Number = std::numeric_limits<decltype(V().x)>;
        return {V(Number::max()), V(Number::lowest())};
    }

    static constexpr BoxOf Around(V center, V size) { return {center - size / 2, center + size / 2}; }

    constexpr V Center() const { return (Min + Max) / 2; }

    constexpr V Size() const { return Max - Min; }

    constexpr bool IsNothing() const { return Engine::Max(Min, Max) != Max; }

    constexpr bool Contains(V point) const { return Engine::Min(Engine::Max(point, Min), Max) == point; }

    constexpr V ClosestPoint(V point) const { return Engine::Min(Engine::Max(point, Min), Max); }

    /// Touching counts.
    constexpr bool Intersects(const BoxOf& other) const
    {
        return !BoxOf{Engine::Max(Min, other.Min), Engine::Min(Max, other.Max)}.IsNothing();
    }

    /// Grows until it holds the other one as well.
    constexpr void Encapsulate(const BoxOf& other)
    {
        Min = Engine::Min(Min, other.Min);
        Max = Engine::Max(Max, other.Max);
    }

    constexpr void Encapsulate(V point) { Encapsulate(BoxOf{point, point}); }

    bool operator==(const BoxOf&) const = default;
};

using Box = BoxOf<Vec3>;
using Rect = BoxOf<Vec2>;

/// The smallest box around the transformed one.
Box TransformBox(const Matrix4& m, const Box& box);

// ---- Colours

/// Red, green, blue and opacity, from 0 to 1; light may be brighter.
struct Color
{
    float r = 0, g = 0, b = 0, a = 1;

    bool operator==(const Color&) const = default;

    friend constexpr Color operator+(Color p, Color q) { return {p.r + q.r, p.g + q.g, p.b + q.b, p.a + q.a}; }

    friend constexpr Color operator-(Color p, Color q) { return {p.r - q.r, p.g - q.g, p.b - q.b, p.a - q.a}; }

    friend constexpr Color operator*(Color p, Color q) { return {p.r * q.r, p.g * q.g, p.b * q.b, p.a * q.a}; }

    friend constexpr Color operator*(Color c, float s) { return {c.r * s, c.g * s, c.b * s, c.a * s}; }
};

/// The same in four bytes, in this order in memory.
struct Color32
{
    std::uint8_t r = 0, g = 0, b = 0, a = 255;

    bool operator==(const Color32&) const = default;
};

/// Clamped; halves go to the even neighbour.
Color32 ToColor32(Color color);
Color ToColor(Color32 color);

} // namespace Engine
