#pragma once

#include "game/core/purchases/IapProductsConfig.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// The offer to be rid of adverts for good.
class NoAdsOfferConfig : public Asset
{
public:
    using Asset::Asset;

    std::shared_ptr<IapProductConfig> Product;
    KV::Restrictions Restrictions;      // when it is made at all
    int InterstitialsViewsCooldown = 2; // how many adverts lie between two times that it opens by itself

private:
    BOOST_DESCRIBE_CLASS(NoAdsOfferConfig, (Asset), (Product, Restrictions, InterstitialsViewsCooldown), (), ())
};

} // namespace KV
