/*
 * Describes which settings of the daily gift a remote document may replace, and the loader that
 * carries them into FreeHardOfferConfig.
 */
#pragma once

#include "game/core/remote/RemoteFieldsLoader.h"
#include "game/shop/gifts/FreeHardOfferConfig.h"

namespace KV
{

struct RemoteFreeHardOfferConfigData
{
    // Each field is optional, so that a missing one can be told from a 0 that was sent.
    std::optional<Restrictions> ActivityRestrictions;
    std::optional<int> RewardAmount, FreeClaimsPerDay, RewardedClaimsPerDay;
    std::optional<DailyTimeData> DailyResetTime;
};
BOOST_DESCRIBE_STRUCT(RemoteFreeHardOfferConfigData, (),
                      (ActivityRestrictions, RewardAmount, FreeClaimsPerDay, RewardedClaimsPerDay, DailyResetTime))

/// Amounts are brought within their limits; what is no time of day is refused.
class RemoteFreeHardOfferConfigLoader : public RemoteFieldsLoader<RemoteFreeHardOfferConfigData, FreeHardOfferConfig>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().FreeHardOffer; }

protected:
    // Drops a bad reset time before the base class applies the fields, and limits the amounts
    // afterwards.
    void LoadRemoteData(const RemoteFreeHardOfferConfigData& data) override;
};

} // namespace KV
