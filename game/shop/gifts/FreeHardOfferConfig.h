#pragma once

#include "engine/data/Asset.h"
#include "game/common/TimeValues.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// The diamonds that the shop gives away each day: some for nothing, then some for an advert each.
class FreeHardOfferConfig : public Asset
{
public:
    using Asset::Asset;

    Restrictions ActivityRestrictions;
    int RewardAmount = 5; // diamonds, each time
    int FreeClaimsPerDay = 1;
    int RewardedClaimsPerDay = 2;
    DailyTimeData DailyResetTime{3, 0, 0}; // by the player's clock

    static void Mark(Marks<FreeHardOfferConfig>& marks)
    {
        marks[&FreeHardOfferConfig::RewardAmount].AtLeast(1);
        marks[&FreeHardOfferConfig::FreeClaimsPerDay].AtLeast(0);
        marks[&FreeHardOfferConfig::RewardedClaimsPerDay].AtLeast(0);
    }

private:
    BOOST_DESCRIBE_CLASS(FreeHardOfferConfig, (Asset),
                         (ActivityRestrictions, RewardAmount, FreeClaimsPerDay, RewardedClaimsPerDay, DailyResetTime),
                         (), ())
};

} // namespace KV
