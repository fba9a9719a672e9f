#pragma once

#include "engine/core/Math.h"
#include "engine/core/Observable.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// For numbers that come from files: whatever one says, it never falls.
inline void CountOne(int& number)
{
    number = SaturatingAdd(number, 1);
}

inline void CountOne(Observable<int>& number)
{
    number.Set(SaturatingAdd(number.Value(), 1));
}

} // namespace KV
