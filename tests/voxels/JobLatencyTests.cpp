/*
 * Checks the tasks that wait for a job, a cancellation or a condition. A wait with nothing left to
 * wait for is done at once; the others are completed while the application steps, so the tests
 * make them first and step before they ask for results.
 */
#include "engine/async/Cancellation.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "voxels/grid/JobLatency.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

struct Nothing
{
    void Execute() const {}
};

struct Fail
{
    void Execute() const { throw InvalidOperationError("This job is a bad one."); }
};

TEST(JobLatency, EndsWithTheJobOrTheToken)
{
    Application application;
    const JobHandle done = Jobs::Schedule(Nothing()), bad = Jobs::Schedule(Fail());
    CancellationSource source;
    const Task<> first = JobLatency::WaitAsync(done), second = JobLatency::WaitAsync(bad),
                 cancelled = JobLatency::WaitAsync(done, source.GetToken());
    source.Cancel();
    // Neither the end of a job nor the cancellation has completed a wait yet; that happens in
    // Step.
    EXPECT_FALSE(first.IsDone() || second.IsDone() || cancelled.IsDone());
    application.Step(0.02);
    EXPECT_NO_THROW(first.Result());
    EXPECT_NO_THROW(second.Result()); // the error is for whoever completes the handle
    EXPECT_NO_THROW(cancelled.Result());
    EXPECT_TRUE(JobLatency::WaitAsync(done).IsDone());
    EXPECT_THROW(bad.Complete(), InvalidOperationError);
}

TEST(JobLatency, WaitsForConditions)
{
    Application application;
    int asked = 0;
    // Asked once right here and six times in the first step, which makes 7. In the second step the
    // ninth question finds 9 < 9 false and ends the wait.
    const Task<> wait = JobLatency::WaitWhileAsync([&] { return ++asked < 9; });
    const Task<> broken = JobLatency::WaitWhileAsync([&] {
        // The other wait raises asked. The error doesn't leave Step but is kept for Result.
        if (asked > 3) throw InvalidOperationError("The question is a bad one.");
        return true;
    });
    application.Step(0.02); // asks six times
    EXPECT_EQ(asked, 7);
    EXPECT_THROW(broken.Result(), InvalidOperationError);
    application.Step(0.02);
    EXPECT_TRUE(wait.IsDone());
    EXPECT_TRUE(JobLatency::WaitWhileAsync([] { return false; }).IsDone());
}

} // namespace
