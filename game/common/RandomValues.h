#pragma once

#include "engine/core/Random.h"
#include "game/common/UsingEngine.h"

#include <boost/describe/class.hpp>

namespace KV
{

/// An authored number that is another one each time it is read: between both ends, which belong to it.
struct RandomFloatValue
{
    float Min = 0, Max = 0;

    float Value() const { return Random::Current().Range(Min, Max); }
};

/// The same in whole numbers, without the upper end.
struct RandomIntValue
{
    int Min = 0, Max = 0;

    int Value() const { return Random::Current().Range(Min, Max); }
};

BOOST_DESCRIBE_STRUCT(RandomFloatValue, (), (Min, Max))
BOOST_DESCRIBE_STRUCT(RandomIntValue, (), (Min, Max))

} // namespace KV
