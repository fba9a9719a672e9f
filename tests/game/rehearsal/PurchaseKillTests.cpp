/*
 * Kills a buying game at random moments and checks afterwards that paid orders were neither lost
 * nor granted twice. Each run is a child process over the same folder, in which a Customer notes
 * in Paid.txt what the store says and then plays through failures until the parent kills it. Judge
 * opens the folder for a calm run and compares those notes with the journal, the diamonds and the
 * store's open orders. Last it deletes the saves and looks at what a new game gets back.
 */
#include "engine/async/Combine.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/purchases/IIapPurchaseService.h"
#include "game/core/save/PersistenceManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"
#include "game/shop/exchange/ShopExchangeService.h"
#include "game/shop/purchases/PurchaseJournal.h"
#include "partners/StoreService.h"
#include "saves/JsonSaveHandler.h"
#include "saves/LocalSaveSource.h"
#include "tests/support/ChildProcess.h"

#include <cstdlib>
#include <fcntl.h>
#include <fmt/format.h>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <set>
#include <sstream>
#include <sys/stat.h>
#include <unistd.h>

using namespace KV;
using Partners::StoreAnswer, Partners::StoreBehaviour, Partners::StoreOrder, Partners::StoreOrderState,
    Partners::StoreService;
using std::filesystem::path;

namespace
{

/// The services of a game whose saves lie on the disk.
class Customer
{
public:
    explicit Customer(const path& folder)
        : application({{"data", folder.string()}}),
          noting(StoreService::Current().PurchasePending.Subscribe([this](const StoreOrder& order) { Note(order); })),
          game([folder](Builder& builder) {
              builder.Add<Durabel::JsonSaveHandler>().With(folder);
              builder.Add<Durabel::BackgroundLocalSaveSource>()
                  .With(std::string("save"), std::string())
                  .As<Durabel::ISaveSource>();
          })
    {
        // The ad-free pass isn't for sale before the time is known, and Rage tries to buy that
        // too.
        game.HearTime();
    }

    void Wait(double seconds)
    {
        for (double left = seconds; left > 0; left -= 0.1)
            application.Step(0.1);
    }

    /// The disk takes its own time, and the store hears of an order only after the second save.
    void AwaitDisk()
    {
        for (int save = 0; save < 2; save++)
        {
            application.Finish(game.Get<PersistenceManager>().Written({}));
            Wait(1);
        }
    }

    int Quantity(ItemType type) const { return game.Get<InventoryStorage>().GetItemData(type).Quantity.Value(); }

    /// What there was at the beginning, and what orders have brought.
    int DiamondsByJournal() const
    {
        // One small and one medium pack make 10 + 80 + 450 = 540. Other products bring no
        // diamonds.
        int diamonds = 10;
        for (const auto& [id, product] : game.Get<PurchaseJournal>().Transactions())
            diamonds += product == "hard_small" ? 80 : product == "hard_medium" ? 450 : 0;
        return diamonds;
    }

    void Buy(const char* product)
    {
        Forget(game.Get<IIapPurchaseService>().PurchaseAsync(game.Get<IapProductsConfig>().Find(product), "test", {}));
    }

    /// Ten diamonds for coins.
    void Exchange()
    {
        auto& exchange = game.Get<ShopExchangeService>();
        if (const auto quote = exchange.TryGetQuote(game.Get<ShopExchangeOffersConfig>().Configs.front()))
            exchange.Purchase(*quote, "test");
    }

    /// Does whatever can go wrong, for as long as it lives.
    [[noreturn]] void Rage(std::uint64_t seed, int report)
    {
        // Tells KillMany that the game has started, since Rage can only run on a finished
        // Customer.
        if (write(report, "!", 1) != 1) _exit(1);
        Random random(seed);
        // A directory of this name keeps a file from being written there. mkdir fails where a file
        // already lies and rmdir refuses files, so neither can take away a save.
        const path inTheWay = application.DataFolder() / "save.jsav.tmp";
        while (true)
        {
            application.Step(0.1);
            // One draw decides the whole frame, and the ranges don't overlap: 0.8 buys, 0.65
            // exchanges, and anything from 0.06 to 0.5 just lets the game play on.
            const float drawn = random.Value();
            if (drawn < 0.06f) Misbehave(random);
            if (drawn > 0.7f) Buy(Products[random.Range(0, 5)]);
            if (drawn > 0.6f && drawn < 0.7f) Exchange();
            if (drawn > 0.59f && drawn < 0.6f) StoreService::Current().Disconnect("Scripted");
            if (drawn > 0.56f && drawn < 0.59f) StoreService::Current().Approve();
            // Never the game's own file, which may be a save on its way.
            if (drawn > 0.55f && drawn < 0.56f) mkdir(inTheWay.c_str(), 0700);
            if (drawn > 0.5f && drawn < 0.55f) rmdir(inTheWay.c_str());
        }
    }

