#pragma once

#include "game/common/RangeValue.h"

namespace KV
{

// What the figures of levels and opponents are checked for. None of them passes what is no number.

inline bool IsNonnegative(const RangeValue& range)
{
    return range.IsFinite() && range.Min() >= 0;
}

inline bool IsNonnegative(float value)
{
    return std::isfinite(value) && value >= 0;
}

inline bool IsChance(float value)
{
    return value >= 0 && value <= 1;
}

inline bool IsShare(const RangeValue& range)
{
    return IsNonnegative(range) && range.Max() <= 1;
}

/// Of something that happens at least once.
inline bool IsCount(const RangeValue& range)
{
    return range.IsFinite() && RoundHalfEven(range.Min()) >= 1;
}

inline bool IsWeight(float value)
{
    return std::isfinite(value) && value > 0;
}

} // namespace KV
