/*
 * Turns the events of the platform store into tasks with one answer each. InitializeAsync takes
 * the catalogue, connects, fetches what is for sale and then the purchases. After that
 * PurchaseAsync starts an attempt, OnPending hands the paid order on through PurchaseReceived, and
 * ConfirmAsync closes it at the store. Waits end with a store event, a timeout, a cancellation, a
 * disconnect or Dispose. A paid order stays in orders with its store order open until Reconcile
 * sees it confirmed, so a failed confirmation can be tried again.
 */
#include "game/shop/purchases/HostkitIapBackend.h"

#include "engine/async/Combine.h"
#include "engine/async/Limit.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "partners/MoravelSdk.h"

#include <fmt/format.h>

namespace KV
{

using Partners::StoreConnection, Partners::StoreFailure, Partners::StoreOrder, Partners::StoreOrderState,
    Partners::StoreProductPtr, Partners::StoreProductType;
using AttemptStatus = IapPurchaseAttemptStatus;
using Status = IapBackendStatus;

namespace
{

constexpr int MaximumRetryCount = 2;

// Whatever isn't Consumable goes to the store as NonConsumable. The catalogue request and the
// check in FindProductOf both use this, so the type asked for and the type sent back compare
// equal.
StoreProductType StoreTypeOf(IapProductKind kind)
{
    return kind == IapProductKind::Consumable ? StoreProductType::Consumable : StoreProductType::NonConsumable;
}

} // namespace

bool HostkitIapBackend::IsAvailable() const
{
    // hasProducts outlives a lost connection, so a reconnect alone makes the backend available
    // again.
    return hasProducts && !isDisposed && Store().Connection() == StoreConnection::Connected;
}

// Null for an unknown id and also for a product that the store's last list left out. The pointer
// leads into products, where OnProducts overwrites the metadata, so copy what must last.
const IapProductMetadata* HostkitIapBackend::FindProduct(std::string_view productId) const
{
    const Product* product = products.Find(productId);
    return product && product->Sold ? &product->Metadata : nullptr;
}

// Needs no connection: Reconcile sets the mark, and it stays while the store is away.
bool HostkitIapBackend::IsOwned(std::string_view productId) const
{
    const Product* product = products.Find(productId);
    return product && product->IsOwned;
}

// ---- Questions and answers

void HostkitIapBackend::Answer(Question& question, IapBackendResult result)
{
    // The question is emptied before it is answered, so code that resumes within TrySetResult
    // finds the place free. With no question open the result is dropped.
    if (const Question answered = std::exchange(question, nullptr)) answered->TrySetResult(std::move(result));
}

// Waits for the answer, for LongestSeconds, or for the end of the caller's token or of the
// lifetime, whichever is first. isInTime is empty when cancelled and false when late. The question
// isn't closed here, so a caller that has put one up takes it back afterwards.
Task<IapBackendResult> HostkitIapBackend::Wait(Task<IapBackendResult> answer, Status tooLate, Token cancellation)
{
    const CancellationSource both = CancellationSource::Linked({cancellation, lifetime.GetToken()});
    const std::optional<bool> isInTime = co_await UnlessCancelled(EndsWithin(LongestSeconds, answer, both.GetToken()));
    if (!isInTime || answer.IsCancelled()) co_return IapBackendResult{Status::Cancelled};
    if (*isInTime) co_return answer.Result();
    co_return IapBackendResult{tooLate,
                               tooLate == Status::Pending
                                   ? "The store restore is still pending. Its result will be reconciled when available."
                                   : "The store operation timed out."};
}

// ---- Start

Task<IapBackendResult> HostkitIapBackend::InitializeAsync(std::vector<IapProductDefinition> definitions,
                                                          Token cancellation)
{
    if (IsStopped(cancellation)) co_return IapBackendResult{Status::Cancelled};
    if (isInitializing) co_return IapBackendResult{Status::Busy};
    if (IsAvailable()) co_return co_await RefreshAsync(cancellation);
    // The definitions count until products is filled; a later start keeps that catalogue and
    // ignores what it is given. After a refusal products is still empty, so another list can be
    // passed.
    if (products.IsEmpty() && !TakeCatalogue(std::move(definitions)))
        co_return IapBackendResult{Status::Failed, "The product catalog contains an invalid or duplicate product."};
    if (products.IsEmpty())
        co_return IapBackendResult{Status::Unavailable, "No products are configured for this store."};

    // While this is set OnConnected fetches no purchases, because StartAsync does so at its end.
    // Settle turns a failure into an outcome, so the flag is cleared then, too.
    isInitializing = true;
    const Outcome<IapBackendResult> outcome = co_await Settle(StartAsync(cancellation));
    isInitializing = false;
    if (!outcome.IsFailed()) co_return outcome.IsCancelled() ? IapBackendResult{Status::Cancelled} : outcome.Value();
    catalogue = nullptr;
    const std::string error = DescribeError(outcome.Failure());
    Log::Error("[IAP] Store initialization failed: " + error);
    co_return IapBackendResult{Status::Failed, error};
}

// All or nothing: the list is built aside and moved into products once each entry has passed.
// Products a and b with the same StoreId are refused at b, since a store id must lead back to one
// product.
bool HostkitIapBackend::TakeCatalogue(std::vector<IapProductDefinition> definitions)
{
    OrderedMap<std::string, Product> taken;
    std::set<std::string> storeIds;
    for (IapProductDefinition& definition : definitions)
    {
        const bool hasNames = !Trim(definition.Id).empty() && !Trim(definition.StoreId).empty();
        if (!hasNames || !storeIds.insert(definition.StoreId).second) return false;
        // Copied first, because the definition is moved away in the same call that needs its id as
        // the key.
        const std::string id = definition.Id;
        if (!taken.Add(id, {std::move(definition)})) return false;
    }
    products = std::move(taken);
    return true;
}

void HostkitIapBackend::Listen()
{
    // A second start comes here again, and double subscriptions would handle each event twice.
    if (!subscriptions.empty()) return;
    Partners::StoreService& store = Store();
    subscriptions.push_back(store.Connected.Subscribe([this] { OnConnected(); }));
    subscriptions.push_back(store.Disconnected.Subscribe([this](const std::string& why) { OnDisconnected(why); }));
    subscriptions.push_back(store.ProductsFetched.Subscribe([this](const auto& sold) { OnProducts(sold); }));
    subscriptions.push_back(store.ProductsFetchFailed.Subscribe([this](const std::string& reason) {
        if (!hasProducts) Answer(catalogue, {Status::Failed, reason});
    }));
    subscriptions.push_back(store.PurchasePending.Subscribe([this](const StoreOrder& order) { OnPending(order); }));
    subscriptions.push_back(store.PurchaseConfirmed.Subscribe([this](const StoreOrder& order) { OnConfirmed(order); }));
    subscriptions.push_back(store.PurchaseFailed.Subscribe([this](const StoreOrder& order) { OnFailed(order); }));
    subscriptions.push_back(store.PurchaseDeferred.Subscribe([this](const StoreOrder& order) { OnDeferred(order); }));
    subscriptions.push_back(store.PurchasesFetched.Subscribe([this](const auto& bought) { OnPurchases(bought); }));
    subscriptions.push_back(store.PurchasesFetchFailed.Subscribe(
        [this](const std::string& reason) { Answer(purchases, {Status::Failed, reason}); }));
    store.Reconnects = MaximumRetryCount;
}

/// Connects, asks what is for sale, and then what was bought.
Task<IapBackendResult> HostkitIapBackend::StartAsync(Token cancellation)
{
    // Before connecting, so that events raised on the way aren't missed.
    Listen();
    if (Store().Connection() != StoreConnection::Connected)
    {
        const IapBackendResult connected = co_await Wait(ConnectAsync(), Status::Failed, cancellation);
        if (!connected.IsSuccess()) co_return connected;
    }

    const auto question = std::make_shared<CompletionSource<IapBackendResult>>();
    // Put up before FetchProducts, in case the store answers within the call. The local copy lets
    // the code below clear this question and not a later one.
    catalogue = question;
    std::vector<Partners::StoreProductDefinition> definitions;
    for (const auto& [id, product] : products)
        definitions.push_back({id, product.Definition.StoreId, StoreTypeOf(product.Definition.Kind)});
    Store().FetchProducts(std::move(definitions));
    const IapBackendResult fetched = co_await Wait(question->GetTask(), Status::Failed, cancellation);
    if (catalogue == question) catalogue = nullptr;
    // The purchases come last because FetchAsync answers Unavailable until OnProducts has set
    // hasProducts. Their result becomes that of the whole start.
    co_return fetched.IsSuccess() ? co_await FetchAsync(false, cancellation) : fetched;
}

Task<IapBackendResult> HostkitIapBackend::ConnectAsync()
{
    co_await Store().Connect();
    // Connect may return without a connection, so the state decides.
    if (Store().Connection() == StoreConnection::Connected) co_return IapBackendResult{Status::Succeeded};
    co_return IapBackendResult{Status::Unavailable, "Store connection attempts were exhausted."};
}

void HostkitIapBackend::OnConnected()
{
    MetadataChanged.Raise();
    // Orders may have changed while the connection was gone, so they are asked for again. During
    // the start StartAsync does this itself.
    if (hasProducts && !isInitializing) Forget(FetchAsync(false, lifetime.GetToken()));
}

// Whatever waits for the store ends now as Unavailable and not at its timeout. The orders stay in
// the map, so an open one can be confirmed after a reconnect.
void HostkitIapBackend::OnDisconnected(const std::string& reason)
{
    const IapBackendResult lost{Status::Unavailable, reason};
    Answer(catalogue, lost);
    Answer(purchases, lost);
    for (auto& [id, order] : orders)
        Answer(order.Confirmation, lost);
    EndAttempt({AttemptStatus::Unavailable, std::nullopt, reason});
    MetadataChanged.Raise();
}

void HostkitIapBackend::OnProducts(const std::vector<StoreProductPtr>& sold)
{
    // Each list replaces the last: a product that is missing from it loses Sold and can't be
    // bought. With three configured and one returned, hasProducts is still true and the start goes
    // on.
    hasProducts = false;
    for (auto& [id, product] : products)
        product.Sold = nullptr;
    for (const StoreProductPtr& found : sold)
    {
        // Wrapped as an order of one item, to pass the same check as a purchase. Of doubles in the
        // list the first one counts.
        Product* product = FindProductOf({.Cart = {{found}}});
        if (!product || product->Sold) continue;
        product->Sold = found;
        product->Metadata = {found->LocalizedPrice, found->CurrencyCode, found->Price, found->IsAvailable};
        hasProducts = true;
    }
    MetadataChanged.Raise();
    Answer(catalogue, hasProducts
                          ? IapBackendResult{Status::Succeeded}
                          : IapBackendResult{Status::Unavailable, "The store returned no configured products."});
}

// ---- What was bought

Task<IapBackendResult> HostkitIapBackend::RefreshAsync(Token cancellation)
{
    return FetchAsync(false, std::move(cancellation));
}

Task<IapBackendResult> HostkitIapBackend::RestoreAsync(Token cancellation)
{
    // Where HasRestore is false this is a plain fetch, and a timeout then gives Failed and not
    // Pending.
    return FetchAsync(HasRestore(), std::move(cancellation));
}

Task<IapBackendResult> HostkitIapBackend::FetchAsync(bool isRestore, Token cancellation)
{
    if (IsStopped(cancellation)) co_return IapBackendResult{Status::Cancelled};
    if (!IsAvailable()) co_return IapBackendResult{Status::Unavailable};
    // One fetch at a time, and none while an attempt runs; PurchaseAsync refuses the other way
    // round.
    if (purchases || attempt) co_return IapBackendResult{Status::Busy};

    const auto question = std::make_shared<CompletionSource<IapBackendResult>>();
    purchases = question;
    // IsTold covers a single fetch. Cleared here, it lets OnPending announce an unconfirmed order
    // again, but once even if the store lists it twice.
    for (auto& [id, order] : orders)
        order.IsTold = false;
    if (isRestore)
        Store().Restore([self = Ref(this), question](bool isPossible, const std::string& reason) {
            // A restore that isn't possible is answered here, success by OnPurchases. The question
            // is compared because this may be called after the wait has timed out and another
            // fetch has begun.
            if (!isPossible && self && self->purchases == question) Answer(self->purchases, {Status::Failed, reason});
        });
    else
        Store().FetchPurchases();
    const IapBackendResult result =
        co_await Wait(question->GetTask(), isRestore ? Status::Pending : Status::Failed, cancellation);
    if (purchases == question) purchases = nullptr;
    co_return result;
}

// Confirmed orders go first, so that a pending entry for the same transaction isn't announced as
// new. The deferred marks are then wiped and set anew from the list. The answer comes after them,
// because OnPending needs purchases to tell repeats, and whoever awaits the fetch then finds the
// orders in place.
void HostkitIapBackend::OnPurchases(const Partners::StorePurchases& bought)
{
    for (const StoreOrder& order : bought.Confirmed)
        Reconcile(order);
    for (const StoreOrder& order : bought.Pending)
        OnPending(order);
    for (auto& [id, product] : products)
        product.IsDeferred = false;
    for (const StoreOrder& order : bought.Deferred)
        OnDeferred(order);
    Answer(purchases, {Status::Succeeded});
    MetadataChanged.Raise();
}

/// The product of the first item, if it is one of ours in every respect.
HostkitIapBackend::Product* HostkitIapBackend::FindProductOf(const StoreOrder& order)
{
    if (order.Cart.empty() || !order.Cart[0].Product) return nullptr;
    const Partners::StoreProductDefinition& sold = order.Cart[0].Product->Definition;
    // The id is tried first, then the StoreId, which TakeCatalogue keeps unique. Either way
    // StoreId and type must agree: an order with the id of a but the StoreId of b gives null.
    Product* product = products.Find(sold.Id);
    if (!product)
        for (auto& [id, other] : products)
            if (other.Definition.StoreId == sold.StoreId) product = &other;
    const bool isSame =
        product && product->Definition.StoreId == sold.StoreId && StoreTypeOf(product->Definition.Kind) == sold.Type;
    return isSame ? product : nullptr;
}

std::string HostkitIapBackend::IdOf(const StoreOrder& order) const
{
    // The prefix keeps equal ids of two stores apart: 71 becomes "google:71" or "apple:71". This
    // is the key of orders, and ConfirmAsync and ReportPurchase expect it in this form.
    return (platform == StorePlatform::Apple ? "apple:" : "google:") + order.TransactionId;
}

/// For an order that isn't for one piece of one product of ours, the reason.
std::expected<IapTransaction, const char*> HostkitIapBackend::Read(const StoreOrder& order)
{
    // A blank transaction id would give different orders one key, and a quantity of 2 would be
    // passed on as the fixed 1 below.
    if (order.Cart.size() != 1 || order.Cart[0].Quantity != 1 || Trim(order.TransactionId).empty())
        return std::unexpected("[IAP] A store order has an unsupported shape or no stable transaction identity and "
                               "cannot be processed.");
    const Product* product = FindProductOf(order);
    if (!product) return std::unexpected("[IAP] A store order contains an unknown product and cannot be processed.");
    return IapTransaction{IdOf(order), product->Definition.Id, product->Definition.StoreId, 1};
}

void HostkitIapBackend::OnPending(const StoreOrder& order)
{
    const auto transaction = Read(order);
    if (!transaction)
    {
        Log::Error(transaction.error());
        // An order for two pieces still names its product, so the waiting purchase ends as Failed
        // and not by timeout. Nothing is recorded.
        if (const Product* product = FindProductOf(order))
            EndAttemptOf(product->Definition.Id,
                         {AttemptStatus::Failed, std::nullopt,
                          "The paid store order could not be processed and remains unconfirmed."});
        return;
    }
    // Read has found this product already, so Find can't give null. The payment has come, which
    // ends the deferral.
    products.Find(transaction->ProductId)->IsDeferred = false;

    Order* known = orders.Find(transaction->TransactionId);
    if (known && !known->Transaction.IsForSameAs(*transaction))
    {
        Log::Error("[IAP] A paid order conflicts with the product previously recorded for its transaction identity and "
                   "remains unconfirmed.");
        return EndAttemptOf(transaction->ProductId,
                            {AttemptStatus::Failed, std::nullopt,
                             "The paid store order conflicts with an existing transaction and remains unconfirmed."});
    }
    // A confirmed order isn't announced again, though it still ends the attempt as Paid below. For
    // an open one the newest store order is kept, as ConfirmAsync hands it back to the store.
    if (!known || !known->IsConfirmed())
    {
        if (!known) known = &(orders[transaction->TransactionId] = {.Transaction = *transaction});
        known->Open = order;
        // Outside a fetch purchases is null, so the event is raised each time. Within one, the
        // first sighting raises it and sets IsTold, and the second stays silent.
        const bool isRepeated = purchases && known->IsTold;
        known->IsTold = purchases != nullptr;
        if (!isRepeated) PurchaseReceived.Raise(*transaction);
    }
    // After PurchaseReceived, so its listeners have heard of the order before the buyer's wait
    // ends.
    EndAttemptOf(transaction->ProductId, {AttemptStatus::Paid, *transaction});
}

// ---- Confirming

Task<IapBackendResult> HostkitIapBackend::ConfirmAsync(std::string transactionId, Token cancellation)
{
    if (IsStopped(cancellation)) co_return IapBackendResult{Status::Cancelled};
    Order* order = orders.Find(transactionId);
    // Stands before the check of the connection, so a repeated call for a finished order succeeds
    // offline, too.
    if (order && order->IsConfirmed()) co_return IapBackendResult{Status::Succeeded};
    if (!IsAvailable()) co_return IapBackendResult{Status::Unavailable};
    if (!order) co_return IapBackendResult{Status::Failed, "No pending store order exists for this transaction."};
    if (order->Confirmation) co_return IapBackendResult{Status::Busy};

    const auto question = std::make_shared<CompletionSource<IapBackendResult>>();
    // Put up before Confirm, in case the store answers within the call.
    order->Confirmation = question;
    Store().Confirm(*order->Open);
    const IapBackendResult result = co_await Wait(question->GetTask(), Status::Failed, cancellation);
    // Looked up again, since the map may have changed during the wait. After a timeout the order
    // stays open for another try, and OnConfirmed still takes in a late confirmation.
    if (Order* still = orders.Find(transactionId); still && still->Confirmation == question)
        still->Confirmation = nullptr;
    co_return result;
}

void HostkitIapBackend::OnConfirmed(const StoreOrder& order)
{
    if (order.TransactionId.empty()) return;
    const bool isConfirmed = order.State == StoreOrderState::Confirmed;
    if (isConfirmed && Reconcile(order)) return;
    // The confirmation has failed or doesn't fit. The key comes from IdOf and not from Read, so an
    // order with an unusable cart still reaches whoever waits for it.
    Order* known = orders.Find(IdOf(order));
    if (!known) return;
    const std::string message = isConfirmed ? "The confirmed order could not be reconciled with this transaction."
                                : order.State == StoreOrderState::Failed
                                    ? fmt::format("{}: {}", EnumName(order.Failure), order.Details)
                                    : "The store returned an unknown confirmation result.";
    Answer(known->Confirmation, {Status::Failed, message});
}

/// Takes note of a finished order. False when it can't be the one that we know.
bool HostkitIapBackend::Reconcile(const StoreOrder& order)
{
    const auto transaction = Read(order);
    if (!transaction)
    {
        Log::Warning("[IAP] Ignoring a confirmed order with an unknown product, unsupported cart, or missing "
                     "transaction identity.");
        return false;
    }
    Order* known = orders.Find(transaction->TransactionId);
    if (known && !known->Transaction.IsForSameAs(*transaction))
    {
        Log::Error("[IAP] A confirmed order does not match the recorded transaction product.");
        return false;
    }
    // An order first seen as confirmed is recorded without an open store order, so that it is
    // known as finished from the start.
    if (!known) known = &(orders[transaction->TransactionId] = {.Transaction = *transaction});
    // The receipt goes with it, so ReportPurchase has to come earlier.
    known->Open.reset();
    Product& product = *products.Find(transaction->ProductId);
    // A consumable is never marked as owned. The "or" keeps a mark that was set before.
    product.IsOwned |= product.Definition.Kind == IapProductKind::NonConsumable;
    Answer(known->Confirmation, {Status::Succeeded});
    return true;
}

void HostkitIapBackend::ReportPurchase(std::string_view transactionId, std::string_view placement)
{
    Order* order = orders.Find(transactionId);
    // Does nothing once the order is reported, or once Reconcile has dropped the store order.
    if (isDisposed || !order || order->IsReported || !order->Open) return;
    if (order->Open->Receipt.empty())
        return Log::Error("[IAP] Cannot report a purchase without its store receipt and transaction identity.");
    try
    {
        Partners::MoravelSdk::Current().TrackOrder(*order->Open->Cart[0].Product, placement, order->Open->Receipt,
                                                   order->Open->TransactionId);
        // Set after TrackOrder has returned, so a further call tries again after an exception.
        // That is logged and goes no further, and the purchase isn't disturbed by it.
        order->IsReported = true;
    }
    catch (const std::exception& error)
    {
        Log::Error(std::string("[IAP] Purchase reporting failed: ") + error.what());
    }
}

// ---- Buying

Task<IapPurchaseAttemptResult> HostkitIapBackend::PurchaseAsync(std::string productId, Token cancellation)
{
    const auto refuse = [](AttemptStatus status) { return IapPurchaseAttemptResult{status}; };
    if (IsStopped(cancellation)) co_return refuse(AttemptStatus::Cancelled);
    const Product* product = products.Find(productId);
    if (!IsAvailable() || !product || !product->Sold || !product->Sold->IsAvailable)
        co_return refuse(AttemptStatus::Unavailable);
    if (attempt || purchases) co_return refuse(AttemptStatus::Busy);
    if (product->IsDeferred) co_return refuse(AttemptStatus::Deferred);
    // A paid order of this product that isn't confirmed yet blocks a second purchase until it is.
    for (const auto& [id, order] : orders)
        if (order.Transaction.ProductId == productId && !order.IsConfirmed()) co_return refuse(AttemptStatus::Busy);

    const auto started = std::make_shared<Attempt>(productId);
    // In place before Purchase, so an answer within that call finds its attempt.
    attempt = started;
    const Task<IapPurchaseAttemptResult> answer = started->Answer.GetTask();
    try
    {
        Store().Purchase(*product->Sold);
    }
    catch (const std::exception& error)
    {
        EndAttempt({AttemptStatus::Failed, std::nullopt, error.what()});
    }
    Forget(GiveUpInTime(started));
    // Cancelling ends the caller's wait and not the attempt. Until that has ended, further
    // purchases get Busy.
    const auto result = co_await UnlessCancelled(Abandonable(answer, cancellation));
    co_return result ? *result : refuse(AttemptStatus::Cancelled);
}

/// The player needn't wait any longer. What he is to pay later can't be bought a second time.
Task<> HostkitIapBackend::GiveUpInTime(std::shared_ptr<Attempt> expected)
{
    const bool isInTime = co_await EndsWithin(LongestSeconds, expected->Answer.GetTask(), lifetime.GetToken());
    // The attempt may have ended in the meantime, and a newer one mustn't be closed in its place.
    if (isInTime || attempt != expected) co_return;
    // PurchaseAsync refuses this product until OnPending, OnFailed or a fetched list lifts the
    // mark.
    products.Find(expected->ProductId)->IsDeferred = true;
    EndAttempt({AttemptStatus::Deferred, std::nullopt,
                "The store purchase is still pending. Its final result will be delivered when available."});
}

void HostkitIapBackend::EndAttempt(IapPurchaseAttemptResult result)
{
    // Emptied before it is answered, as in Answer, so whoever resumes finds no attempt in the way.
    if (const auto ended = std::exchange(attempt, nullptr)) ended->Answer.TrySetResult(std::move(result));
}

void HostkitIapBackend::EndAttemptOf(std::string_view productId, IapPurchaseAttemptResult result)
{
    // An order can arrive for another product, such as one paid earlier. The running attempt isn't
    // touched by that.
    if (attempt && attempt->ProductId == productId) EndAttempt(std::move(result));
}

void HostkitIapBackend::OnFailed(const StoreOrder& order)
{
    Product* product = FindProductOf(order);
    if (product) product->IsDeferred = false;
    // A failure without a product of ours is put down to the running attempt, as there is one at
    // most. A failure of another product leaves the attempt alone.
    if (!attempt || (product && product->Definition.Id != attempt->ProductId)) return;
    const bool isCancelled = order.Failure == StoreFailure::UserCancelled;
    EndAttempt({isCancelled ? AttemptStatus::Cancelled : AttemptStatus::Failed, std::nullopt,
                fmt::format("{}: {}", EnumName(order.Failure), order.Details)});
}

void HostkitIapBackend::OnDeferred(const StoreOrder& order)
{
    Product* product = order.Cart.size() == 1 ? FindProductOf(order) : nullptr;
    if (!product) return;
    // The attempt ends, but the purchase is still open: once it is paid, the order comes through
    // OnPending.
    product->IsDeferred = true;
    EndAttemptOf(product->Definition.Id, {AttemptStatus::Deferred});
}

void HostkitIapBackend::Dispose()
{
    // A second call does nothing. The subscriptions go first, so no store event comes in while the
    // questions are being closed.
    if (std::exchange(isDisposed, true)) return;
    subscriptions.clear();
    Answer(catalogue, {Status::Cancelled});
    Answer(purchases, {Status::Cancelled});
    EndAttempt({AttemptStatus::Cancelled});
    for (auto& [id, order] : orders)
        Answer(order.Confirmation, {Status::Cancelled});
    // Ends the waits that have no question, such as the one for ConnectAsync. The others have got
    // their answer above.
    lifetime.Cancel();
}

} // namespace KV
