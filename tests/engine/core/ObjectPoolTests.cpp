/*
 * Checks that a pool reuses its items within its limit and that profile scopes are counted across
 * threads. The pool calls its handlers in a fixed order, which the test records as one string.
 * Profile times are shared by the whole process, so the second test clears them before and after.
 */
#include "engine/core/Errors.h"
#include "engine/core/ObjectPool.h"
#include "engine/core/ProfileScope.h"

#include <gtest/gtest.h>
#include <string>
#include <thread>

namespace Engine
{

namespace
{

TEST(ObjectPool, ReusesUpToItsLimit)
{
    // Declared outside the block, because the pool still writes to it while it is being destroyed.
    std::string story;
    int made = 0;
    const auto tell = [&](const char* what) {
        return [&story, what](int& item) { story += what + std::to_string(item); };
    };
    {
        ObjectPool<int> pool({.Make = [&] { return ++made; },
                              .OnTake = tell(" take"),
                              .OnReturn = tell(" return"),
                              .Destroy = tell(" destroy"),
                              .MostIdle = 2});
        // Returning 1 twice throws and tells no handler. With 1 and 2 idle the limit is reached,
        // so 3 is returned and then destroyed at once. The item returned last comes out first,
        // which is 2, and the end of the pool destroys only the idle 1.
        const int a = pool.Take(), b = pool.Take(), c = pool.Take();
        pool.Return(a);
        EXPECT_THROW(pool.Return(a), InvalidOperationError);
        pool.Return(b);
        pool.Return(c);
        EXPECT_EQ(pool.Take(), b);
        EXPECT_EQ(pool.IdleCount(), 1u);
    }
    EXPECT_EQ(story, " take1 take2 take3 return1 return2 return3 destroy3 take2 destroy1");
}

TEST(ProfileScope, CountsOnAllThreads)
{
    ClearProfile();
    const auto work = [] {
        for (int i = 0; i < 1000; i++)
            const ProfileScope scope("Test.Work");
    };
    std::jthread other(work);
    work();
    // Without this the profile could be read before the other thread has added its share.
    other.join();
    const std::vector<ProfileTimes> times = ReadProfile();
    ASSERT_EQ(times.size(), 1u);
    EXPECT_EQ(times[0].Name, "Test.Work");
    EXPECT_EQ(times[0].Count, 2000);
    EXPECT_GE(times[0].Worst, times[0].Average);
    ClearProfile();
    EXPECT_TRUE(ReadProfile().empty());
}

} // namespace
} // namespace Engine
