/*
 * Plays a customer and a game against StoreService, and checks the events, the lists of purchases
 * and what is left after a restart or a kill. An order first comes as pending, the game grants it
 * and calls Confirm, and a confirmed event follows; failed and deferred orders have events of
 * their own. Handlers must be subscribed before the store is connected and fetched from, and
 * answers arrive while the Application steps. The last test kills a child process again and again
 * on one data folder, then compares the game's own files with the orders of the store.
 */
#include "engine/core/Files.h"
#include "engine/data/TypeOf.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/host/Application.h"
#include "partners/StoreService.h"
#include "tests/support/ChildProcess.h"

#include <gtest/gtest.h>
#include <set>
#include <unistd.h>

using namespace Engine;
using namespace Partners;

namespace
{

// Gold is used up and can be bought again, while NoAds is owned for good: a second purchase fails,
// and a restore lists it.
const StoreProductDefinition Gold{"gold", "com.example.gold", StoreProductType::Consumable};
const StoreProductDefinition NoAds{"noads", "com.example.noads", StoreProductType::NonConsumable};

/// A game that notes all that the store says, and confirms paid orders when it `Confirms`.
class Customer
{
public:
    // Subscribes before it connects, so that no early event is missed. The products are fetched
    // last and get a step to arrive, so a test can buy at once.
    explicit Customer(Application& application) : application(application), store(StoreService::Current())
    {
        const auto note = [this](auto& event, std::string name) {
            // The name is copied into the handler, since the parameter is gone when the event
            // comes.
            subscriptions.push_back(event.Subscribe([this, name](const StoreOrder& order) {
                Story += name + " " + order.Cart[0].Product->Definition.Id + " " + EnumName(order.Failure) + ", ";
                // The pending entry is already in the story, so it stands before "confirmed" even
                // if the answer came within this call.
                if (Confirms && name == "pending") store.Confirm(order);
            }));
        };
        note(store.PurchasePending, "pending");
        note(store.PurchaseConfirmed, "confirmed");
        note(store.PurchaseFailed, "failed");
        note(store.PurchaseDeferred, "deferred");
        subscriptions.push_back(
            store.PurchasesFetched.Subscribe([this](const StorePurchases& purchases) { Purchases = purchases; }));
        application.Finish(store.Connect());
        store.FetchProducts({Gold, NoAds});
        application.Step(0.1);
    }

    void Buy(const StoreProductDefinition& product, StoreAnswer answer = StoreAnswer::Pay)
    {
        store.Behaviour.Purchases = answer;
        store.Purchase({.Definition = product});
        // Several short frames, because the purchase, the game's confirmation and its answer may
        // each need one. With StoreAnswer::Ask they pass without a result, and the test presses a
        // button afterwards.
        for (int i = 0; i < 4; i++)
            application.Step(0.1);
    }

    // The reference is to the member that the next fetch overwrites. Copy it to compare two
    // fetches.
    const StorePurchases& Fetch()
    {
        store.FetchPurchases();
        application.Step(0.1);
        return Purchases;
    }

    // Empties the story, so the next expectation sees only what has happened since.
    std::string TakeStory() { return std::exchange(Story, {}); }

