#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/CompletionSource.h"
#include "engine/core/OrderedMap.h"
#include "engine/inject/Roles.h"
#include "game/shop/purchases/IIapBackend.h"
#include "partners/StoreService.h"

#include <expected>

namespace KV
{

/// Whose store the device has.
enum class StorePlatform
{
    Google,
    Apple
};

/// The device's store. It answers by events, late, twice or never; here each question gets one answer, after 45 seconds
/// at the latest. What the store reports afterwards still counts: a payment arrives as PurchaseReceived.
///
/// An order that can't be understood, or that names another product than before, is neither told of nor confirmed, so
/// the store keeps it open.
class HostkitIapBackend : public Living, public IIapBackend, public IDisposable
{
public:
    static constexpr double LongestSeconds = 45;

    explicit HostkitIapBackend(StorePlatform platform) : platform(platform) {}

    bool IsAvailable() const override;
    const IapProductMetadata* FindProduct(std::string_view productId) const override;
    bool IsOwned(std::string_view productId) const override;

    bool HasRestore() const override { return platform == StorePlatform::Apple; }

    Task<IapBackendResult> InitializeAsync(std::vector<IapProductDefinition> products, Token cancellation) override;
    Task<IapBackendResult> RefreshAsync(Token cancellation) override;
    Task<IapBackendResult> RestoreAsync(Token cancellation) override;
    Task<IapBackendResult> ConfirmAsync(std::string transactionId, Token cancellation) override;
    Task<IapPurchaseAttemptResult> PurchaseAsync(std::string productId, Token cancellation) override;
    void ReportPurchase(std::string_view transactionId, std::string_view placement) override;

    void Dispose() override;

private:
    /// A question that the store will answer by an event; null while there is none.
    using Question = std::shared_ptr<CompletionSource<IapBackendResult>>;

    struct Product
    {
        IapProductDefinition Definition;
        Partners::StoreProductPtr Sold = nullptr; // as the store describes it; null when it doesn't sell it
        IapProductMetadata Metadata = {};
        bool IsOwned = false;
        bool IsDeferred = false; // an order of it isn't paid yet
    };

    struct Order
    {
        IapTransaction Transaction;
        std::optional<Partners::StoreOrder> Open; // until it is confirmed
        Question Confirmation = nullptr;
        bool IsReported = false; // to the publisher
        bool IsTold = false;     // to us, by the fetch that runs

        bool IsConfirmed() const { return !Open; }
    };

    /// The purchase that the player waits for.
    struct Attempt
    {
        std::string ProductId;
        CompletionSource<IapPurchaseAttemptResult> Answer;
    };

    bool IsStopped(const Token& cancellation) const { return isDisposed || cancellation.IsCancelled(); }

    static Partners::StoreService& Store() { return Partners::StoreService::Current(); }

    bool TakeCatalogue(std::vector<IapProductDefinition> definitions);
    void Listen();
    Task<IapBackendResult> StartAsync(Token cancellation);
    Task<IapBackendResult> FetchAsync(bool isRestore, Token cancellation);
    Task<IapBackendResult> Wait(Task<IapBackendResult> answer, IapBackendStatus tooLate, Token cancellation);
    static Task<IapBackendResult> ConnectAsync();
    Task<> GiveUpInTime(std::shared_ptr<Attempt> expected);

    static void Answer(Question& question, IapBackendResult result);
    void EndAttempt(IapPurchaseAttemptResult result);
    void EndAttemptOf(std::string_view productId, IapPurchaseAttemptResult result);

    void OnConnected();
    void OnDisconnected(const std::string& reason);
    void OnProducts(const std::vector<Partners::StoreProductPtr>& sold);
    void OnPending(const Partners::StoreOrder& order);
    void OnConfirmed(const Partners::StoreOrder& order);
    void OnFailed(const Partners::StoreOrder& order);
    void OnDeferred(const Partners::StoreOrder& order);
    void OnPurchases(const Partners::StorePurchases& purchases);

    Product* FindProductOf(const Partners::StoreOrder& order);
    std::expected<IapTransaction, const char*> Read(const Partners::StoreOrder& order);
    std::string IdOf(const Partners::StoreOrder& order) const;
    bool Reconcile(const Partners::StoreOrder& order);

    const StorePlatform platform;
    OrderedMap<std::string, Product> products; // by our ids
    OrderedMap<std::string, Order> orders;     // by "google:…"
    Question catalogue, purchases;             // is the store asked for them now?
    std::shared_ptr<Attempt> attempt;          // one at a time
    bool isInitializing = false, hasProducts = false, isDisposed = false;
    CancellationSource lifetime;
    std::vector<Subscription> subscriptions;
};

} // namespace KV
