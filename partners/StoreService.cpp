/*
 * Plays a store with a connection, offers, purchases and confirmations, with Behaviour choosing
 * the outcomes. Calls such as Purchase and Confirm start a task that waits a while, checks the
 * connection and answers through events. An order begins as Pending when paid or as Deferred when
 * paid later, becomes Pending through Pay, and on confirmation is erased if consumable or kept as
 * Confirmed. Orders change only through Write, which saves a changed copy before it replaces
 * state, so a pointer from FindOrder mustn't be used after a Write.
 */
#include "partners/StoreService.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/core/OrderedMap.h"
#include "engine/data/Json.h"
#include "engine/debug/DebugPage.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/host/Application.h"
#include "partners/internal/StateFile.h"

#include <algorithm>
#include <fmt/format.h>

using namespace Engine;

namespace Partners
{

namespace
{

constexpr double ReconnectSeconds = 5;
constexpr std::int64_t PayLaterTicks = 60 * Clock::TicksPerSecond;
constexpr std::string_view NotConnected = "The store isn't connected.";
constexpr std::string_view ListenerFailed = "A listener to the store failed: {0}";

/// What Products.json says of one product.
struct Offer
{
    std::string LocalizedPrice, CurrencyCode;
    double Price = 0;
    bool IsAvailable = true;

