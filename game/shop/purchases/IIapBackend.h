#pragma once

#include "engine/async/Task.h"
#include "engine/core/Event.h"
#include "game/core/purchases/IapProductsConfig.h"

#include <optional>

namespace KV
{

/// A product as the store must know it.
struct IapProductDefinition
{
    std::string Id; // in our catalogue
    std::string StoreId;
    IapProductKind Kind = IapProductKind::Consumable;
};

/// What the store says about a product.
struct IapProductMetadata
{
    std::string LocalizedPrice;
    std::string CurrencyCode;
    double Price = 0;
    bool Available = false; // the store sells it now
};

/// Something that was paid for.
struct IapTransaction
{
    std::string TransactionId; // "google:…"
    std::string ProductId;     // in our catalogue
    std::string StoreProductId;
    int Quantity = 1;

    /// The same things were bought, whatever the order is called.
    bool IsForSameAs(const IapTransaction& other) const
    {
        return ProductId == other.ProductId && StoreProductId == other.StoreProductId && Quantity == other.Quantity;
    }
};

enum class IapBackendStatus
{
    Succeeded,
    Cancelled,
    Unavailable,
    Busy,
    Failed,
    Pending
};

struct IapBackendResult
{
    IapBackendStatus Status = IapBackendStatus::Failed;
    std::string Message = {};

    bool IsSuccess() const { return Status == IapBackendStatus::Succeeded; }
};

enum class IapPurchaseAttemptStatus
{
    Paid,
    Deferred,
    Cancelled,
    Unavailable,
    Busy,
    Failed
};

struct IapPurchaseAttemptResult
{
    IapPurchaseAttemptStatus Status = IapPurchaseAttemptStatus::Failed;
    std::optional<IapTransaction> Transaction = {}; // once it is paid
    std::string Message = {};
};

/// The platform's store. It takes money and tells of it; what that pays for is granted elsewhere, and confirmed here.
/// An order that isn't confirmed comes again after each start.
class IIapBackend
{
public:
    virtual ~IIapBackend() = default;

    /// It is connected and knows the products.
    virtual bool IsAvailable() const = 0;

    /// Null for what it doesn't sell. By our ids, as all products here.
    virtual const IapProductMetadata* FindProduct(std::string_view productId) const = 0;

    /// A finished order of the player is for this lasting product.
    virtual bool IsOwned(std::string_view productId) const = 0;

    /// Players of this platform may ask for what they have bought on another device.
    virtual bool HasRestore() const = 0;

    /// Availability, products or ownership may be different now.
    Event<> MetadataChanged;

    /// Paid, and not yet confirmed.
    Event<IapTransaction> PurchaseReceived;

    /// Connects and asks for the products, the same ones each time.
    virtual Task<IapBackendResult> InitializeAsync(std::vector<IapProductDefinition> products, Token cancellation) = 0;

    /// Reads again what the player has bought.
    virtual Task<IapBackendResult> RefreshAsync(Token cancellation) = 0;
    virtual Task<IapBackendResult> RestoreAsync(Token cancellation) = 0;
    virtual Task<IapBackendResult> ConfirmAsync(std::string transactionId, Token cancellation) = 0;
    virtual Task<IapPurchaseAttemptResult> PurchaseAsync(std::string productId, Token cancellation) = 0;

    /// To the publisher: a purchase that was newly granted.
    virtual void ReportPurchase(std::string_view transactionId, std::string_view placement) = 0;
};

} // namespace KV
