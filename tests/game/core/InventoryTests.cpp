/*
 * Checks the inventory storage through the text that its notifications leave behind. Purse wraps a
 * storage with two currencies and appends quantity changes and failed spends to Story, so one
 * string comparison covers the amounts, the order and the number of notifications. The later tests
 * load saved quantities, hold amounts back in a view model while icons fly, and buy something
 * whose delivery fails.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "game/core/inventory/ItemViewModel.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <limits>

using namespace KV;

namespace
{

constexpr ItemType Soft = ItemType::SoftCurrency, Hard = ItemType::HardCurrency;

struct Purse
{
    static std::shared_ptr<InventoryConfig> Config(int soft, int hard)
    {
        auto config = std::make_shared<InventoryConfig>();
        config->Items = {{Soft, {.InitialQuantity = soft}}, {Hard, {.InitialQuantity = hard}}};
        return config;
    }

    explicit Purse(int soft = 100, int hard = 10) : Storage(Config(soft, hard))
    {
        // The delta carries its sign, so paying 60 out of 70 reads "SoftCurrency 70-60 " and
        // adding 5 to 100 reads "SoftCurrency 100+5 ".
        subscriptions.push_back(Storage.ItemQuantityChanged.Subscribe([this](const ItemQuantityChange& change) {
            Story += fmt::format("{} {}{:+} ", EnumName(change.Type), change.Before, change.Delta);
        }));
        for (const ItemType type : {Soft, Hard})
            subscriptions.push_back(Storage.GetItemData(type).SpendFailed.Subscribe(
                [this, type] { Story += fmt::format("short of {} ", EnumName(type)); }));
    }

    InventoryStorage Storage;
    std::string Story;

private:
    // Declared last and so destroyed first, while Story, which the callbacks reach through this,
    // still exists.
    std::vector<Subscription> subscriptions;
};

TEST(Inventory, SpendsAllOrNothingAndTellsInOrder)
{
    struct Case
    {
        int Soft, Hard;
        std::vector<ItemValue> Price;
        bool IsPaid;
        const char* Story;
    };

    // An item named twice is summed before it is compared: 30 + 30 soft needs 60, so 50 is refused
    // although each 30 would fit, and 70 pays in a single change. Shortages are told in the order
    // of the price, a zero amount leaves no trace, and an empty price counts as paid.
    const Case cases[] = {
        {50, 10, {{Soft, 30}, {Hard, 5}, {Soft, 30}}, false, "short of SoftCurrency "},
        {70, 10, {{Soft, 30}, {Hard, 5}, {Soft, 30}}, true, "SoftCurrency 70-60 HardCurrency 10-5 "},
        {1, 1, {{Hard, 2}, {Soft, 2}}, false, "short of HardCurrency short of SoftCurrency "},
        {5, 5, {{Soft, 0}, {Hard, 5}}, true, "HardCurrency 5-5 "},
        {5, 5, {}, true, ""},
    };
    for (const Case& one : cases)
    {
        Purse purse(one.Soft, one.Hard);
        EXPECT_EQ(purse.Storage.Has(one.Price), one.IsPaid);
        EXPECT_EQ(purse.Story, "");
        EXPECT_EQ(purse.Storage.TrySpend(one.Price, "test"), one.IsPaid);
        EXPECT_EQ(purse.Story, one.Story);
    }
}

TEST(Inventory, RefusesWhatCannotBe)
{
    // One below the largest int, so adding 2 goes past the limit by one.
    Purse purse(std::numeric_limits<int>::max() - 1);
    EXPECT_THROW(purse.Storage.Add(Soft, 2, "test"), OverflowError);
    EXPECT_THROW(purse.Storage.Add(Soft, -1, "test"), ArgumentOutOfRangeError);
    EXPECT_THROW(purse.Storage.Add(ItemType::Components, 1, "test"), KeyNotFoundError);
    // For an item that the config doesn't list, Has answers false even for a quantity of zero,
    // whereas Add throws.
    EXPECT_FALSE(purse.Storage.Has(ItemType::Components, 0));
    EXPECT_EQ(purse.Story, "");
}

TEST(Inventory, HoldsNotificationsBackUntilTheOutermostScopeEnds)
{
    Purse purse;
    {
        NotificationDeferral outer = purse.Storage.DeferNotifications();
        {
            NotificationDeferral inner = purse.Storage.DeferNotifications();
            purse.Storage.Add(Soft, 5, "a");
            // Neither the second Dispose nor the destructor after it may release the outer scope,
            // or the story would no longer be empty at the check below.
            inner.Dispose();
            inner.Dispose();
        }
        // Quantities change at once and only the telling waits: 105 can be paid because the 5 just
        // added already count.
        EXPECT_TRUE(purse.Storage.TrySpend(Soft, 105, "b"));
        EXPECT_EQ(purse.Story, "");
    }
    EXPECT_EQ(purse.Story, "SoftCurrency 100+5 SoftCurrency 105-105 ");

    // A listener that fails may not stop the others, since the scope can close while an error passes through.
    LogCapture log;
    const Subscription bad = purse.Storage.ItemQuantityChanged.Subscribe(
        [](const ItemQuantityChange&) { throw InvalidOperationError("A listener failed."); });
    const Subscription badView =
        purse.Storage.GetItemData(Hard).Quantity.Subscribe([] { throw InvalidOperationError("A view failed."); });
    {
        // Two changes of one item are told one by one, 10+1 and then 11+1, and not merged into a
        // single +2.
        const NotificationDeferral deferral = purse.Storage.DeferNotifications();
        purse.Storage.Add(Hard, 1, "c");
        purse.Storage.Add(Hard, 1, "d");
    }
    EXPECT_TRUE(purse.Story.ends_with("HardCurrency 10+1 HardCurrency 11+1 "));
    EXPECT_TRUE(log.Contains("A listener failed.") && log.Contains("A view failed."));
}

TEST(Inventory, ReadsSavedQuantitiesAndFallsBackToInitialOnes)
{
    Purse purse;
    SaveData data;
    // Key 1 is Soft, and 77 belongs to no configured item. The negative amount loads as 0, the
    // missing Hard falls back to its initial 10, and 77 is gone after the next Save.
    data.Inventory.Items = {{1, -5}, {77, 3}};
    purse.Storage.Load(data);
    EXPECT_EQ(purse.Storage.GetItemData(Soft).Quantity.Value(), 0);
    EXPECT_EQ(purse.Storage.GetItemData(Hard).Quantity.Value(), 10);
    purse.Storage.Save(data);
    const OrderedMap<std::uint8_t, int>& saved = data.Inventory.Items;
    EXPECT_EQ(saved.Find(std::uint8_t(77)), nullptr);
    EXPECT_EQ(saved.At(std::uint8_t(2)), 10);
    EXPECT_EQ(purse.Story, "");
}

TEST(Inventory, TellsOfALoadWhenAllIsLoaded)
{
    Purse purse;
    const LogCapture log;
    const Observable<int>& soft = purse.Storage.GetItemData(Soft).Quantity;
    const Subscription bad = soft.Subscribe([] { throw InvalidOperationError("A view failed."); });
    // Spends Hard while the load is still telling of Soft. The 1 must come off the loaded 5 and
    // not the initial 10, so all quantities have to be in place before anybody is told.
    const Subscription buyer = soft.Subscribe([&] { purse.Storage.TrySpend(Hard, 1, "test"); });
    SaveData data;
    data.Inventory.Items = {{1, 50}, {2, 5}};
    purse.Storage.Load(data);
    EXPECT_EQ(purse.Story, "HardCurrency 5-1 ");
    EXPECT_EQ(purse.Storage.GetItemData(Hard).Quantity.Value(), 4);
    EXPECT_TRUE(log.Contains("A view failed."));
}

TEST(Inventory, ShowsGrantedItemsAsTheirIconsLand)
{
    Purse purse;
    ItemViewModelFactory factory(purse.Storage);
    const auto item = factory.Create(Soft);
    EXPECT_EQ(item, factory.Create(Soft));
    item->Enable();
    // The reserved 30 is held back from the shown quantity: the storage has 130 after the reward,
    // and the view still shows 100.
    const auto flying = item->ReserveQuantity(30);
    purse.Storage.Add(Soft, 30, "reward");
    EXPECT_EQ(item->Quantity.Value(), 100);
    flying->SetProgress(0.5f);
    // Half of the 30 has landed, which shows 115; a smaller progress afterwards doesn't take any
    // of it back.
    flying->SetProgress(0.4f);
    EXPECT_EQ(item->Quantity.Value(), 115);
    // More is reserved than there is, and the shown quantity stops at 0 instead of going negative.
    const auto more = item->ReserveQuantity(1000);
    EXPECT_EQ(item->Quantity.Value(), 0);
    more->Dispose();
    flying->Dispose();
    EXPECT_EQ(item->Quantity.Value(), 130);

    const LogCapture log;
    const Subscription badView = item->Quantity.Subscribe([] { throw InvalidOperationError("A view failed."); });
    item->ReserveQuantity(7).reset();
    EXPECT_EQ(item->Quantity.Value(), 130);
    EXPECT_TRUE(log.Contains("A view failed."));
    item->Disable();

    item->ReserveQuantity(-5);
    EXPECT_TRUE(log.Contains("A negative SoftCurrency quantity of -5 cannot be reserved."));
}

TEST(Inventory, MayEndWhileIconsStillFly)
{
    auto purse = std::make_unique<Purse>();
    const auto item = ItemViewModelFactory(purse->Storage).Create(Soft);
    item->Enable();
    auto flying = item->ReserveQuantity(30);
    EXPECT_EQ(item->Quantity.Value(), 70);
    // The storage goes while the reservation is open and the view model enabled. Giving the 30
    // back afterwards still has to lift the shown quantity from 70 to 100.
    purse.reset();
    flying.reset();
    item->Disable();
    EXPECT_EQ(item->Quantity.Value(), 100);
}

/// What arrives is paid for, and what doesn't isn't, whatever error comes in between.
TEST(Inventory, GivesThePriceBackWhenNothingArrives)
{
    for (const bool arrives : {true, false})
    {
        Purse purse(50);
        bool isThere = false;
        // Throws in both rounds, so only the check passed as the last argument can tell whether to
        // keep the price: 50 - 30 leaves 20 if the goods came, and 50 is restored if they didn't.
        const auto deliver = [&] {
            isThere = arrives;
            throw InvalidOperationError("The road is blocked.");
        };
        EXPECT_THROW(purse.Storage.TryBuy({Soft, 30}, "test", deliver, [&] { return isThere; }), InvalidOperationError);
        EXPECT_EQ(purse.Storage.GetItemData(Soft).Quantity.Value(), arrives ? 20 : 50);
        // 60 is more than either round has left, so the answer is false and deliver, which would
        // throw, isn't run.
        EXPECT_FALSE(purse.Storage.TryBuy({Soft, 60}, "test", deliver, [] { return false; }));
    }
}

} // namespace
