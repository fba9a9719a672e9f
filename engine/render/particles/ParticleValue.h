#pragma once

#include "engine/core/AnimationCurve.h"

#include <boost/describe/class.hpp>

namespace Engine
{

template <class T>
class Marks;

/// A number that particles are born with, or that changes over their life. Each particle has its own place between
/// `From` and `To`; a curve shapes both over time. In our own files:
///
/// | written | meaning |
/// | --- | --- |
/// | 2 | always 2 |
/// | [1, 3] | between 1 and 3 |
/// | { "From": 5, "To": 5, "Curve": [[0, 1], [1, 0]] } | from 5 down to 0 |
struct ParticleValue
{
    float From = 0, To = 0;

    /// Factors over the life, or over the system's duration; without keys 1 throughout.
    AnimationCurve Curve;

    /// Another curve for `To`; without keys it shares the first one.
    AnimationCurve CurveOfTo;

    ParticleValue() = default;

    ParticleValue(float value) : From(value), To(value) {}

    ParticleValue(float from, float to) : From(from), To(to) {}

    /// `place` is between the two ends, and both arguments go from 0 to 1.
    float Evaluate(float time, float place) const;

    /// The same value, so many times as large.
    ParticleValue Scaled(float factor) const;

    /// Doesn't change over time.
    bool IsConstant() const { return Curve.Keys.empty() && CurveOfTo.Keys.empty(); }

    bool operator==(const ParticleValue&) const = default;

    static void Mark(Marks<ParticleValue>& marks);
    BOOST_DESCRIBE_CLASS(ParticleValue, (), (From, To, Curve, CurveOfTo), (), ())
};

} // namespace Engine
