#pragma once

#include "engine/core/Event.h"
#include "game/core/inventory/ItemValue.h"
#include "game/core/purchases/IapProductsConfig.h"
#include "game/core/requirements/RequirementExecutor.h"

#include <string>
#include <vector>

namespace KV
{

struct IapProductInfo
{
    std::string ProductId;
    std::string LocalizedPrice; // the store's text, or the fallback
    bool IsAvailable = false;   // it can be bought now
};

struct IapPurchaseResult
{
    RequirementResult Result = RequirementResult::Failed;
    std::string ProductId;
    std::string TransactionId;                // empty unless the store was paid
    std::vector<ItemValue> NewlyGrantedItems; // in the order of the rewards
};

struct IapRestoreResult
{
    RequirementResult Result = RequirementResult::Failed;
    int RestoredProducts = 0; // those that were newly granted
};

/// Sells products for money. A purchase goes on, and is granted, even when its caller waits no longer.
class IIapPurchaseService
{
public:
    virtual ~IIapPurchaseService() = default;

    /// Something of what is said here is different now.
    Event<> Changed;

    /// A purchase or a restore is running.
    virtual bool IsBusy() const = 0;

    /// Players of this platform may ask for what they have bought on another device.
    virtual bool HasRestore() const { return false; }

    virtual IapProductInfo GetProduct(const std::shared_ptr<IapProductConfig>& product) const = 0;

    /// The cancellation ends the wait alone.
    virtual Task<IapPurchaseResult> PurchaseAsync(std::shared_ptr<IapProductConfig> product, std::string placement,
                                                  Token waitCancellation) = 0;

    /// Of a purchase that has just begun: the store shows nothing, since an order for the product still waits to be
    /// paid, say. The player needs another answer to his touch.
    bool HasAskedNobody(const AnyTask& purchase) const { return purchase.IsDone() && !IsBusy(); }

    virtual Task<IapRestoreResult> RestoreAsync(Token waitCancellation) = 0;
};

} // namespace KV