    Application application;
    RehearsalStage stage;

private:
    static constexpr std::array Products{"hard_small", "hard_medium", "vehicle_gecko", "no_ads", "ad_free_pass"};

    static void Misbehave(Random& random)
    {
        StoreBehaviour& store = StoreService::Current().Behaviour;
        // Replaces the whole behaviour, so the trouble of an earlier call ends here and at most
        // one kind is added to the drawn answer.
        store = {.Purchases = static_cast<StoreAnswer>(random.Range(1, 5))};
        switch (random.Range(0, 8))
        {
        case 0:
            store.DelaySeconds = 60;
            break;
        case 1:
            store.Quantity = 2;
            break;
        case 2:
            store.DeliversTwice = true;
            break;
        case 3:
            store.DeliversProduct = "skarnhold.hard.medium";
            break;
        case 4:
            store.FailsConfirmations = true;
            break;
        default:
            break;
        }
    }

    /// Before the game hears of it. What was written survives the kill.
    void Note(const StoreOrder& order) const
    {
        const std::string line = fmt::format("{} {} {}\n", order.TransactionId, order.Cart[0].Product->Definition.Id,
                                             order.Cart[0].Quantity);
        // Written without a buffer in the process, which a kill would take along. If the file
        // can't be opened, write fails on the -1 as well and the process ends.
        const int file = open((application.DataFolder() / "Paid.txt").c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
        if (write(file, line.data(), line.size()) != static_cast<ssize_t>(line.size())) _exit(1);
        close(file);
    }

    // Must stay above game, because members are built in this order and the note has to subscribe
    // before the game does. It must also stay below stage, as it needs the current store.
    Subscription noting; // the first to hear

public:
    CareerGame game;
};

/// What the store has said about an order in all runs.
struct Paid
{
    std::set<std::string> Products;
    int Quantity = 1;

