/*
 * Checks that scopes of the same name, timed on two threads at once, add up to one entry.
 */
#include "engine/core/ProfileScope.h"

#include <gtest/gtest.h>
#include <thread>

namespace Engine
{

namespace
{

TEST(ProfileScope, CountsOnAllThreads)
{
    // The times belong to the whole process, so those of earlier scopes must go first.
    ClearProfile();
    const auto work = [] {
        for (int i = 0; i < 1000; i++)
            const ProfileScope scope("Test.Work");
    };
    std::jthread other(work);
    work();
    // Without this wait the other thread might still be counting during the read.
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
