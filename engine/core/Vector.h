/*
 * Small fixed-size vectors for arithmetic. The operators are written out for each size, while Dot,
 * Min, Abs and the like are free templates that the sizes share. Those templates accept a type
 * only if Dimensions knows it, and reach the components through operator[] or the vector
 * operators. Distance builds on Length, Length on SquaredLength and that on Dot. Axes, divisors
 * and overflow aren't checked and remain the caller's business.
 */
#pragma once

#include <cmath>
#include <concepts>

namespace Engine
{

/// Two, three or four numbers that are added, subtracted, multiplied and divided component by component, or by one
/// number. Zero unless told otherwise. Use the names below: Vec2, Vec3, Vec4 and IVec2, IVec3.
template <class T>
struct Vector2
{
    T x = 0, y = 0;

    constexpr Vector2() = default;

    // Explicit, so that v + 1 doesn't compile by turning the 1 into (1, 1).
    explicit constexpr Vector2(T all) : x(all), y(all) {}

    constexpr Vector2(T x, T y) : x(x), y(y) {}

    // Only for floating-point components: an IVec2 can become a Vec2, but the way back needs a
    // rounding that the caller has to choose.
    template <class Other>
        requires std::floating_point<T>
    explicit constexpr Vector2(Vector2<Other> v) : x(static_cast<T>(v.x)), y(static_cast<T>(v.y))
    {}

    // Every axis other than 0 means y, without a range check, so 2 and -1 reach y as well.
    constexpr T& operator[](int axis) { return axis == 0 ? x : y; }

    constexpr T operator[](int axis) const { return axis == 0 ? x : y; }

    bool operator==(const Vector2&) const = default;

    friend constexpr Vector2 operator-(Vector2 v) { return {-v.x, -v.y}; }

    friend constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }

    friend constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }

    friend constexpr Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }

    // Whole numbers are cut towards zero: (7, -7) / (2, 2) is (3, -3). For them a zero divisor is
    // undefined behaviour.
    friend constexpr Vector2 operator/(Vector2 a, Vector2 b) { return {a.x / b.x, a.y / b.y}; }

    friend constexpr Vector2 operator*(Vector2 v, T s) { return {v.x * s, v.y * s}; }

    // T is fixed by the vector and not deduced from s, so 2 * v works for a Vec2 although 2 is an
    // int.
    friend constexpr Vector2 operator*(T s, Vector2 v) { return v * s; }

    friend constexpr Vector2 operator/(Vector2 v, T s) { return {v.x / s, v.y / s}; }
};

template <class T>
struct Vector3
{
    T x = 0, y = 0, z = 0;

    constexpr Vector3() = default;

    explicit constexpr Vector3(T all) : x(all), y(all), z(all) {}

    constexpr Vector3(T x, T y, T z) : x(x), y(y), z(z) {}

    constexpr Vector3(Vector2<T> xy, T z) : x(xy.x), y(xy.y), z(z) {}

    template <class Other>
        requires std::floating_point<T>
    explicit constexpr Vector3(Vector3<Other> v)
        : x(static_cast<T>(v.x)), y(static_cast<T>(v.y)), z(static_cast<T>(v.z))
    {}

    constexpr Vector2<T> XY() const { return {x, y}; }

    constexpr T& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }

    constexpr T operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }

    bool operator==(const Vector3&) const = default;

    friend constexpr Vector3 operator-(Vector3 v) { return {-v.x, -v.y, -v.z}; }

    friend constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }

    friend constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }

    friend constexpr Vector3 operator*(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }

    friend constexpr Vector3 operator/(Vector3 a, Vector3 b) { return {a.x / b.x, a.y / b.y, a.z / b.z}; }

    friend constexpr Vector3 operator*(Vector3 v, T s) { return {v.x * s, v.y * s, v.z * s}; }

    friend constexpr Vector3 operator*(T s, Vector3 v) { return v * s; }

    friend constexpr Vector3 operator/(Vector3 v, T s) { return {v.x / s, v.y / s, v.z / s}; }
};

template <class T>
struct Vector4
{
    T x = 0, y = 0, z = 0, w = 0;

    constexpr Vector4() = default;

    explicit constexpr Vector4(T all) : x(all), y(all), z(all), w(all) {}

    constexpr Vector4(T x, T y, T z, T w) : x(x), y(y), z(z), w(w) {}

    constexpr Vector4(Vector3<T> xyz, T w) : x(xyz.x), y(xyz.y), z(xyz.z), w(w) {}

    constexpr Vector3<T> XYZ() const { return {x, y, z}; }

