/*
 * Describes the remote fields of the ad-free pass offer and loads them into AdFreePassOfferConfig.
 */
#pragma once

#include "game/core/adverts/AdFreePassOfferConfig.h"
#include "game/core/remote/RemoteFieldsLoader.h"

namespace KV
{

struct RemoteAdFreePassOfferConfigData
{
    // An empty optional keeps an absent member apart from one that was sent as 0.
    std::optional<Restrictions> ActivityRestrictions;
    std::optional<int> DurationDays;
};
BOOST_DESCRIBE_STRUCT(RemoteAdFreePassOfferConfigData, (), (ActivityRestrictions, DurationDays))

class RemoteAdFreePassOfferConfigLoader
    : public RemoteFieldsLoader<RemoteAdFreePassOfferConfigData, AdFreePassOfferConfig>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().AdFreePassOffer; }

protected:
    void LoadRemoteData(const RemoteAdFreePassOfferConfigData& data) override
    {
        RemoteFieldsLoader::LoadRemoteData(data);
        // Limit works on the config's field, not on `data`, so it follows the base call.
        Limit(&AdFreePassOfferConfig::DurationDays);
    }
};

} // namespace KV
