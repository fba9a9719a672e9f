#pragma once

#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/data/Marks.h"
#include "game/common/UsingEngine.h"

#include <algorithm>
#include <cmath>

namespace KV
{

/// A range of numbers, whose two ends may be given in either order; both belong to it. In documents it is
/// {"from": -8, "to": 8}, in our own files also [-8, 8].
class RangeValue
{
public:
    constexpr RangeValue() = default;

    constexpr RangeValue(float from, float to) : from(from), to(to) {}

    constexpr float Min() const { return std::min(from, to); }

    constexpr float Max() const { return std::max(from, to); }

    bool IsFinite() const { return std::isfinite(from) && std::isfinite(to); }

    constexpr bool ContainsInclusive(float value) const { return Min() <= value && value <= Max(); }

    constexpr bool ContainsExclusive(float value) const { return Min() < value && value < Max(); }

    constexpr float Clamp(float value) const { return std::clamp(value, Min(), Max()); }

    /// Where the value lies, from 0 to 1; 0 in a range without extent.
    constexpr float InverseLerp(float value) const { return Engine::InverseLerp(Min(), Max(), value); }

    /// These two draw once.
    float GetRandom() const { return Random::Current().Range(Min(), Max()); }

    /// A whole number between the rounded ends, both included; halves are rounded to the even neighbour.
    int GetRandomInt() const
    {
        const int least = ToInt32(RoundHalfEven(Min()));
        const int most = ToInt32(RoundHalfEven(Max()));
        return Random::Current().Range(least, SaturatingAdd(most, 1));
    }

    constexpr bool operator==(const RangeValue&) const = default;

private:
    float from = 0, to = 0;

    BOOST_DESCRIBE_CLASS(RangeValue, (), (), (), (from, to))
};

void Mark(Marks<RangeValue>& marks);

} // namespace KV
