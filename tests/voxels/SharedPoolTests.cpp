/*
 * Checks how a shared pool lends, takes back and drops its items. Item is a pooled component whose
 * return is steered through two statics: one says that it is done, the other can delay or fail its
 * putting away. The fixture sets up types, an application and an inactive model with small limits,
 * and the tests step the application where the pool needs a step to act. Counting the objects
 * under the pool's root shows what was really created or destroyed.
 */
#include "engine/async/CompletionSource.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "voxels/effects/SharedPool.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

struct Item : Component, ISharedPooledItem
{
    SharedPoolSettings PoolSettings;
    static inline bool IsSpent = false;
    static inline std::function<Task<>()> WhenPutAway;

    const SharedPoolSettings& GetPoolSettings() const override { return PoolSettings; }

    // Without a hook the item is away at once, which the first pool test needs, as it rents the
    // same item again without a step.
    Task<> PutAway() override
    {
        Object().SetActive(false);
        return WhenPutAway ? WhenPutAway() : Task<>();
    }

    bool ShouldReturnToPool() const override { return IsSpent; }

    // Lets the pool forget an item that something else destroys.
    void OnDestroyed() override { LeavePool(); }

    BOOST_DESCRIBE_CLASS(Item, (Component), (PoolSettings), (), ())
};

struct SharedPools : testing::Test
{
    SharedPools()
    {
        RegisterSceneTypes(Types);
        Types.Add<Item>();
        Model.Object().SetActive(false);
        Model.PoolSettings = {.Prewarm = 1, .PoolSize = 2, .MaxActiveObjectsCount = 3};
        // Statics outlive a test, and the hook may refer to a local of the test before, so both
        // are reset here.
        Item::IsSpent = false;
        Item::WhenPutAway = nullptr;
    }

    Cindrel::SharedPool& Pool() { return Cindrel::SharedPools::Current().Get(Model); }

    /// How many objects there are, rented or not.
    static int Count() { return Scenes::Current().Permanent().Roots().back()->GetTransform().ChildCount(); }

    TypeRegistry Types;
    Application application;
    // Declared after application, as members are built in this order and the scenes are needed
    // here.
    Item& Model = Scenes::Current().Active().Create("Item").Add<Item>();
};

TEST(SharedPoolSettings, ReplaceWhatMakesNoSense)
{
    const auto normalized = [](SharedPoolSettings settings) {
        const auto [prewarm, size, most] = settings.Normalized();
        return std::tuple(prewarm, size, most);
    };
    // A size of 0 and a most of -3 are replaced by 128 and 1024, and the prewarm of 500 comes down
    // to 128. Below, only the -1 changes: a most smaller than the size is left alone.
    EXPECT_EQ(normalized({500, 0, -3}), std::tuple(128, 128, 1024));
    EXPECT_EQ(normalized({-1, 10, 5}), std::tuple(0, 10, 5));
}

TEST_F(SharedPools, LendSoManyAndKeepSomeOfThem)
{
    (void)Pool();
    EXPECT_EQ(Count(), 1);
    Item* items[3];
    for (Item*& item : items)
    {
        item = Pool().TryRent<Item>();
        ASSERT_TRUE(item && item->IsLeased() && !item->Object().IsActive());
    }
    // Three are out, which is MaxActiveObjectsCount, so the fourth request gets null.
    EXPECT_EQ(Pool().TryRent<Item>(), nullptr);
    const Token lease = items[0]->Lease();
    items[0]->Object().SetActive(true);
    items[0]->RequestPoolRelease();
    // Asking twice must count once. The old lease stays cancelled, and the next rent brings a new
    // one.
    items[0]->RequestPoolRelease();
    EXPECT_TRUE(lease.IsCancelled());
    EXPECT_FALSE(items[0]->Object().IsActive());
    EXPECT_EQ(Pool().TryRent<Item>(), items[0]);
    EXPECT_FALSE(items[0]->Lease().IsCancelled());

    Item::IsSpent = true;
    const Ref<Item> last = items[2];
    application.Step(0.02);
    EXPECT_TRUE(Pool().ActiveItems().empty());
    // The first step takes all three back; after the second, only the two that PoolSize allows are
    // left.
    application.Step(0.02);
    EXPECT_EQ(Count(), 2);
}

TEST_F(SharedPools, ForgetWhatOthersDestroyOrCannotPutAway)
{
    Item* const lost = Pool().TryRent<Item>();
    const Token lease = lost->Lease();
    Destroy(lost->Object());
    application.Step(0.02);
    EXPECT_TRUE(lease.IsCancelled());
    EXPECT_TRUE(Pool().ActiveItems().empty());

    CompletionSource<> putAway;
    // The task stays open until the test ends it, which holds the item halfway back.
    Item::WhenPutAway = [&] { return putAway.GetTask(); };
    const Ref<Item> slow = Pool().TryRent<Item>();
    Cindrel::SharedPools::Current().ReleaseAll();
    EXPECT_EQ(Pool().ActiveItems().size(), 1u); // on its way back
    // Must exist before the task fails, or the message would be missed.
    const LogCapture capture;
    putAway.TrySetFailed(std::make_exception_ptr(InvalidOperationError("It sticks.")));
    application.Step(0.02);
    EXPECT_TRUE(capture.Contains("It sticks."));
    EXPECT_FALSE(slow);
    EXPECT_TRUE(Pool().ActiveItems().empty());
    EXPECT_EQ(Count(), 0);
    // The failed item is gone, but its pool still works and makes a new one.
    EXPECT_TRUE(Pool().TryRent<Item>());
    EXPECT_EQ(Count(), 1);
}

} // namespace
