/*
 * Buys from a scripted store and checks what the player has after the answer, after a longer wait
 * and after a restart. A test sets the store's Behaviour before it buys, and then lets Wait step
 * the application so that answers can arrive. The first test runs a table of store behaviours
 * through the same steps. The others deal with a clock that isn't set yet, with the two newest
 * saves at the moment of confirmation, and with a price that changes after it was shown.
 */
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "game/core/adverts/AdFreePassDataManager.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/purchases/IIapPurchaseService.h"
#include "game/core/save/PersistenceManager.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"
#include "game/shop/exchange/ShopExchangeService.h"
#include "game/shop/purchases/PurchaseJournal.h"
#include "partners/StoreService.h"

#include <gtest/gtest.h>

using namespace KV;
using Partners::StoreAnswer, Partners::StoreService;

namespace
{

/// A player at the device's store. Frames count as a tenth of a second.
class Purchases : public testing::Test
{
protected:
    Purchases() { Wait(0.5); }

    Task<IapPurchaseResult> Buy(const std::string& product, Token token = {})
    {
        return game.Get<IIapPurchaseService>().PurchaseAsync(game.Get<IapProductsConfig>().Find(product), "test",
                                                             std::move(token));
    }

    void Wait(double seconds)
    {
        for (double left = seconds; left > 0; left -= 0.1)
            application.Step(0.1);
    }

    int Diamonds() const { return game.Get<InventoryStorage>().GetItemData(ItemType::HardCurrency).Quantity.Value(); }

    const PurchaseJournal& Journal() const { return game.Get<PurchaseJournal>(); }

    std::size_t OpenOrders()
    {
        // Stays zero if no answer comes within the half second, which looks the same as no open
        // orders.
        std::size_t open = 0;
        const Subscription count = StoreService::Current().PurchasesFetched.Subscribe(
            [&](const Partners::StorePurchases& purchases) { open = purchases.Pending.size(); });
        StoreService::Current().FetchPurchases();
        Wait(0.5);
        return open;
    }

    Application application;
    RehearsalStage stage;
    CareerGame game;
};

TEST_F(Purchases, GiveWhatWasPaidForOnceWhateverTheStoreDoes)
{
    using Result = RequirementResult;
    const int before = Diamonds();
    const LogCapture log;

    const struct
    {
        std::string Story;
        std::function<void(Partners::StoreBehaviour&)> Store;
        Result Answer;
        // The latest moment, not the exact one. With a store that takes 50 seconds, 46 means that
        // the game must answer Pending by itself, and the diamonds follow later.
        double AnswerWithin;   // seconds
        int Diamonds;          // after two minutes
        // Counted once the store behaves well again, but before the game has had ten seconds to
        // make use of it.
        std::size_t Open;      // orders that the store keeps
        bool IsCutOff = false; // the connection is lost before the answer
    } cases[] = {
        {"paid", [](auto&) {}, Result::Succeeded, 1, 80, 0},
        {"told twice", [](auto& store) { store.DeliversTwice = true; }, Result::Succeeded, 1, 80, 0},
        {"cancelled", [](auto& store) { store.Purchases = StoreAnswer::Cancel; }, Result::Cancelled, 1, 0, 0},
        {"declined", [](auto& store) { store.Purchases = StoreAnswer::Decline; }, Result::Failed, 1, 0, 0},
        {"paid later", [](auto& store) { store.Purchases = StoreAnswer::PayLater; }, Result::Pending, 1, 80, 0},
        {"answered after a minute", [](auto& store) { store.DelaySeconds = 50; }, Result::Pending, 46, 80, 0},
        {"not confirmed", [](auto& store) { store.FailsConfirmations = true; }, Result::Succeeded, 1, 80, 1},
        {"disconnected", [](auto& store) { store.DelaySeconds = 5; }, Result::Unavailable, 1, 0, 0, true},
        {"another product", [](auto& store) { store.DeliversProduct = "skarnhold.hard.medium"; }, Result::Pending, 46,
         450, 0},
        {"two pieces", [](auto& store) { store.Quantity = 2; }, Result::Failed, 1, 0, 1},
    };

    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.Story);
        StoreService::Current().Behaviour = {.Purchases = StoreAnswer::Pay};
        Wait(60); // the game tries again seldom when the store was slow before
        test.Store(StoreService::Current().Behaviour);
        const Task<IapPurchaseResult> purchase = Buy("hard_small");
        // The store would take 5 seconds in this case, so the connection breaks while the purchase
        // is under way.
        if (test.IsCutOff) StoreService::Current().Disconnect("Scripted");
        Wait(test.AnswerWithin);
        ASSERT_TRUE(purchase.IsDone());
        EXPECT_EQ(purchase.Result().Result, test.Answer) << EnumName(purchase.Result().Result);
        Wait(120);
        EXPECT_EQ(Diamonds() - before, test.Diamonds);
        // The restarted game must neither lose the diamonds nor grant the same order again.
        game.Restart();
        Wait(10);
        EXPECT_EQ(Diamonds() - before, test.Diamonds);

