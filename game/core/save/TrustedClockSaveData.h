#pragma once

#include <boost/describe/class.hpp>
#include <cstdint>

namespace KV
{

/// The last moment that a server has confirmed, in ticks of 100 ns.
struct TrustedClockSaveData
{
    std::int64_t AnchorUtcTicks = 0;
    std::int64_t AnchorUptimeTicks = 0; // since the device was started
};

BOOST_DESCRIBE_STRUCT(TrustedClockSaveData, (), (AnchorUtcTicks, AnchorUptimeTicks))

} // namespace KV