    constexpr T& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : axis == 2 ? z : w; }

    constexpr T operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : axis == 2 ? z : w; }

    bool operator==(const Vector4&) const = default;

    friend constexpr Vector4 operator-(Vector4 v) { return {-v.x, -v.y, -v.z, -v.w}; }

    friend constexpr Vector4 operator+(Vector4 a, Vector4 b) { return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w}; }

    friend constexpr Vector4 operator-(Vector4 a, Vector4 b) { return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w}; }

    friend constexpr Vector4 operator*(Vector4 a, Vector4 b) { return {a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w}; }

    friend constexpr Vector4 operator/(Vector4 a, Vector4 b) { return {a.x / b.x, a.y / b.y, a.z / b.z, a.w / b.w}; }

    friend constexpr Vector4 operator*(Vector4 v, T s) { return {v.x * s, v.y * s, v.z * s, v.w * s}; }

    friend constexpr Vector4 operator*(T s, Vector4 v) { return v * s; }

    friend constexpr Vector4 operator/(Vector4 v, T s) { return {v.x / s, v.y / s, v.z / s, v.w / s}; }
};

using Vec2 = Vector2<float>;
using Vec3 = Vector3<float>;
using Vec4 = Vector4<float>;
using IVec2 = Vector2<int>;
using IVec3 = Vector3<int>;

// Zero stands for no vector at all. Const and reference types get zero too, since the
// specializations match the bare types alone.
template <class V>
inline constexpr int Dimensions = 0;
template <class T>
inline constexpr int Dimensions<Vector2<T>> = 2;
template <class T>
inline constexpr int Dimensions<Vector3<T>> = 3;
template <class T>
inline constexpr int Dimensions<Vector4<T>> = 4;

template <class V>
concept Vector = Dimensions<V> > 0;

template <Vector V, class Other>
constexpr V& operator+=(V& a, const Other& b)
{
    return a = a + b;
}

template <Vector V, class Other>
constexpr V& operator-=(V& a, const Other& b)
{
    return a = a - b;
}

// The right side may be a vector or a number. A number becomes the component type first: an IVec2
// of (4, 6) *= 1.5f is multiplied by 1 and stays (4, 6).
template <Vector V, class Other>
constexpr V& operator*=(V& a, const Other& b)
{
    return a = a * b;
}

template <Vector V, class Other>
constexpr V& operator/=(V& a, const Other& b)
{
    return a = a / b;
}

// (1, 2, 3) and (4, 5, 6) give 4 + 10 + 18 = 32. For IVec2 and IVec3 the sum is an int and can
// overflow.
template <Vector V>
constexpr auto Dot(V a, V b)
{
    const V product = a * b;
    if constexpr (Dimensions<V> == 2)
        return product.x + product.y;
    else if constexpr (Dimensions<V> == 3)
        return product.x + product.y + product.z;
    else
        return product.x + product.y + product.z + product.w;
}

// Perpendicular to both: (1, 0, 0) and (0, 1, 0) give (0, 0, 1). Swapping a and b flips the sign,
// and parallel vectors give zero.
constexpr Vec3 Cross(Vec3 a, Vec3 b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

template <Vector V>
constexpr auto SquaredLength(V v)
{
    return Dot(v, v);
}

template <Vector V>
float Length(V v)
{
    // The cast comes after the sum, so an IVec2 of (50000, 0) already exceeds a 32-bit int with
    // its 2500000000.
    return std::sqrt(static_cast<float>(SquaredLength(v)));
}

template <Vector V>
float Distance(V a, V b)
{
    return Length(b - a);
}

/// Component by component.
template <Vector V>
constexpr V Min(V a, V b)
{
    // a is a copy that gathers the result: (1, 5) and (3, 2) give (1, 2). Comparisons with NaN are
    // false, so a NaN in a stays while one in b is ignored.
    for (int axis = 0; axis < Dimensions<V>; axis++)
        if (b[axis] < a[axis]) a[axis] = b[axis];
    return a;
}

template <Vector V>
constexpr V Max(V a, V b)
{
    for (int axis = 0; axis < Dimensions<V>; axis++)
        if (b[axis] > a[axis]) a[axis] = b[axis];
    return a;
}

template <Vector V>
constexpr V Abs(V v)
{
    // Negative zero stays as it is, for it isn't less than 0. The lowest int has no positive
    // counterpart, so it mustn't be passed.
    for (int axis = 0; axis < Dimensions<V>; axis++)
        if (v[axis] < 0) v[axis] = -v[axis];
    return v;
}

/// No component is infinite or no number.
template <Vector V>
bool IsFinite(V v)
{
    for (int axis = 0; axis < Dimensions<V>; axis++)
        if (!std::isfinite(v[axis])) return false;
    return true;
}

} // namespace Engine