        StoreService::Current().Behaviour = {.Purchases = StoreAnswer::Pay};
        EXPECT_EQ(OpenOrders(), test.Open);
        Wait(10);
        EXPECT_EQ(Diamonds() - before, test.Diamonds);
        // An order that couldn't be confirmed was open at the first count and must be gone now,
        // with no more diamonds than before. The one for two pieces is never granted and stays. It
        // would be counted in any case after it, so that case has to be the last in the table.
        EXPECT_EQ(OpenOrders(), test.Story == "two pieces" ? 1u : 0u);
        // Takes back what the case brought, and saves it, so that the next one starts from the
        // same number even after its restart.
        game.Get<InventoryStorage>().Set(ItemType::HardCurrency, before, "test");
        game.Get<PersistenceManager>().Save();
    }
}

/// The clock runs late until it hears from a server, and then it jumps: days that were paid for wait for that.
TEST_F(Purchases, BringWholeDaysWithoutAdverts)
{
    const auto isForSale = [&] {
        return game.Get<IIapPurchaseService>()
            .GetProduct(game.Get<IapProductsConfig>().Find("ad_free_pass"))
            .IsAvailable;
    };
    EXPECT_FALSE(isForSale()) << "what can't begin isn't sold";
    game.HearTime();
    Wait(1);
    EXPECT_TRUE(isForSale());
    StoreService::Current().Behaviour.Purchases = StoreAnswer::PayLater;
    const Task<IapPurchaseResult> paid = Buy("ad_free_pass");
    Wait(1);

    game.Restart(); // without a network
    Wait(120);
    // The payment may have arrived by now, but the pass must not begin on a clock that hasn't
    // heard the time.
    EXPECT_FALSE(game.Get<AdFreePassDataManager>().IsActive());
    game.HearTime();
    Wait(70);
    // Begun at HearTime, the pass has lost about 70 seconds. Had it begun during the 120 seconds
    // before, up to 190 would be gone, which is more than the two minutes allowed.
    EXPECT_GT(game.Get<AdFreePassDataManager>().Remaining(), std::chrono::days(7) - std::chrono::minutes(2));
}

/// The one or the other may get damaged, and nobody brings the order again.
TEST_F(Purchases, AreInTheSaveAndInItsBackupBeforeTheStoreForgetsThem)
{
    std::string save, backup;
    // Each save pushes the one before it into backup. After saves A and B, save holds B and backup
    // holds A, so an order is in both only after two saves.
    game.Saves.OnSaved = [&] { backup = std::exchange(save, game.Saves.Kept->Data); };
    int confirmed = 0;
    const Subscription confirming =
        StoreService::Current().PurchaseConfirmed.Subscribe([&](const Partners::StoreOrder& order) {
            confirmed++;
            EXPECT_TRUE(save.contains(order.TransactionId) && backup.contains(order.TransactionId));
        });
    // The failing confirmation is still announced, and so counted, but the store keeps the order.
    // That gives the restarted game something to confirm again.
    StoreService::Current().Behaviour = {.Purchases = StoreAnswer::Pay, .FailsConfirmations = true};
    const Task<IapPurchaseResult> purchase = Buy("hard_small");
    Wait(2);
    EXPECT_EQ(confirmed, 1);

    // Emptied, so that the check above asks for two new saves before the second confirmation.
    save = backup = {}; // it isn't known what the killed game has left
    game.Restart();
    StoreService::Current().Behaviour.FailsConfirmations = false;
    Wait(10);
    EXPECT_EQ(confirmed, 2);
    EXPECT_EQ(OpenOrders(), 0U);
}

/// Nobody gets other coins than he was shown.
TEST_F(Purchases, ShowAChangedPriceBeforeTheyTakeIt)
{
    auto& exchange = game.Get<ShopExchangeService>();
    const auto shown = exchange.TryGetQuote(game.Get<ShopExchangeOffersConfig>().Configs.front());
    // The higher level raises the reward, which makes the quote taken above out of date.
    game.Get<PlayerProgressionDataManager>().SetLevel(20);
    const ShopExchangeResult refused = exchange.Purchase(*shown, "test");
    // Must hold before the next line, which reads the new quote from the refusal.
    ASSERT_EQ(refused.Status, ShopExchangeStatus::StaleQuote);
    EXPECT_GT(refused.CurrentQuote->Reward.Value, shown->Reward.Value);
    EXPECT_EQ(Diamonds(), 10);
    EXPECT_EQ(exchange.Purchase(*refused.CurrentQuote, "test").Status, ShopExchangeStatus::Succeeded);
    // The quote itself is still current, but the ten diamonds went with the purchase before.
    EXPECT_EQ(exchange.Purchase(*refused.CurrentQuote, "test").Status, ShopExchangeStatus::InsufficientResources);
    EXPECT_EQ(Diamonds(), 0);
}

} // namespace
