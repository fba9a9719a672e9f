#pragma once

#include "game/common/ConfigAsset.h"
#include "game/core/inventory/ItemValue.h"

namespace KV
{

/// Diamonds for as much as some victories pay at the player's level.
class ShopExchangeOfferConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    ItemValue Cost{ItemType::HardCurrency, 0};
    ItemType RewardType = ItemType::SoftCurrency;
    int VictoryRewardCount = 1;

    static void Mark(Marks<ShopExchangeOfferConfig>& marks)
    {
        marks[&ShopExchangeOfferConfig::VictoryRewardCount].AtLeast(1);
    }

private:
    BOOST_DESCRIBE_CLASS(ShopExchangeOfferConfig, (ConfigAsset), (Cost, RewardType, VictoryRewardCount), (), ())
};

/// All that may be exchanged.
class ShopExchangeOffersConfig : public ConfigsAsset<ShopExchangeOfferConfig>
{
    BOOST_DESCRIBE_CLASS(ShopExchangeOffersConfig, (ConfigsAsset<ShopExchangeOfferConfig>), (), (), ())
};

} // namespace KV
