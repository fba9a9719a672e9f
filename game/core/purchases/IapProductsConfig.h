#pragma once

#include "game/common/ConfigAsset.h"
#include "game/core/granting/GameContentGrantingSystem.h"

#include <string>
#include <string_view>

namespace KV
{

enum class IapProductKind
{
    Consumable,   // each purchase grants its contents
    NonConsumable // owned once, and restored
};
BOOST_DESCRIBE_ENUM(IapProductKind, Consumable, NonConsumable)

/// Something that is sold for money. Its id names it in the game and in the player's progress, the others in the
/// stores.
class IapProductConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    std::string AppleProductId, GoogleProductId;
    IapProductKind Kind = IapProductKind::Consumable;
    float FallbackPrice = 0.99f; // US dollars, where the store tells no price
    GameContents Rewards;        // what one purchase grants, in this order

    const std::string& StoreProductId() const { return GoogleProductId; }

    /// To the cent, halves to the even one.
    int FallbackPriceCents() const;

    /// "$0.99"
    std::string FallbackLocalizedPrice() const;

    static void Mark(Marks<IapProductConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(IapProductConfig, (ConfigAsset),
                         (AppleProductId, GoogleProductId, Kind, FallbackPrice, Rewards), (), ())
};

/// All products of the game.
class IapProductsConfig : public ConfigsAsset<IapProductConfig>
{
public:
    /// The first one of that id, or null.
    std::shared_ptr<IapProductConfig> Find(std::string_view productId) const;

    /// Whether it is the catalogue's own entry: a copy isn't.
    bool Contains(const std::shared_ptr<IapProductConfig>& product) const;

private:
    BOOST_DESCRIBE_CLASS(IapProductsConfig, (ConfigsAsset<IapProductConfig>), (), (), ())
};

} // namespace KV
