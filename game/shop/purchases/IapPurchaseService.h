#pragma once

#include "engine/async/Cancellation.h"
#include "engine/core/OrderedMap.h"
#include "engine/inject/Roles.h"
#include "game/core/purchases/IIapPurchaseService.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/shop/purchases/IIapBackend.h"

namespace KV
{

class PersistenceManager;
class PurchaseFulfillment;
class PurchaseJournal;

/// Sells products, and sees to it that whoever has paid gets what he has paid for, once, whatever happens to the store,
/// the disk and the game. An order takes this way:
///
/// | | store's disk | our disk | killed now, the next start |
/// | --- | --- | --- | --- |
/// | paid | open | | gets it again and grants it |
/// | granted and journaled, in one call | open | on its way | the same |
/// | written twice, as save and backup | open | granted | gets it again, finds it in the journal, only confirms |
/// | reported to the publisher, confirmed | gone, or owned | granted | has nothing to do |
///
/// Orders arrive at any time, from the start on. A loop grants, saves and confirms what the moment of the purchase
/// couldn't, and now and then asks the store what the player owns.
class IapPurchaseService : public Living, public IIapPurchaseService, public IGameEntryPointLoadable, public IDisposable
{
public:
    IapPurchaseService(IIapBackend& backend, const IapProductsConfig& products, PurchaseFulfillment& fulfillment,
                       PurchaseJournal& journal, PersistenceManager& persistence)
        : backend(backend), products(products), fulfillment(fulfillment), journal(journal), persistence(persistence)
    {}

    int Priority() const override { return 200; } // what the player owns is in order, so orders can add to it

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;

    bool IsBusy() const override { return isBusy; }

    bool HasRestore() const override { return backend.HasRestore(); }

    IapProductInfo GetProduct(const std::shared_ptr<IapProductConfig>& product) const override;
    Task<IapPurchaseResult> PurchaseAsync(std::shared_ptr<IapProductConfig> product, std::string placement,
                                          Token waitCancellation) override;
    Task<IapRestoreResult> RestoreAsync(Token waitCancellation) override;

    void Dispose() override;

private:
    /// A paid order, until the store has forgotten it.
    struct Delivery
    {
        IapTransaction Transaction;
        std::string Placement;
        bool IsConflicting = false; // came again with another product: never granted, never confirmed
        bool HasFailed = false;     // not before the next start
        bool IsReportDue = false;   // newly granted
        bool IsWritten = false;     // granted, and in both our save and its backup
    };

    struct Published
    {
        std::string Price;
        bool IsAvailable = false;

        bool operator==(const Published&) const = default;
    };

    std::vector<IapProductDefinition> CreateDefinitions() const;

    Task<> RecoverAsync();
    Task<bool> MaintainAsync(std::vector<IapProductDefinition> definitions, bool isFetchDue);

    Task<IapPurchaseResult> BuyAsync(std::shared_ptr<IapProductConfig> product, std::string placement);
    Task<IapPurchaseResult> PayAsync(std::string productId);
    Task<IapRestoreResult> AskForAllAsync();
    Task<IapRestoreResult> RestoreAllAsync();
    void SetBusy(bool value);

    void TakeOrder(const IapTransaction& transaction);
    std::shared_ptr<IapProductConfig> FindProductFor(const Delivery& delivery) const;
    bool IsGranted(const Delivery& delivery) const;
    int GrantOrders(std::string_view watchedTransaction = {}, std::vector<ItemValue>* itsItems = nullptr);
    IapRestoreResult RepairOwnership(int restored);

    Task<> ConfirmOrdersAsync();
    Task<> ConfirmEachAsync();
    Task<> WriteTwiceAsync();

    void PublishProducts();

    IIapBackend& backend;
    const IapProductsConfig& products;
    PurchaseFulfillment& fulfillment;
    PurchaseJournal& journal;
    PersistenceManager& persistence;

    OrderedMap<std::string, Delivery> orders; // by transaction
    OrderedMap<std::string, Published> published;
    std::string boughtProductId, placement; // of the purchase that runs
    bool isStarted = false, isBusy = false, isConfirming = false;
    bool isSaveDue = false; // what was granted isn't safe yet
    std::vector<Subscription> subscriptions;
    CancellationSource lifetime;
};

} // namespace KV
