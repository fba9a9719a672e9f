#pragma once

#include "engine/data/Marks.h"

#include <memory>
#include <string>
#include <vector>

namespace Partners
{

enum class StoreProductType
{
    Unknown,
    Consumable,
    NonConsumable,
    Subscription
};
BOOST_DESCRIBE_ENUM(StoreProductType, Unknown, Consumable, NonConsumable, Subscription)

/// What the game wants to sell.
struct StoreProductDefinition
{
    std::string Id;      // the game's own
    std::string StoreId; // the store's
    StoreProductType Type = StoreProductType::Consumable;

    bool operator==(const StoreProductDefinition&) const = default;
    BOOST_DESCRIBE_CLASS(StoreProductDefinition, (), (Id, StoreId, Type), (), ())
};

/// What the store sells.
struct StoreProduct
{
    StoreProductDefinition Definition;
    std::string LocalizedPrice; // "1,99 €"; empty when the store knows no price
    std::string CurrencyCode;   // "EUR"
    double Price = 0;
    bool IsAvailable = true;

    BOOST_DESCRIBE_CLASS(StoreProduct, (), (Definition, LocalizedPrice, CurrencyCode, Price, IsAvailable), (), ())
};

using StoreProductPtr = std::shared_ptr<const StoreProduct>;

struct StoreCartItem
{
    StoreProductPtr Product;
    int Quantity = 1;
};

enum class StoreOrderState
{
    Deferred,  // not paid yet
    Pending,   // paid, and open until the game confirms it
    Confirmed, // finished
    Failed     // nothing was paid, or the confirmation didn't go through
};
BOOST_DESCRIBE_ENUM(StoreOrderState, Deferred, Pending, Confirmed, Failed)

enum class StoreFailure
{
    None,
    UserCancelled,
    PaymentDeclined,
    ProductUnavailable,
    AlreadyOwned,
    PendingOrder, // an earlier order of the product is still open
    StoreUnavailable,
    Unknown
};
BOOST_DESCRIBE_ENUM(StoreFailure, None, UserCancelled, PaymentDeclined, ProductUnavailable, AlreadyOwned, PendingOrder,
                    StoreUnavailable, Unknown)

/// As the store reports it at one moment.
struct StoreOrder
{
    StoreOrderState State = StoreOrderState::Pending;
    std::vector<StoreCartItem> Cart = {};
    std::string TransactionId = {}; // empty when it never came to a payment
    std::string Receipt = {};
    StoreFailure Failure = StoreFailure::None;
    std::string Details = {}; // of a failure
};

/// All that the store knows of this player's purchases.
struct StorePurchases
{
    std::vector<StoreOrder> Confirmed, Pending, Deferred;
};

} // namespace Partners
