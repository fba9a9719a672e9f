#pragma once

#include "engine/ui/Sprite.h"
#include "game/core/purchases/IapProductsConfig.h"
#include "game/shop/exchange/ShopExchangeOffersConfig.h"

namespace KV
{

/// Diamonds for money.
struct ShopIapEntry
{
    std::shared_ptr<IapProductConfig> Product;
    std::shared_ptr<Sprite> Art;
};
BOOST_DESCRIBE_STRUCT(ShopIapEntry, (), (Product, Art))

struct ShopExchangeEntry
{
    std::shared_ptr<ShopExchangeOfferConfig> Offer;
    std::shared_ptr<Sprite> Art;
};
BOOST_DESCRIBE_STRUCT(ShopExchangeEntry, (), (Offer, Art))

/// What lies on the shop's shelves. An empty one takes no room.
class ShopConfig : public Asset
{
public:
    using Asset::Asset;

    std::vector<ShopIapEntry> HardCurrency;
    std::vector<ShopExchangeEntry> SoftCurrency, Components;

private:
    BOOST_DESCRIBE_CLASS(ShopConfig, (Asset), (HardCurrency, SoftCurrency, Components), (), ())
};

} // namespace KV
