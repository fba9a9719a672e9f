/*
 * Declares the remote fields of the adverts settings and the loader that checks them before they
 * reach AdsConfig.
 */
#pragma once

#include "game/core/adverts/AdsConfig.h"
#include "game/core/remote/RemoteFieldsLoader.h"

namespace KV
{

// Each member is optional, so the loader can take out a faulty one with reset() and leave the rest
// as it came.
struct RemoteAdsData
{
    std::optional<AdsBannerDisplayMode> BannerDisplayMode;
    std::optional<Restrictions> RewardMultiplierRestrictions;
    std::optional<int> RewardedMultiplier;
    std::optional<bool> MultiplyDefeatRewards;
    std::optional<std::vector<ItemType>> MultipliedResources;
};
// A new field has to be listed here too, as the description covers only the named members.
BOOST_DESCRIBE_STRUCT(RemoteAdsData, (),
                      (BannerDisplayMode, RewardMultiplierRestrictions, RewardedMultiplier, MultiplyDefeatRewards,
                       MultipliedResources))

/// Faulty members are refused one by one.
class RemoteAdsConfigLoader : public RemoteFieldsLoader<RemoteAdsData, AdsConfig>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().Ads; }

protected:
    void LoadRemoteData(const RemoteAdsData& data) override;
};

} // namespace KV