    bool Confirms = true;
    std::string Story;
    StorePurchases Purchases;

private:
    Application& application;
    StoreService& store;
    // Declared last and therefore destroyed first, before the story and the purchases that the
    // handlers write to.
    std::vector<Subscription> subscriptions;
};

TEST(StoreService, SellsAndRemembersWhatIsOwned)
{
    const TemporaryFolder data;
    {
        Application application({{"data", data.Path().string()}});
        Customer customer(application);
        customer.Buy(Gold);
        customer.Buy(NoAds);
        customer.Buy(NoAds);
        customer.Buy(Gold, StoreAnswer::Decline);
        EXPECT_EQ(customer.TakeStory(),
                  "pending gold None, confirmed gold None, pending noads None, confirmed noads None, "
                  "failed noads AlreadyOwned, failed gold PaymentDeclined, ");
    }
    Application application({{"data", data.Path().string()}});
    Customer customer(application);
    bool isPossible = false;
    StoreService::Current().Restore([&](bool answer, const std::string&) { isPossible = answer; });
    application.Step(0.1);
    EXPECT_TRUE(isPossible);
    // The first step brought the answer whether restoring is possible; the purchases themselves
    // may take one more.
    application.Step(0.1);
    // Gold was bought and confirmed too, but as a consumable it isn't listed again.
    ASSERT_EQ(customer.Purchases.Confirmed.size(), 1u);
    EXPECT_EQ(customer.Purchases.Confirmed[0].Cart[0].Product->Definition, NoAds);
    EXPECT_TRUE(customer.Purchases.Pending.empty());
}

TEST(StoreService, SellsOnceWhatIsAskedForTwiceAtATime)
{
    Application application;
    Customer customer(application);
    StoreService::Current().Behaviour.Purchases = StoreAnswer::Pay;
    StoreService::Current().Purchase({.Definition = NoAds});
    // No frame has passed since the first request, which is still open. The second one is refused,
    // and its failure is reported before the first goes through.
    customer.Buy(NoAds);
    EXPECT_EQ(customer.TakeStory(), "failed noads PendingOrder, pending noads None, confirmed noads None, ");
}

TEST(StoreService, LetsThePlayerChooseAndPaysLaterEvenAfterARestart)
{
    const TemporaryFolder data;
    {
        Application application({{"data", data.Path().string()}});
        Customer customer(application);
        customer.Buy(Gold, StoreAnswer::Ask);
        EXPECT_TRUE(SystemDialogs::Current().Press("Cancel"));
        application.Step(0.1);
        customer.Buy(Gold, StoreAnswer::Ask);
        EXPECT_TRUE(SystemDialogs::Current().Press("PayLater"));
        application.Step(0.1);
        // The deferred order still blocks the product, so this attempt fails with PendingOrder.
        customer.Buy(Gold);
        EXPECT_EQ(customer.TakeStory(), "failed gold UserCancelled, deferred gold None, failed gold PendingOrder, ");
        EXPECT_EQ(customer.Fetch().Deferred.size(), 1u);
    }
    Application application({{"data", data.Path().string()}});
    Customer customer(application);
    EXPECT_EQ(customer.Fetch().Deferred.size(), 1u);
    // After 61 seconds the payment has come in. The two short steps leave room for the pending
    // event and the confirmation.
    application.Step(61);
    application.Step(0.1);
    application.Step(0.1);
    EXPECT_EQ(customer.TakeStory(), "pending gold None, confirmed gold None, ");
}

TEST(StoreService, ReportsAnOpenOrderWithEachFetchUntilItIsConfirmed)
{
    Application application;
    Customer customer(application);
    StoreService& store = StoreService::Current();
    customer.Confirms = false;
    store.Behaviour.DeliversTwice = true;
    customer.Buy(Gold);
    EXPECT_EQ(customer.TakeStory(), "pending gold None, pending gold None, ");
    // Delivered twice, it is still one order. This fetch also announces it again, which is the
    // first entry of the next story.
    EXPECT_EQ(customer.Fetch().Pending.size(), 1u);

    store.Disconnect("The cable is out.");
    customer.Buy(NoAds);
    // A confirmation that fails is reported through PurchaseConfirmed as well, with the reason in
    // Failure. A handler must look there before it takes the order as done.
    store.Confirm(customer.Purchases.Pending[0]);
    application.Step(0.1);
    application.Finish(store.Connect());
    store.Behaviour.FailsConfirmations = true;
    store.Confirm(customer.Purchases.Pending[0]);
    application.Step(0.1);
    EXPECT_EQ(customer.TakeStory(), "pending gold None, failed noads StoreUnavailable, "
                                    "confirmed gold StoreUnavailable, confirmed gold Unknown, ");
    store.Behaviour.FailsConfirmations = false;
    customer.Confirms = true;
    // The failed confirmations left the order open, so the fetch delivers it once more, and this
    // time the customer confirms it.
    customer.Fetch();
    application.Step(0.1);
    EXPECT_EQ(customer.TakeStory(), "pending gold None, confirmed gold None, ");
    EXPECT_TRUE(customer.Fetch().Pending.empty());
}

/// Buys one product after the other. What it grants lies in its own files before it confirms, as a game should do it.
class CarefulGame
{
public:
    explicit CarefulGame(const std::filesystem::path& data)
        : application({{"data", data.string()}}), store(StoreService::Current())
    {
        store.Behaviour.Purchases = StoreAnswer::Pay;
        // Subscribed before the fetch below, so that an order left open by a killed run is granted
        // at the next start. A kill between the two calls in here leaves an unconfirmed order;
        // when it comes again, its transaction id leads to the same file, and nothing is doubled.
        granting = store.PurchasePending.Subscribe([this, data](const StoreOrder& order) {
            WriteFile(data / "granted" / order.TransactionId, "");
            store.Confirm(order);
        });
        application.Finish(store.Connect());
        store.FetchPurchases();
        Wait();
    }

    // The number serves as both ids. Non-consumable products stay in the confirmed list, where the
    // test can count them at the end.
    void Buy(int product)
    {
        store.Purchase({.Definition = {ToText(product), ToText(product), StoreProductType::NonConsumable}});
        Wait();
    }

    void Wait()
    {
        for (int frame = 0; frame < 4; frame++)
            application.Step(0.1);
    }

    // Must stay the first member: it has to exist before Current() is called for the next one, and
    // it is destroyed after the subscription.
    Application application;
    StoreService& store;
    Subscription granting;
};

TEST(StoreService, NeitherLosesNorDoublesAnOrderWhenTheProgramIsKilled)
{
    const TemporaryFolder data;
    for (int run = 0; run < 20; run++)
    {
        ChildProcess game([&](int) {
            CarefulGame playing(data.Path());
            // Each run begins with product 0 again. What is owned already fails, and the loop goes
            // on to the first new one.
            for (int product = 0;; product++)
                playing.Buy(product);
        });
        while (run % 2 == 1 && !exists(data.Path() / "granted")) // the others may not get that far
            usleep(1000);
        // From 3 ms in run 0 to 35.3 ms in run 19, so that the kills hit different moments of the
        // work.
        usleep(3000 + static_cast<unsigned>(run) * 1700);
        EXPECT_TRUE(game.Kill());
    }
    // Starts once more without a kill. Its constructor settles what the last run left open, and
    // only the fetch after that is compared.
    CarefulGame game(data.Path());
    StorePurchases purchases;
    const Subscription fetched =
        game.store.PurchasesFetched.Subscribe([&](const StorePurchases& all) { purchases = all; });
    game.store.FetchPurchases();
    game.Wait();

    std::set<std::string> products, granted, owned;
    for (const auto& grant : std::filesystem::directory_iterator(data.Path() / "granted"))
        granted.insert(grant.path().filename());
    for (const StoreOrder& order : purchases.Confirmed)
    {
        // The insertion fails if a product is there already, which would be an order made twice.
        EXPECT_TRUE(products.insert(order.Cart[0].Product->Definition.Id).second);
        owned.insert(order.TransactionId);
    }
    EXPECT_TRUE(purchases.Pending.empty());
    // Without this, two empty sets would pass as equal.
    EXPECT_FALSE(owned.empty());
    // A file without an order would be a grant for nothing, and an order without a file a lost
    // purchase.
    EXPECT_EQ(granted, owned);
}

} // namespace
