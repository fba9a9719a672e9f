/*
 * Turns paid store orders into granted items, and confirms them to the store only after two saves
 * are written. Orders come in through TakeOrder, from the store's event or from a purchase that
 * ended as paid, and wait in one map. They are granted from there, then saved, reported, confirmed
 * and removed. The background loop, a purchase and a restore share these steps, which therefore
 * skip what is already done. While isBusy is set, no other purchase or restore begins and the loop
 * starts no round.
 */
#include "game/shop/purchases/IapPurchaseService.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "game/core/save/PersistenceManager.h"
#include "game/shop/purchases/PurchaseFulfillment.h"
#include "game/shop/purchases/PurchaseJournal.h"

#include <ranges>
#include <set>

namespace KV
{

namespace
{

constexpr double ShortestPause = 5, LongestPause = 60; // seconds between two rounds of the loop
constexpr int RoundsBetweenFetches = 6;

RequirementResult ToResult(IapPurchaseAttemptStatus status)
{
    switch (status)
    {
    case IapPurchaseAttemptStatus::Paid:
        return RequirementResult::Succeeded;
    case IapPurchaseAttemptStatus::Deferred:
        // Not a failure: the order may still be paid, and then it arrives by PurchaseReceived.
        return RequirementResult::Pending;
    case IapPurchaseAttemptStatus::Cancelled:
        return RequirementResult::Cancelled;
    case IapPurchaseAttemptStatus::Unavailable:
        return RequirementResult::Unavailable;
    case IapPurchaseAttemptStatus::Busy:
        return RequirementResult::Busy;
    default:
        return RequirementResult::Failed;
    }
}

RequirementResult ToResult(IapBackendStatus status)
{
    switch (status)
    {
    case IapBackendStatus::Succeeded:
        return RequirementResult::Succeeded;
    case IapBackendStatus::Cancelled:
        return RequirementResult::Cancelled;
    case IapBackendStatus::Unavailable:
        return RequirementResult::Unavailable;
    case IapBackendStatus::Busy:
        return RequirementResult::Busy;
    case IapBackendStatus::Pending:
        return RequirementResult::Pending;
    default:
        return RequirementResult::Failed;
    }
}

} // namespace

Task<> IapPurchaseService::OnEntryPointLoading()
{
    // A second call does nothing, so there is one loop and one subscription to each event.
    if (std::exchange(isStarted, true) || lifetime.IsCancelled()) return {};
    // Subscribed before the loop starts, so that orders which the store brings while it connects
    // are taken.
    subscriptions.push_back(
        backend.PurchaseReceived.Subscribe([this](const IapTransaction& transaction) { TakeOrder(transaction); }));
    subscriptions.push_back(backend.MetadataChanged.Subscribe([this] { PublishProducts(); }));
    Forget(RecoverAsync(), this);
    return {};
}

void IapPurchaseService::Dispose()
{
    // Events are cut off first, so nothing that the cancelling sets off comes back in through
    // them.
    subscriptions.clear();
    lifetime.Cancel();
}

// ---- The loop

/// Empty when the catalogue can't be sold from.
std::vector<IapProductDefinition> IapPurchaseService::CreateDefinitions() const
{
    std::vector<IapProductDefinition> definitions;
    std::set<std::string> names;
    for (const auto& product : products.Configs)
    {
        // The prefixes let one set hold both kinds of names. A product with "gems" as its id and
        // its store id enters "id gems" and "store gems", which don't clash; a second product with
        // either of them does.
        const bool isSound = product && !Trim(product->Id()).empty() && !Trim(product->StoreProductId()).empty() &&
                             names.insert("id " + std::string(product->Id())).second &&
                             names.insert("store " + product->StoreProductId()).second;
        if (!isSound)
        {
            Log::Error("IAP catalog has missing or duplicate product IDs. Purchasing is unavailable.");
            return {};
        }
        definitions.push_back({std::string(product->Id()), product->StoreProductId(), product->Kind});
    }
    return definitions;
}

Task<> IapPurchaseService::RecoverAsync()
{
    const std::vector<IapProductDefinition> definitions = CreateDefinitions();
    // With no sound catalogue the loop never runs, so the backend isn't initialized from here and
    // nothing can be bought.
    if (definitions.empty()) co_return;
    double pause = ShortestPause;
    for (int round = 0; !lifetime.IsCancelled(); round++)
    {
        if (!isBusy)
        {
            // While the store is available, rounds 0, 6 and 12 ask it again. Rounds skipped for a
            // purchase count too: if round 6 falls into one, the next fetch is in round 12.
            const bool isFetchDue = !backend.IsAvailable() || round % RoundsBetweenFetches == 0;
            // A round that throws is logged and counts as unanswered; the loop goes on.
            const Outcome<bool> isWell = co_await Settle(MaintainAsync(definitions, isFetchDue));
            if (isWell.IsFailed()) Log::Exception(isWell.Failure(), this);
            // The first failure makes the pause 10 seconds, the next ones 20, 40 and then 60,
            // where it stays. One good round brings it back to 5.
            pause = isWell.HasValue() && isWell.Value() ? ShortestPause : std::min(pause * 2, LongestPause);
        }
        co_await Delay(pause, lifetime.GetToken(), Time::Unscaled);
    }
}

/// Whether the store has answered.
Task<bool> IapPurchaseService::MaintainAsync(std::vector<IapProductDefinition> definitions, bool isFetchDue)
{
    const Token token = lifetime.GetToken();
    // A round that asks nothing keeps this success, so waiting orders are still granted and
    // confirmed.
    IapBackendResult answer{IapBackendStatus::Succeeded};
    if (!backend.IsAvailable())
        answer = co_await backend.InitializeAsync(std::move(definitions), token);
    else if (isFetchDue)
        answer = co_await backend.RefreshAsync(token);
    if (token.IsCancelled()) co_return false;
    if (answer.IsSuccess())
    {
        const int restored = GrantOrders();
        if (isFetchDue) RepairOwnership(restored);
        Forget(ConfirmOrdersAsync(), this);
    }
    // Also after a failed answer, since the products may have become unavailable.
    PublishProducts();
    co_return answer.IsSuccess();
}

// ---- Orders

void IapPurchaseService::TakeOrder(const IapTransaction& transaction)
{
    if (lifetime.IsCancelled() || transaction.TransactionId.empty())
        return Log::Error("IAP delivery has no stable transaction identity; leaving it unconfirmed.");
    // The same order may come by the event, by the purchase's answer and again after a fetch. The
    // first entry stays, with its placement and flags.
    if (Delivery* known = orders.Find(transaction.TransactionId))
    {
        if (known->Transaction.IsForSameAs(transaction)) return;
        // Nothing clears this flag, so a later delivery with the first product doesn't make the
        // order good again.
        known->IsConflicting = true;
        return Log::Error("IAP transaction identity has conflicting products; leaving it unconfirmed.");
    }
    // While "gems" is being bought, an old order for another product still counts as recovered.
    // Between purchases boughtProductId is empty, so what arrives then is recovered too.
    const bool isAwaited = transaction.ProductId == boughtProductId;
    Delivery& order = orders[transaction.TransactionId];
    order.Transaction = transaction;
    order.Placement = isAwaited ? placement : "iap_recovery";
}

/// Null for an order that must be neither granted nor confirmed.
std::shared_ptr<IapProductConfig> IapPurchaseService::FindProductFor(const Delivery& delivery) const
{
    const IapTransaction& order = delivery.Transaction;
    auto product = products.Find(order.ProductId);
    // Granting and confirming both ask here, so an order refused for one is refused for the other.
    // The quantity must be 1 because Apply isn't told any: an order for 2 would be confirmed with
    // only one granted.
    const bool isSound = !delivery.IsConflicting && product && order.Quantity == 1 &&
                         product->StoreProductId() == order.StoreProductId &&
                         !journal.HasConflictingTransaction(order.TransactionId, order.ProductId);
    return isSound ? product : nullptr;
}

bool IapPurchaseService::IsGranted(const Delivery& delivery) const
{
    // The journal decides, not a flag of the delivery. An order that comes again after a restart
    // thus counts as granted and goes straight on to saving and confirming.
    return journal.Contains(delivery.Transaction.TransactionId, delivery.Transaction.ProductId);
}

/// Gives the player what he has paid for and doesn't have yet. Returns how many lasting products are new.
int IapPurchaseService::GrantOrders(std::string_view watchedTransaction, std::vector<ItemValue>* itsItems)
{
    int lasting = 0;
    // The ids are copied and each is looked up again, so a change to the orders during Apply can't
    // upset the loop.
    std::vector<std::string> ids;
    for (const auto& [id, order] : orders)
        ids.push_back(id);
    for (const std::string& id : ids)
    {
        Delivery* order = orders.Find(id);
        const auto product = order ? FindProductFor(*order) : nullptr;
        if (!product || order->HasFailed || IsGranted(*order)) continue;
        // Read before Apply, which may change it. An order for something already owned is neither
        // reported as new nor counted.
        const bool isOwned = journal.IsOwned(product->Id());
        PurchaseDelivery delivery = fulfillment.Apply(*product, id, isOwned, order->Placement);
        // An outcome that is neither Granted nor Failed leaves the order open for another try in a
        // later round.
        order->HasFailed = delivery.Result == PurchaseDelivery::Outcome::Failed;
        if (delivery.Result != PurchaseDelivery::Outcome::Granted) continue;
        order->IsReportDue = !isOwned;
        if (product->Kind == IapProductKind::NonConsumable && !isOwned) lasting++;
        // Other waiting orders may be granted in the same pass; their items don't belong in this
        // purchase's result.
        if (id == watchedTransaction && itsItems) *itsItems = std::move(delivery.Items);
    }
    return lasting;
}

/// Brings what the store says the player owns, and his save doesn't know.
IapRestoreResult IapPurchaseService::RepairOwnership(int restored)
{
    // One order in conflict or not granted is enough for Pending, even if every missing product is
    // brought back below. No orders at all count as whole.
    bool isWhole = std::ranges::all_of(
        orders, [&](const auto& entry) { return !entry.second.IsConflicting && IsGranted(entry.second); });
    for (const auto& product : products.Configs)
    {
        if (!backend.IsOwned(product->Id()) || journal.IsOwned(product->Id())) continue;
        // The store's word stands in for the journal here, so ownership is passed as true though
        // the journal lacks it.
        const PurchaseDelivery delivery = fulfillment.Apply(*product, {}, true, "iap_restore");
        if (delivery.Result == PurchaseDelivery::Outcome::Granted)
            restored++;
        else
            isWhole = false;
    }
    // If GrantOrders brought 1 and two more are granted here, the count is 3. A further one that
    // can't be granted leaves it at 3 and makes the result Pending.
    return {isWhole ? RequirementResult::Succeeded : RequirementResult::Pending, restored};
}

// ---- Confirming

Task<> IapPurchaseService::ConfirmOrdersAsync()
{
    // A second caller leaves at once instead of waiting. Orders that the running pass didn't list
    // stay in the map for a later one.
    if (std::exchange(isConfirming, true)) co_return;
    co_await Finally(ConfirmEachAsync(), [this] { isConfirming = false; });
}

/// One after another: the store forgets what it has confirmed, so our disk must know it before.
Task<> IapPurchaseService::ConfirmEachAsync()
{
    // If the saving is cut short, the orders it was for stay unmarked and are left out below,
    // while those written earlier still get confirmed.
    co_await WriteTwiceAsync();
    std::vector<std::string> ids;
    for (const auto& [id, order] : orders)
        if (order.IsWritten && FindProductFor(order)) ids.push_back(id);
    for (const std::string& id : ids)
    {
        // Each confirmation is awaited, and meanwhile an order may go or turn out to be in
        // conflict.
        Delivery* order = orders.Find(id);
        if (!order || order->IsConflicting) continue;
        // Cleared before the confirmation, so that trying it again doesn't report the purchase
        // twice.
        if (std::exchange(order->IsReportDue, false)) backend.ReportPurchase(id, order->Placement);
        const IapBackendResult answer = co_await backend.ConfirmAsync(id, lifetime.GetToken());
        if (lifetime.IsCancelled()) co_return;
        // After a failure the order stays marked as written: the next pass asks for the
        // confirmation again without another save for it.
        if (answer.IsSuccess()) orders.Remove(id);
    }
}

/// The second save makes the first one the backup: whichever of the two gets damaged, the other has the order.
Task<> IapPurchaseService::WriteTwiceAsync()
{
    // Listed before the first save. An order granted while the saves run may be missing from one
    // copy, so it isn't marked now and waits for the next pass.
    std::vector<std::string> waiting;
    for (const auto& [id, order] : orders)
        if (!order.IsWritten && IsGranted(order)) waiting.push_back(id);
    if (waiting.empty()) co_return;
    // Stays set when a write fails, until a later pass gets through; meanwhile BuyAsync answers
    // Pending for what is owned.
    isSaveDue = true;
    for (int copy = 0; copy < 2; copy++)
    {
        persistence.Save();
        // The first copy must be on disk before the second save begins, or it couldn't serve as
        // the backup.
        if (!co_await persistence.Written(lifetime.GetToken())) co_return;
    }
    isSaveDue = false;
    for (const std::string& id : waiting)
        if (Delivery* order = orders.Find(id)) order->IsWritten = true;
}

// ---- What others see

IapProductInfo IapPurchaseService::GetProduct(const std::shared_ptr<IapProductConfig>& product) const
{
    if (!product) return {};
    const std::string id(product->Id());
    // A product outside the catalogue still gets its id and fallback price, but is never
    // available.
    const IapProductMetadata* sold = products.Contains(product) ? backend.FindProduct(id) : nullptr;
    const std::string price =
        sold && !sold->LocalizedPrice.empty() ? sold->LocalizedPrice : product->FallbackLocalizedPrice();
    const bool isAvailable = sold && sold->Available && backend.IsAvailable() && !lifetime.IsCancelled() &&
                             fulfillment.CanApply(*product, journal.IsOwned(id));
    return {id, price, isAvailable};
}

void IapPurchaseService::PublishProducts()
{
    bool hasNews = false;
    for (const auto& product : products.Configs)
    {
        IapProductInfo info = GetProduct(product);
        const Published now{std::move(info.LocalizedPrice), info.IsAvailable};
        Published* before = published.Find(info.ProductId);
        // The loop comes here after its rounds, so only a difference from what was last told is
        // news. A product seen for the first time is.
        if (before && *before == now) continue;
        published[info.ProductId] = now;
        hasNews = true;
    }
    if (hasNews) Changed.RaiseEach("IAP presentation observer failed: {0}");
}

void IapPurchaseService::SetBusy(bool value)
{
    isBusy = value;
    // After Dispose the flag is still reset, but nobody is told.
    if (!lifetime.IsCancelled()) Changed.RaiseEach("IAP presentation observer failed: {0}");
}

// ---- Buying

Task<IapPurchaseResult> IapPurchaseService::PurchaseAsync(std::shared_ptr<IapProductConfig> product, std::string source,
                                                          Token waitCancellation)
{
    const std::string id(product ? product->Id() : "");
    const IapPurchaseResult cancelled{RequirementResult::Cancelled, id};
    if (waitCancellation.IsCancelled()) co_return cancelled;
    // Cancelling ends only the caller's wait. BuyAsync isn't given this token and runs on, so what
    // is paid meanwhile is still granted, and the service stays busy until then.
    const auto result = co_await UnlessCancelled(
        Abandonable(BuyAsync(std::move(product), std::move(source)), std::move(waitCancellation)));
    co_return result ? *result : cancelled;
}

Task<IapPurchaseResult> IapPurchaseService::BuyAsync(std::shared_ptr<IapProductConfig> product, std::string source)
{
    const IapProductInfo info = GetProduct(product);
    const auto refuse = [&](RequirementResult reason) { return IapPurchaseResult{reason, info.ProductId}; };
    if (!isStarted || !info.IsAvailable) co_return refuse(RequirementResult::Unavailable);
    if (isBusy) co_return refuse(RequirementResult::Busy);
    if (journal.IsOwned(info.ProductId))
        co_return refuse(isSaveDue ? RequirementResult::Pending : RequirementResult::AlreadyOwned);

    // Set before the store is asked: its event may bring the order before the purchase answers,
    // and TakeOrder needs both to find the placement.
    boughtProductId = info.ProductId;
    placement = std::move(source);
    SetBusy(true);
    co_return co_await Finally(PayAsync(info.ProductId), [this] {
        boughtProductId.clear();
        placement.clear();
        SetBusy(false);
    });
}

Task<IapPurchaseResult> IapPurchaseService::PayAsync(std::string productId)
{
    const IapPurchaseAttemptResult attempt = co_await backend.PurchaseAsync(productId, lifetime.GetToken());
    if (attempt.Status != IapPurchaseAttemptStatus::Paid || !attempt.Transaction)
        co_return IapPurchaseResult{ToResult(attempt.Status), productId};

    const std::string id = attempt.Transaction->TransactionId;
    // Pending until the journal has the order. The money is taken, so a grant that doesn't succeed
    // mustn't look like a failed purchase.
    IapPurchaseResult result{RequirementResult::Pending, productId, id};
    // Changes nothing if the event has already brought this order.
    TakeOrder(*attempt.Transaction);
    GrantOrders(id, &result.NewlyGrantedItems);
    // Asks the journal, because a round of the loop that was already under way may have granted
    // the order first.
    if (journal.Contains(id, productId)) result.Result = RequirementResult::Succeeded;
    // The player gets his answer without waiting for the saves and the store.
    Forget(ConfirmOrdersAsync(), this);
    co_return result;
}

Task<IapRestoreResult> IapPurchaseService::RestoreAsync(Token waitCancellation)
{
    const IapRestoreResult cancelled{RequirementResult::Cancelled};
    if (waitCancellation.IsCancelled()) co_return cancelled;
    // As with a purchase, the restore itself goes on when the caller stops waiting.
    const auto result = co_await UnlessCancelled(Abandonable(RestoreAllAsync(), std::move(waitCancellation)));
    co_return result ? *result : cancelled;
}

Task<IapRestoreResult> IapPurchaseService::RestoreAllAsync()
{
    if (isBusy) co_return IapRestoreResult{RequirementResult::Busy};
    if (!isStarted || !backend.IsAvailable()) co_return IapRestoreResult{RequirementResult::Unavailable};
    SetBusy(true);
    co_return co_await Finally(AskForAllAsync(), [this] { SetBusy(false); });
}

Task<IapRestoreResult> IapPurchaseService::AskForAllAsync()
{
    const IapBackendResult answer = co_await backend.RestoreAsync(lifetime.GetToken());
    if (!answer.IsSuccess()) co_return IapRestoreResult{ToResult(answer.Status)};
    // Orders go first: what they enter in the journal as owned is then skipped by RepairOwnership
    // instead of being applied a second time.
    const int restored = GrantOrders();
    const IapRestoreResult result = RepairOwnership(restored);
    Forget(ConfirmOrdersAsync(), this);
    co_return result;
}

} // namespace KV
