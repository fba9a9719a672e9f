#pragma once

#include "engine/core/Vector.h"

#include <vector>

namespace Engine
{

/// A point of a curve, with its slopes towards the neighbours. An infinite slope holds the left value until the next
/// key.
struct CurveKey
{
    float Time = 0, Value = 0, InTangent = 0, OutTangent = 0;

    bool operator==(const CurveKey&) const = default;
};

/// A value over time, drawn by authors: smooth between its keys, constant before the first and after the last, 0
/// without any.
class AnimationCurve
{
public:
    AnimationCurve() = default;

    /// In the order of time.
    explicit AnimationCurve(std::vector<CurveKey> keys) : Keys(std::move(keys)) {}

    /// The same value at any time.
    static AnimationCurve Constant(float value);

    /// Straight lines between points of (time, value).
    static AnimationCurve Straight(const std::vector<Vec2>& points);

    float Evaluate(float time) const;

    bool operator==(const AnimationCurve&) const = default;

    std::vector<CurveKey> Keys;
};

} // namespace Engine