    // An order told once as hard_small and once as hard_medium has two products, and isn't sound
    // even with a quantity of 1.
    bool IsSound() const { return Products.size() == 1 && Quantity == 1; }
};

std::map<std::string, Paid> ReadPaid(const path& folder)
{
    std::map<std::string, Paid> orders;
    std::istringstream lines(ReadFile(folder / "Paid.txt").value_or(""));
    std::string id, product;
    for (int quantity; lines >> id >> product >> quantity;)
    {
        // The prefix makes the store's ids equal to the journal's keys. An order told in several
        // runs has one entry, which gathers its products and keeps the last quantity.
        orders["google:" + id].Products.insert(product);
        orders["google:" + id].Quantity = quantity;
    }
    return orders;
}

std::set<std::string> OpenOrders(Customer& customer)
{
    std::set<std::string> open;
    // Has to exist before the fetch and outlive the wait, or the answer is missed.
    const Subscription listing =
        StoreService::Current().PurchasesFetched.Subscribe([&](const Partners::StorePurchases& purchases) {
            for (const StoreOrder& order : purchases.Pending)
                open.insert("google:" + order.TransactionId);
        });
    StoreService::Current().FetchPurchases();
    customer.Wait(0.5);
    return open;
}

/// Leaves a hole of zeros in the newest save, as a bad disk does.
void Damage(const path& folder, Random& random)
{
    std::fstream save(folder / "save.jsav", std::ios::in | std::ios::out | std::ios::binary | std::ios::ate);
    if (!save) return; // killed before the first
    // The file was opened at its end, so tellp gives its size. Near the end the eight zeros also
    // make it a little longer.
    save.seekp(random.Range(0, static_cast<int>(save.tellp())));
    save.write("\0\0\0\0\0\0\0\0", 8);
}

void KillMany(const path& folder, int kills, Random& random)
{
    for (int i = 0; i < kills; i++)
    {
        // Drawn in the parent, because what a child draws doesn't move this generator on.
        const std::uint64_t seed = random.Bits();
        ChildProcess game([&](int report) {
            const LogCapture log;
            Customer(folder).Rage(seed, report);
        });
        char ready = 0;
        if (i % 4 != 0 && read(game.Reports(), &ready, 1) != 1) ADD_FAILURE(); // the others may die while they start
        usleep(static_cast<useconds_t>(random.Range(0, 60'000)));
        ASSERT_TRUE(game.Kill()) << "run " << i << " has ended by itself";
        // Of 25 runs, this damages the save after 2, 5, 8 and so on up to 23. Two runs without
        // damage lie between, and run 24 leaves its save as it is.
        if (i % 3 == 2) Damage(folder, random);
    }
    // The last child may have died with the directory in place, and the calm run must be able to
    // save. A file of that name stays.
    rmdir((folder / "save.jsav.tmp").c_str());
}

/// After a calm last run the books must be right, and what lasts must survive the loss of all saves. Returns how many
/// orders were paid.
std::size_t Judge(const path& folder)
{
    const LogCapture log;
    std::set<std::string> open;
    bool hasGecko = false, hasNoAds = false;
    // The first customer lives only inside this lambda, so its game is gone before the saves are
    // deleted and the second one opens the folder.
    const std::map<std::string, Paid> paid = [&] {
        Customer customer(folder);
        StoreService::Current().Approve();
        customer.Wait(200);
        customer.AwaitDisk();
        // Read only after the waiting, because this run notes orders too, such as those just
        // approved.
        const std::map<std::string, Paid> orders = ReadPaid(folder);
        open = OpenOrders(customer);
        const auto& journal = customer.game.Get<PurchaseJournal>();
        for (const auto& [id, order] : orders)
        {
            // An order for two pieces must still be open and not granted. One with a single
            // product and piece must be closed, and granted as just that product.
            const std::string* granted = journal.Transactions().Find(id);
            SCOPED_TRACE(id + " " + *order.Products.begin());
            // One that names another product after a kill may look sound: then that one was granted.
            EXPECT_TRUE(open.contains(id) ? !order.IsSound() : order.Quantity == 1 && granted);
            if (order.IsSound()) EXPECT_TRUE(granted && *granted == *order.Products.begin());
            if (order.Quantity != 1) EXPECT_FALSE(granted);
        }
        // More transactions than noted orders would mean that something was granted without the
        // store's word.
        EXPECT_LE(journal.Transactions().Count(), orders.size());
        // An exchange turns 10 diamonds into 300 coins, on top of the first 100. With 700 coins
        // there were two, so 20 diamonds are added back: after one small pack, 70 + 20 = 90 = 10 +
        // 80.
        const int exchanged = (customer.Quantity(ItemType::SoftCurrency) - 100) / 300 * 10;
        EXPECT_EQ(customer.Quantity(ItemType::HardCurrency) + exchanged, customer.DiamondsByJournal());
        hasGecko = journal.IsOwned("vehicle_gecko");
        hasNoAds = journal.IsOwned("no_ads");
        EXPECT_EQ(customer.game.Get<PlayerVehicleDataManager>().IsOwned("Gecko"), hasGecko);
        return orders;
    }();
    for (const char* save : {"save.jsav", "save.jsav.bak", "save.jsav.tmp"}) // a kill may have left a whole one there
        std::filesystem::remove(folder / save);
    Customer customer(folder);
    customer.Wait(60);
    const auto& journal = customer.game.Get<PurchaseJournal>();
    EXPECT_TRUE(customer.game.Get<PlayerVehicleDataManager>().IsOwned("Gecko") || !hasGecko);
    EXPECT_TRUE(journal.IsOwned("no_ads") || !hasNoAds);
    // Nothing is exchanged in this run, so the diamonds must match without a correction.
    EXPECT_EQ(customer.Quantity(ItemType::HardCurrency), customer.DiamondsByJournal());
    // The new journal may only hold orders that were still open. A confirmed vehicle has to come
    // back without a transaction, or it would fail here.
    for (const auto& [id, product] : journal.Transactions())
        EXPECT_TRUE(open.contains(id)) << id << " was confirmed, and paid again for " << product;
    return paid.size();
}

/// KILLS=1000 kills that many times instead of a few.
TEST(PurchaseKill, NeverCostsAPaidOrderNorPaysOneTwice)
{
    const char* wish = std::getenv("KILLS");
    // The fixed seed repeats the draws, but not the moments of death, which depend on real time.
    Random random(11);
    std::size_t paid = 0;
    // KILLS=60 makes rounds of 25, 25 and 10, each in a new folder and with its own judgement. The
    // first round with a failure is the last.
    for (int left = wish ? std::atoi(wish) : 25; left > 0 && !HasFailure(); left -= 25)
    {
        const TemporaryFolder folder;
        KillMany(folder.Path(), std::min(left, 25), random);
        paid += Judge(folder.Path());
    }
    if (wish) std::printf("%zu orders were paid\n", paid);
}

} // namespace
