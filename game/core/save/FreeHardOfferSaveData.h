#pragma once

#include "engine/core/DateTime.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The diamonds that the shop gives away each day.
struct FreeHardOfferSaveData
{
    int FreeClaimsUsed = 0;
    int RewardedClaimsUsed = 0; // for watching an advert
    UtcTime NextReset;          // the first day of the calendar when there was none yet
};
BOOST_DESCRIBE_STRUCT(FreeHardOfferSaveData, (), (FreeClaimsUsed, RewardedClaimsUsed, NextReset))

} // namespace KV
