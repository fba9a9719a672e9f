#pragma once

#include "engine/async/Task.h"
#include "engine/core/Event.h"
#include "engine/core/Living.h"
#include "engine/core/Random.h"
#include "partners/StoreOrder.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{
class DebugPage;
}

namespace Partners
{

enum class StoreConnection
{
    Disconnected,
    Connecting,
    Connected,
    Unavailable
};
BOOST_DESCRIBE_ENUM(StoreConnection, Disconnected, Connecting, Connected, Unavailable)

/// What becomes of a purchase.
enum class StoreAnswer
{
    Ask, // a dialog lets the player choose
    Pay,
    PayLater, // in a minute, or as soon as it is approved
    Cancel,
    Decline
};
BOOST_DESCRIBE_ENUM(StoreAnswer, Ask, Pay, PayLater, Cancel, Decline)

/// How the store behaves. Tests set it, and so does the debug panel.
struct StoreBehaviour
{
    bool Connects = true;
    double DelaySeconds = 0; // before each answer
    StoreAnswer Purchases = StoreAnswer::Ask;
    bool FailsConfirmations = false;
    int Quantity = 1;            // in the cart of a new order
    bool DeliversTwice = false;  // a paid order is reported two times
    std::string DeliversProduct; // reported in place of the one that was ordered, by its id in the store

    BOOST_DESCRIBE_CLASS(StoreBehaviour, (),
                         (Connects, DelaySeconds, Purchases, FailsConfirmations, Quantity, DeliversTwice,
                          DeliversProduct),
                         (), ())
};

/// The device's store, played by this machine: no money is ever spent, and every product is for sale. Products.json in
/// `partners/` of the data folder may give one a price or take it off sale:
///
///     { "com.example.gold": {
///         "LocalizedPrice": "1,99 €", "CurrencyCode": "EUR", "Price": 1.99, "IsAvailable": true } }
///
/// Every request is answered by an event in a later frame. A paid order is on the disk before anybody hears of it, and
/// each fetch reports it again until the game has confirmed it. The orders outlive the game's saves.
class StoreService : public Engine::Living
{
public:
    static StoreService& Current();

    StoreService();
    ~StoreService() override;

    StoreBehaviour Behaviour;

    StoreConnection Connection() const { return connection; }

    /// Ends when the connection stands or has failed; Connection tells which.
    Engine::Task<> Connect();

    /// How often a lost connection is tried again, every five seconds.
    int Reconnects = 0;

    void FetchProducts(std::vector<StoreProductDefinition> definitions);

    /// Also raises PurchasePending for each open order before it answers.
    void FetchPurchases();

    void Purchase(const StoreProduct& product);

    /// Tells whether the store can look for what the player has bought on any device, with a reason when it can't. Then
    /// it answers like FetchPurchases.
    void Restore(std::function<void(bool isPossible, std::string reason)> answered);

    /// Finishes an open order once its contents are with the player.
    void Confirm(const StoreOrder& order);

    Engine::Event<> Connected;
    Engine::Event<std::string> Disconnected; // with the reason
    Engine::Event<std::vector<StoreProductPtr>> ProductsFetched;
    Engine::Event<std::string> ProductsFetchFailed;
    Engine::Event<StoreOrder> PurchasePending;
    Engine::Event<StoreOrder> PurchaseConfirmed; // the order's state may also be Failed
    Engine::Event<StoreOrder> PurchaseFailed;
    Engine::Event<StoreOrder> PurchaseDeferred;
    Engine::Event<StorePurchases> PurchasesFetched;
    Engine::Event<std::string> PurchasesFetchFailed;

    // ---- What happens outside the game

    void Disconnect(std::string reason);

    /// Pays what was to be paid later.
    void Approve();

private:
    /// An order as it lies on the disk.
    struct Stored
    {
        std::string Id;
        StoreProductDefinition Product;
        int Quantity = 1;
        StoreOrderState State = StoreOrderState::Pending;
        std::int64_t DueUtcTicks = 0; // when a deferred one pays itself

        BOOST_DESCRIBE_CLASS(Stored, (), (Id, Product, Quantity, State, DueUtcTicks), (), ())
    };

    struct State
    {
        std::vector<Stored> Orders;

        BOOST_DESCRIBE_CLASS(State, (), (Orders), (), ())
    };

    void AddOptions();
    Engine::Task<> BuyTestProduct();
    std::string ListOrders() const;

    Engine::Task<> TryToConnect();
    Engine::Task<> AnswerProducts(std::vector<StoreProductDefinition> definitions);
    Engine::Task<> AnswerPurchases();
    Engine::Task<> AnswerRestore(std::function<void(bool, std::string)> answered);
    Engine::Task<> AnswerPurchase(StoreProductPtr product);
    Engine::Task<> AnswerConfirmation(StoreOrder order);
    Engine::Task<StoreAnswer> Ask(StoreProductPtr product);
    Engine::Task<> Deliver(std::string id);
    Engine::Task<> PayInTime(std::string id, std::int64_t dueUtcTicks);
    Engine::Task<> Reconnect();

    static void Tell(Engine::Event<StoreOrder>& event, const StoreOrder& order);
    void Pay(std::string_view id);
    std::string Write(const std::function<void(State&)>& change);
    static Stored* FindOrder(State& state, std::string_view id);
    StoreFailure Refusal(const StoreProduct& product) const;
    StoreOrder Describe(const Stored& stored) const;
    StoreProductPtr ProductOf(const StoreProductDefinition& definition) const;

    State state;
    std::vector<StoreProductPtr> products; // those fetched last
    StoreConnection connection = StoreConnection::Disconnected;
    Engine::Task<> connecting;
    Engine::Random random;
    std::unique_ptr<Engine::DebugPage> page;
};

} // namespace Partners
