/*
 * Checks requirements that are met by watching an advert or buying a product. Evaluate only tells
 * whether one could be met now, while ExecuteAsync starts it and gives a task with the result.
 * Adverts plays the service by hand: Watch starts a task, and the test then closes, cancels or
 * drops the advert. FakeStore answers at once, and the last tests cover prices and lookup without
 * a store.
 */
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/purchases/IapRequirement.h"
#include "tests/game/core/FakeAds.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Adverts : public testing::Test
{
protected:
    Adverts() { revive->Placement = AdsPlacement::Revive; }

    Task<RequirementResult> Watch(Token token = {}) { return executor->ExecuteAsync(revive, "battle", token); }

    RequirementResult Evaluate() { return executor->Evaluate(revive.get()); }

    Application application;
    FakeAds ads;
    ExternalRequirementOperation operation;
    std::shared_ptr<RewardedRequirement> revive = std::make_shared<RewardedRequirement>();
    std::shared_ptr<IRequirementExecutor> executor = std::make_shared<RewardedRequirementExecutor>(ads, operation);
};

TEST_F(Adverts, PayWhenTheyWereWatchedToTheEnd)
{
    for (const bool success : {true, false})
    {
        const auto watching = Watch();
        EXPECT_FALSE(watching.IsDone());
        // One advert at a time: while the first is open, a second Watch ends as Busy without
        // showing anything, which is why four calls leave Shown at 2.
        EXPECT_EQ(Evaluate(), RequirementResult::Busy);
        EXPECT_EQ(Watch().Result(), RequirementResult::Busy);
        ads.Closed(success);
        EXPECT_EQ(watching.Result(), success ? RequirementResult::Succeeded : RequirementResult::Cancelled);
        // The next one can start whether the last was watched to the end or not.
        EXPECT_EQ(Evaluate(), RequirementResult::Succeeded);
    }
    EXPECT_EQ(ads.Shown, 2);

    ads.IsReady = false;
    EXPECT_EQ(Watch().Result(), RequirementResult::Unavailable);
}

TEST_F(Adverts, LetTheirCallerGoWhateverHappensToThem)
{
    CancellationSource source;
    const auto cancelled = Watch(source.GetToken());
    source.Cancel();
    EXPECT_EQ(cancelled.Result(), RequirementResult::Cancelled);
    EXPECT_FALSE(operation.IsBusy());
    // A token that is already cancelled ends the call before an advert is shown, so Shown stays at
    // 1.
    EXPECT_EQ(Watch(source.GetToken()).Result(), RequirementResult::Cancelled);
    EXPECT_EQ(ads.Shown, 1);
    ads.Closed(true); // too late: nobody is there any more

    const auto forgotten = Watch();
    // Dropping the callback unused plays an advert that never reports back. The task has to end as
    // cancelled by the next step of the application, or the operation would stay busy for good.
    ads.Closed = nullptr;
    application.Step(0.1);
    EXPECT_EQ(forgotten.Result(), RequirementResult::Cancelled);
    EXPECT_FALSE(operation.IsBusy());

    // An exception from the service becomes the result Failed and a log entry; it doesn't reach
    // the caller.
    ads.Throws = true;
    LogCapture log;
    EXPECT_EQ(Watch().Result(), RequirementResult::Failed);
    EXPECT_TRUE(log.Contains("No advert today."));
    EXPECT_FALSE(operation.IsBusy());
}

TEST_F(Adverts, MayAnswerWhenTheirScopeIsGone)
{
    auto watching = Watch();
    // Empties the pointer of the fixture, so that only the running task keeps the executor alive.
    // Once the task has ended, the executor is gone although watching still exists.
    const std::weak_ptr<IRequirementExecutor> memory = std::exchange(executor, nullptr);
    EXPECT_FALSE(memory.expired()) << "its task goes on";
    ads.Closed(true);
    EXPECT_EQ(watching.Result(), RequirementResult::Succeeded);
    EXPECT_TRUE(memory.expired());
}

class FakeStore : public IIapPurchaseService
{
public:
    bool Busy = false, Available = true;

    bool IsBusy() const override { return Busy; }

    IapProductInfo GetProduct(const std::shared_ptr<IapProductConfig>& product) const override
    {
        return {product->Id(), product->FallbackLocalizedPrice(), Available};
    }

    Task<IapPurchaseResult> PurchaseAsync(std::shared_ptr<IapProductConfig> product, std::string, Token) override
    {
        // Evaluate answers Succeeded for this product, so a Pending from the executor must have
        // come from the store.
        return IapPurchaseResult{RequirementResult::Pending, product->Id()};
    }

    Task<IapRestoreResult> RestoreAsync(Token) override { return IapRestoreResult(); }
};

TEST(Products, AreBoughtThroughThePurchaseService)
{
    FakeStore store;
    const auto requirement = std::make_shared<IapRequirement>();
    requirement->Product = std::make_shared<IapProductConfig>("gems");
    const std::shared_ptr<IRequirementExecutor> executor = std::make_shared<IapRequirementExecutor>(store);
    EXPECT_EQ(executor->Evaluate(requirement.get()), RequirementResult::Succeeded);
    EXPECT_EQ(executor->ExecuteAsync(requirement, "shop", {}).Result(), RequirementResult::Pending);
    store.Available = false;
    EXPECT_EQ(executor->Evaluate(requirement.get()), RequirementResult::Unavailable);
    // The store is now both busy and without the product, and Busy is the answer that counts.
    store.Busy = true;
    EXPECT_EQ(executor->Evaluate(requirement.get()), RequirementResult::Busy);
}

TEST(Products, ShowTheirPriceToTheCent)
{
    // 0.125 is exact as a float and lies halfway between 12 and 13 cents; it goes to the even 12,
    // and 0.135 goes to 14. 99.995 carries over into a full $100.00, and large amounts get no
    // separator for thousands.
    const std::tuple<float, int, const char*> cases[] = {
        {0.99f, 99, "$0.99"}, {0.125f, 12, "$0.12"}, {0.135f, 14, "$0.14"},       {0.29f, 29, "$0.29"},
        {10, 1000, "$10.00"}, {0, 0, "$0.00"},       {99.995f, 10000, "$100.00"}, {12345.67f, 1234567, "$12345.67"},
    };
    for (const auto& [price, cents, text] : cases)
    {
        IapProductConfig product;
        product.FallbackPrice = price;
        EXPECT_EQ(product.FallbackPriceCents(), cents);
        EXPECT_EQ(product.FallbackLocalizedPrice(), text);
    }
}

TEST(Products, AreFoundByTheirId)
{
    IapProductsConfig catalogue;
    // Two products share an id, and only the first in the list counts: Find returns it, and
    // Contains denies the second although it is listed. The null entry is passed over and isn't
    // contained either.
    const auto first = std::make_shared<IapProductConfig>("gems"), second = std::make_shared<IapProductConfig>("gems");
    catalogue.Configs = {nullptr, first, second};
    EXPECT_EQ(catalogue.Find("gems"), first);
    EXPECT_EQ(catalogue.Find("coins"), nullptr);
    EXPECT_TRUE(catalogue.Contains(first));
    EXPECT_FALSE(catalogue.Contains(second) || catalogue.Contains(nullptr));
}

} // namespace
