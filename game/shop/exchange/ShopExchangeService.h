#pragma once

#include "engine/core/Event.h"
#include "game/shop/exchange/ShopExchangeOffersConfig.h"

#include <optional>

namespace KV
{

class BattleRewardsConfigProvider;
class InventoryStorage;
class PersistenceManager;
class PlayerProgressionDataManager;

/// What an offer costs and brings at this moment.
struct ShopExchangeQuote
{
    std::shared_ptr<ShopExchangeOfferConfig> Offer;
    ItemValue Cost, Reward;

    bool operator==(const ShopExchangeQuote&) const = default;
};

enum class ShopExchangeStatus
{
    Succeeded,
    StaleQuote, // it is another one now
    InsufficientResources,
    Unavailable,
    Busy
};
BOOST_DESCRIBE_ENUM(ShopExchangeStatus, Succeeded, StaleQuote, InsufficientResources, Unavailable, Busy)

struct ShopExchangeResult
{
    ShopExchangeStatus Status = ShopExchangeStatus::Unavailable;
    std::optional<ShopExchangeQuote> CurrentQuote = {};
};

/// Sells coins for diamonds. What an offer brings grows with the player's level, so he buys what he was shown, or is
/// shown the new figures:
///
///     const auto quote = exchange.TryGetQuote(offer);
///     exchange.Purchase(*quote, "shop_exchange");
class ShopExchangeService : public Living
{
public:
    ShopExchangeService(const ShopExchangeOffersConfig& offers, BattleRewardsConfigProvider& rewards,
                        PlayerProgressionDataManager& progression, InventoryStorage& inventory,
                        PersistenceManager& persistence);

    /// Nothing for an offer that can't be exchanged.
    std::optional<ShopExchangeQuote> TryGetQuote(const std::shared_ptr<ShopExchangeOfferConfig>& offer) const;

    ShopExchangeResult Purchase(const ShopExchangeQuote& shown, std::string_view source);

    /// Quotes may be different now.
    Event<> Changed;

private:
    void Tell();

    const ShopExchangeOffersConfig& offers;
    BattleRewardsConfigProvider& rewards;
    PlayerProgressionDataManager& progression;
    InventoryStorage& inventory;
    PersistenceManager& persistence;
    Subscription levelChanged, rewardsChanged;
    bool isBusy = false;
};

} // namespace KV