    BOOST_DESCRIBE_CLASS(Offer, (), (LocalizedPrice, CurrencyCode, Price, IsAvailable), (), ())
};

Token Exit()
{
    return Application::Current().ExitToken();
}

LocalizedString Text(std::string entry)
{
    return LocalizedString("Partners", std::move(entry));
}

StoreOrder Failed(StoreProductPtr product, StoreFailure failure, std::string details = {})
{
    return {.State = StoreOrderState::Failed,
            .Cart = {{std::move(product)}},
            .Failure = failure,
            .Details = std::move(details)};
}

} // namespace

StoreService& StoreService::Current()
{
    return Application::Current().Shared<StoreService>();
}

StoreService::StoreService()
    : state(ReadState<State>(PartnersFile("Store.json"))), page(std::make_unique<DebugPage>("Partners"))
{
    AddOptions();
    // The timers of PayInTime end with the program, so each order still Deferred gets a new one
    // for its stored due time.
    for (const Stored& order : state.Orders)
        if (order.State == StoreOrderState::Deferred) Forget(PayInTime(order.Id, order.DueUtcTicks));
}

StoreService::~StoreService() = default;

void StoreService::AddOptions()
{
    page->Value("Store", "Connection", [this] { return connection; });
    page->Action("Store", "Disconnect", [this] { Disconnect("The debug panel has cut the connection."); });
    page->Value("Store", "Orders", [this] { return ListOrders(); });
    page->Action("Store", "BuyTestProduct", [this] { Forget(BuyTestProduct()); });
    page->Action("Store", "Approve", [this] { Approve(); });
    page->Action("Store", "ConfirmOrders", [this] {
        for (const Stored& order : state.Orders)
            if (order.State == StoreOrderState::Pending) Confirm(Describe(order));
    });
    page->Fields("Store", Behaviour);
}

Task<> StoreService::BuyTestProduct()
{
    co_await Connect();
    Purchase({.Definition = {.Id = "test", .StoreId = "test.product"}});
}

std::string StoreService::ListOrders() const
{
    std::string list;
    for (const Stored& order : state.Orders)
        list += fmt::format("{}{}: {}", list.empty() ? "" : "\n", order.Product.StoreId, EnumName(order.State));
    return list;
}

// ---- Connection

Task<> StoreService::Connect()
{
    // Calls made while an attempt runs share its task, so Connected is raised once for all of
    // them. The task also ends when the attempt fails, so callers have to look at connection
    // afterwards.
    if (connecting.IsDone()) connecting = TryToConnect();
    return connecting;
}

Task<> StoreService::TryToConnect()
{
    if (connection == StoreConnection::Connected) co_return;
    connection = StoreConnection::Connecting;
    co_await Delay(Behaviour.DelaySeconds, Exit(), Time::Real);
    connection = Behaviour.Connects ? StoreConnection::Connected : StoreConnection::Unavailable;
    if (Behaviour.Connects) Connected.RaiseEach(ListenerFailed);
}

void StoreService::Disconnect(std::string reason)
{
    if (connection == StoreConnection::Disconnected) return;
    // Changed before Reconnect starts, because its loop ends at once on Connected. The event is
    // posted, so listeners hear of it after this call.
    connection = StoreConnection::Disconnected;
    Forget(Reconnect());
    Post([this, reason = std::move(reason)] { Disconnected.RaiseEach(ListenerFailed, reason); });
}

Task<> StoreService::Reconnect()
{
    // The wait precedes each attempt: the first begins 5 s after the cut, the next 5 s after the
    // first has ended. A connection made by the game meanwhile ends the loop.
    for (int attempt = 0; attempt < Reconnects && connection != StoreConnection::Connected; attempt++)
    {
        co_await Delay(ReconnectSeconds, Exit(), Time::Real);
        co_await Connect();
    }
}

// ---- What is for sale

void StoreService::FetchProducts(std::vector<StoreProductDefinition> definitions)
{
    Forget(AnswerProducts(std::move(definitions)));
}

Task<> StoreService::AnswerProducts(std::vector<StoreProductDefinition> definitions)
{
    co_await Delay(Behaviour.DelaySeconds, Exit(), Time::Real);
    if (connection != StoreConnection::Connected)
    {
        ProductsFetchFailed.RaiseEach(ListenerFailed, std::string(NotConnected));
        co_return;
    }
    // Read anew for each fetch, so an edited file counts from the next one. The list of products
    // is replaced, not extended.
    const auto offers = ReadState<OrderedMap<std::string, Offer>>(PartnersFile("Products.json"));
    products.clear();
    for (StoreProductDefinition& definition : definitions)
    {
        // Looked up before the definition is moved into the product, which leaves its StoreId
        // unfit as a key.
        const Offer* found = offers.Find(definition.StoreId);
        const Offer offer = found ? *found : Offer();
        products.push_back(std::make_shared<StoreProduct>(std::move(definition), offer.LocalizedPrice,
                                                          offer.CurrencyCode, offer.Price, offer.IsAvailable));
    }
    ProductsFetched.RaiseEach(ListenerFailed, auto(products));
}

/// As it is sold now; an old order may be for something that isn't.
StoreProductPtr StoreService::ProductOf(const StoreProductDefinition& definition) const
{
    // The whole definition has to match, Id and Type included. Otherwise a product is made up with
    // the defaults of StoreProduct, available and without a price, so Refusal doesn't turn away
    // one that was never fetched.
    const auto found = std::ranges::find_if(
        products, [&](const StoreProductPtr& product) { return product->Definition == definition; });
    return found == products.end() ? std::make_shared<StoreProduct>(definition) : *found;
}

// ---- Purchases

void StoreService::Purchase(const StoreProduct& product)
{
    Forget(AnswerPurchase(std::make_shared<StoreProduct>(product)));
}

Task<> StoreService::AnswerPurchase(StoreProductPtr product)
{
    StoreAnswer answer = Behaviour.Purchases;
    StoreFailure refusal = Refusal(*product);
    if (refusal == StoreFailure::None && answer == StoreAnswer::Ask) answer = co_await Ask(product);
    co_await Delay(Behaviour.DelaySeconds, Exit(), Time::Real);

    if (refusal == StoreFailure::None && answer == StoreAnswer::Cancel) refusal = StoreFailure::UserCancelled;
    if (refusal == StoreFailure::None && answer == StoreAnswer::Decline) refusal = StoreFailure::PaymentDeclined;
    if (refusal == StoreFailure::None) refusal = Refusal(*product); // something may have happened meanwhile
    if (refusal != StoreFailure::None)
    {
        Tell(PurchaseFailed, Failed(product, refusal));
        co_return;
    }
    const bool isPaid = answer == StoreAnswer::Pay;
    // Each half is padded to 16 hex digits: 0x2a becomes 000000000000002a. Describe gives the id
    // out as the transaction id, by which AnswerConfirmation finds the order again.
    const Stored order{.Id = fmt::format("{:016x}{:016x}", random.Bits(), random.Bits()),
                       .Product = product->Definition,
                       .Quantity = Behaviour.Quantity,
                       .State = isPaid ? StoreOrderState::Pending : StoreOrderState::Deferred,
                       .DueUtcTicks = Clock::Current().UtcTicks() + PayLaterTicks};
    // Stored before anyone hears of it: when writing fails, the books don't hold the order and the
    // purchase ends as Failed.
    if (const std::string fault = Write([&](State& next) { next.Orders.push_back(order); }); !fault.empty())
    {
        Tell(PurchaseFailed, Failed(product, StoreFailure::Unknown, fault));
        co_return;
    }
    if (isPaid) co_return co_await Deliver(order.Id);
    Forget(PayInTime(order.Id, order.DueUtcTicks));
    Tell(PurchaseDeferred, Describe(order));
}

// The cart must hold at least one item, as the first names the product in the log: Store:
// test.product: Failed, UserCancelled.
void StoreService::Tell(Event<StoreOrder>& event, const StoreOrder& order)
{
    const std::string reason =
        order.State == StoreOrderState::Failed ? fmt::format(", {}", EnumName(order.Failure)) : "";
    Log::Info(fmt::format("Store: {}: {}{}", order.Cart[0].Product->Definition.StoreId, EnumName(order.State), reason));
    event.RaiseEach(ListenerFailed, order);
}

/// Why it can't be bought now.
StoreFailure StoreService::Refusal(const StoreProduct& product) const
{
    if (connection != StoreConnection::Connected) return StoreFailure::StoreUnavailable;
    if (!ProductOf(product.Definition)->IsAvailable) return StoreFailure::ProductUnavailable;
    // The first order with the same StoreId decides. A confirmed consumable has left the list and
    // can be bought again, so a Confirmed order here is of another type and means the product is
    // owned.
    for (const Stored& order : state.Orders)
        if (order.Product.StoreId == product.Definition.StoreId)
            return order.State == StoreOrderState::Confirmed ? StoreFailure::AlreadyOwned : StoreFailure::PendingOrder;
    return StoreFailure::None;
}

Task<StoreAnswer> StoreService::Ask(StoreProductPtr product)
{
    const std::string& price = product->LocalizedPrice;
    const std::string pressed = co_await SystemDialogs::Current().Show(
        {.Title = Text("Store"),
         .Text = Text("StoreText").With(product->Definition.StoreId + (price.empty() ? "" : ", " + price)),
         .Buttons = {Text("Cancel"), Text("PayLater"), Text("Pay")}},
        Exit());
    // The buttons bear the names of StoreAnswer values, so the pressed one is parsed directly. An
    // answer that matches none counts as Cancel.
    co_return ParseEnum<StoreAnswer>(pressed).value_or(StoreAnswer::Cancel);
}

// Waits for what is left until the due time, within 0 and 60 s. If the program restarts 45 s after
// the purchase, 15 s remain; an hour later it is 0. With the clock set back by an hour just after
// the purchase, 3660 s are cut to 60.
Task<> StoreService::PayInTime(std::string id, std::int64_t dueUtcTicks)
{
    // The device's clock may have been set back meanwhile.
    const std::int64_t left = std::clamp<std::int64_t>(dueUtcTicks - Clock::Current().UtcTicks(), 0, PayLaterTicks);
    co_await Delay(Clock::ToSeconds(left), Exit(), Time::Real);
    Pay(id);
}

void StoreService::Approve()
{
    // Runs over a copy, because Pay replaces state through Write; the ids passed on as views point
    // into that copy too.
    for (const Stored& order : auto(state.Orders))
        Pay(order.Id);
}

void StoreService::Pay(std::string_view id)
{
    const Stored* const order = FindOrder(state, id);
    // Approve and PayInTime may both come for one order. The later finds it no longer Deferred, or
    // gone, and does nothing.
    if (!order || order->State != StoreOrderState::Deferred) return;
    // FindOrder can't miss here, as next is a copy of the state in which the order was just found.
    const std::string fault = Write([&](State& next) { FindOrder(next, id)->State = StoreOrderState::Pending; });
    if (fault.empty()) Forget(Deliver(std::string(id)));
}

/// Tells the game of a paid order. When that isn't possible now, the next fetch does.
Task<> StoreService::Deliver(std::string id)
{
    for (int time = 0; time < (Behaviour.DeliversTwice ? 2 : 1); time++)
    {
        // The order is looked up again after each wait, since state may have been replaced
        // meanwhile. With DeliversTwice, the second telling is left out if the order is confirmed
        // by then.
        co_await NextFrame(Exit());
        const Stored* const order = FindOrder(state, id);
        if (!order || order->State != StoreOrderState::Pending || connection != StoreConnection::Connected) co_return;
        StoreOrder reported = Describe(*order);
        if (!Behaviour.DeliversProduct.empty())
            for (const StoreProductPtr& product : products)
                if (product->Definition.StoreId == Behaviour.DeliversProduct) reported.Cart[0].Product = product;
        Tell(PurchasePending, reported);
    }
}

void StoreService::Confirm(const StoreOrder& order)
{
    Forget(AnswerConfirmation(order));
}

Task<> StoreService::AnswerConfirmation(StoreOrder order)
{
    co_await Delay(Behaviour.DelaySeconds, Exit(), Time::Real);
    // Failures go out through PurchaseConfirmed as well, so its listeners have to look at State.
    // The stored order stays as it was.
    const auto fail = [&](StoreFailure failure, std::string details) {
        order.State = StoreOrderState::Failed;
        order.Failure = failure;
        order.Details = std::move(details);
        Tell(PurchaseConfirmed, order);
    };
    if (connection != StoreConnection::Connected) co_return fail(StoreFailure::StoreUnavailable, "");
    if (Behaviour.FailsConfirmations) co_return fail(StoreFailure::Unknown, "The store was told to refuse.");
    // A consumable confirmed before is gone, so a second confirmation fails here; another type is
    // found as Confirmed and answered once more.
    const Stored* const known = FindOrder(state, order.TransactionId);
    if (!known || known->State == StoreOrderState::Deferred)
        co_return fail(StoreFailure::Unknown, "There is no such open order.");

    // A copy, because Write replaces the list that known points into, and the last line describes
    // an order that may be erased.
    Stored stored = *known;
    stored.State = StoreOrderState::Confirmed;
    const std::string fault = Write([&](State& next) {
        if (stored.Product.Type == StoreProductType::Consumable)
            std::erase_if(next.Orders, [&](const Stored& old) { return old.Id == stored.Id; });
        else
            *FindOrder(next, stored.Id) = stored;
    });
    if (!fault.empty()) co_return fail(StoreFailure::Unknown, fault);
    Tell(PurchaseConfirmed, Describe(stored));
}

void StoreService::FetchPurchases()
{
    Forget(AnswerPurchases());
}

Task<> StoreService::AnswerPurchases()
{
    co_await Delay(Behaviour.DelaySeconds, Exit(), Time::Real);
    if (connection != StoreConnection::Connected)
    {
        PurchasesFetchFailed.RaiseEach(ListenerFailed, std::string(NotConnected));
        co_return;
    }
    StorePurchases purchases;
    for (const Stored& order : state.Orders)
        (order.State == StoreOrderState::Confirmed ? purchases.Confirmed
         : order.State == StoreOrderState::Pending ? purchases.Pending
                                                   : purchases.Deferred)
            .push_back(Describe(order));
    // Runs over described copies, so listeners may change the stored orders. The paid ones are
    // told singly before the whole list.
    for (const StoreOrder& order : purchases.Pending)
        Tell(PurchasePending, order);
    PurchasesFetched.RaiseEach(ListenerFailed, purchases);
}

void StoreService::Restore(std::function<void(bool, std::string)> answered)
{
    Forget(AnswerRestore(std::move(answered)));
}

Task<> StoreService::AnswerRestore(std::function<void(bool, std::string)> answered)
{
    co_await Delay(Behaviour.DelaySeconds, Exit(), Time::Real);
    const bool isPossible = connection == StoreConnection::Connected;
    // Tells only whether the store can be reached; the purchases follow through the events of
    // FetchPurchases. The function mustn't be empty.
    answered(isPossible, isPossible ? "" : std::string(NotConnected));
    if (isPossible) FetchPurchases();
}

// ---- The store's books

/// What isn't on the disk hasn't happened. Gives what went wrong, which is also logged.
std::string StoreService::Write(const std::function<void(State&)>& change)
{
    // The change is made on a copy, so after a failed write memory still holds the old orders. An
    // empty result means success.
    State next = state;
    change(next);
    try
    {
        WriteState(PartnersFile("Store.json"), next);
    }
    catch (const std::exception& error)
    {
        Log::Exception(std::current_exception());
        return error.what();
    }
    state = std::move(next);
    return {};
}

StoreService::Stored* StoreService::FindOrder(State& state, std::string_view id)
{
    const auto found = std::ranges::find(state.Orders, id, &Stored::Id);
    return found == state.Orders.end() ? nullptr : &*found;
}

StoreOrder StoreService::Describe(const Stored& stored) const
{
    return {.State = stored.State,
            .Cart = {{ProductOf(stored.Product), stored.Quantity}},
            .TransactionId = stored.Id,
            .Receipt = WriteJson(stored, Json::Plain)};
}

} // namespace Partners
