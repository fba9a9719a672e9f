#pragma once

#include "game/core/purchases/IIapPurchaseService.h"
#include "game/shop/purchases/IIapBackend.h"

namespace KV
{

/// Tells what products cost. It sells none as long as the store isn't available.
class IapPurchaseService : public Living, public IIapPurchaseService
{
public:
    explicit IapPurchaseService(IIapBackend& backend) : backend(backend) {}

    bool IsBusy() const override { return false; }

    IapProductInfo GetProduct(const std::shared_ptr<IapProductConfig>& product) const override
    {
        return {product->Id(), product->FallbackLocalizedPrice(), backend.IsAvailable()};
    }

    Task<IapPurchaseResult> PurchaseAsync(std::shared_ptr<IapProductConfig> product, std::string,
                                          Token waitCancellation) override
    {
        return IapPurchaseResult{Refusal(waitCancellation), product->Id()};
    }

    Task<IapRestoreResult> RestoreAsync(Token waitCancellation) override
    {
        return IapRestoreResult{Refusal(waitCancellation)};
    }

private:
    static RequirementResult Refusal(const Token& cancellation)
    {
        return cancellation.IsCancelled() ? RequirementResult::Cancelled : RequirementResult::Unavailable;
    }

    IIapBackend& backend;
};

} // namespace KV
