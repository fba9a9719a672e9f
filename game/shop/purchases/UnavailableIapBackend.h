/*
 * Answers every question about the store with no or null, and ends each asynchronous request at
 * once as Unavailable, or as Cancelled when its token is already cancelled. It keeps no state, so
 * its methods can be called in any order.
 */
#pragma once

#include "game/shop/purchases/IIapBackend.h"

namespace KV
{

/// Where there is no store.
class UnavailableIapBackend : public IIapBackend
{
public:
    bool IsAvailable() const override { return false; }

    // Callers have to cope with null for every id.
    const IapProductMetadata* FindProduct(std::string_view) const override { return nullptr; }

    bool IsOwned(std::string_view) const override { return false; }

    bool HasRestore() const override { return false; }

    Task<IapBackendResult> InitializeAsync(std::vector<IapProductDefinition>, Token cancellation) override
    {
        return Refuse(cancellation);
    }

    Task<IapBackendResult> RefreshAsync(Token cancellation) override { return Refuse(cancellation); }

    Task<IapBackendResult> RestoreAsync(Token cancellation) override { return Refuse(cancellation); }

    Task<IapBackendResult> ConfirmAsync(std::string, Token cancellation) override { return Refuse(cancellation); }

    Task<IapPurchaseAttemptResult> PurchaseAsync(std::string, Token cancellation) override
    {
        // Purchases have a result type of their own, so Refuse can't serve here, but the rule is
        // the same: cancellation goes before unavailability.
        return IapPurchaseAttemptResult{cancellation.IsCancelled() ? IapPurchaseAttemptStatus::Cancelled
                                                                   : IapPurchaseAttemptStatus::Unavailable};
    }

    void ReportPurchase(std::string_view, std::string_view) override {}

private:
    // The token is read once, during the call. Cancelling it later doesn't change a result that
    // was already returned.
    static Task<IapBackendResult> Refuse(const Token& cancellation)
    {
        return IapBackendResult{cancellation.IsCancelled() ? IapBackendStatus::Cancelled
                                                           : IapBackendStatus::Unavailable};
    }
};

} // namespace KV
