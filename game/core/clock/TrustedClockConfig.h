#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <string>

namespace KV
{

/// Where the game gets the time from.
class TrustedClockConfig : public Asset
{
public:
    using Asset::Asset;

    std::string Url; // of any web server: each of them tells the time in the "Date" header of its replies
    int TimeoutSeconds = 5;
    int RetrySeconds = 60; // between two attempts, until one succeeds

    static void Mark(Marks<TrustedClockConfig>& marks)
    {
        marks[&TrustedClockConfig::TimeoutSeconds].AtLeast(1);
        marks[&TrustedClockConfig::RetrySeconds].AtLeast(5);
    }

private:
    BOOST_DESCRIBE_CLASS(TrustedClockConfig, (Asset), (Url, TimeoutSeconds, RetrySeconds), (), ())
};

} // namespace KV
