/*
 * Checks how the helpers that join tasks pass on a value, a cancellation or an error. Answer
 * settles a CompletionSource by a short word, and Tell turns a task's state back into such a word,
 * so several tests are tables of words in and words out. As the sources are answered by hand, a
 * test decides the order of events and can look at a task between two answers. Where time matters,
 * Frames moves the clock.
 */
#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/async/Limit.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "tests/engine/async/Frames.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

/// "5" ends with a value, "x" is cancelled, anything else fails with that sentence.
void Answer(CompletionSource<int>& source, const std::string& how)
{
    if (how == "5")
        source.TrySetResult(5);
    else if (how == "x")
        source.TrySetCancelled();
    else
        source.TrySetFailed(std::make_exception_ptr(InvalidDataError(how)));
}

// Whether the task is done is asked first, as the outcome isn't settled before that. Any value
// reads as "5", whatever its type.
template <class T>
std::string Tell(const Task<T>& task)
{
    if (!task.IsDone()) return "waits";
    if (task.IsCancelled()) return "x";
    return task.IsFailed() ? DescribeError(task.Failure()) : "5";
}

TEST(Combine, FinallyCleansUpAndKeepsTheFirstOutcome)
{
    struct Case
    {
        std::string Work, Cleanup, Outcome, Logged;
    };

    // The work's own cancellation or error wins over the cleanup's. The cleanup decides only after
    // work that succeeded, as in "5", "worse", "worse". An error that loses is logged, a
    // cancellation that loses is not.
    for (const auto& [work, cleanup, outcome, logged] :
         {Case{"5", "5", "5"}, Case{"x", "5", "x"}, Case{"bad", "5", "bad"}, Case{"5", "worse", "worse"},
          Case{"5", "x", "x"}, Case{"bad", "worse", "bad", "worse"}, Case{"bad", "x", "bad"},
          Case{"x", "worse", "x", "worse"}})
    {
        LogCapture log;
        CompletionSource<int> worker, cleaner;
        bool isCalled = false;
        const Task<int> task = Finally(worker.GetTask(), [&] {
            isCalled = true;
            return cleaner.GetTask();
        });
        EXPECT_FALSE(isCalled);
        Answer(worker, work);
        EXPECT_TRUE(isCalled);
        EXPECT_EQ(Tell(task), "waits");
        Answer(cleaner, cleanup);
        EXPECT_EQ(Tell(task), outcome);
        EXPECT_EQ(log.Entries().size(), logged.empty() ? 0 : 1);
        EXPECT_TRUE(logged.empty() || log.Contains(logged));
    }
    bool isCalled = false;
    // Work that is already done, with a cleanup that returns no task.
    Finally(Task<>(), [&] { isCalled = true; }).Result();
    EXPECT_TRUE(isCalled);
}

TEST(Combine, WhenAllWaitsForEverybody)
{
    struct Case
    {
        std::string First, Second, Third, Outcome;
    };

    // In the last row the third task fails first, yet the second's error is told: place in the
    // list counts, not time. An error also beats the cancellation of the first.
    for (const auto& [first, second, third, outcome] :
         {Case{"5", "5", "5", "5"}, Case{"5", "x", "5", "x"}, Case{"x", "second", "third", "second"}})
    {
        CompletionSource<int> a, b, c;
        const Task<std::vector<int>> task = WhenAll(std::vector{a.GetTask(), b.GetTask(), c.GetTask()});
        Answer(c, third);
        Answer(b, second);
        EXPECT_EQ(Tell(task), "waits");
        Answer(a, first);
        EXPECT_EQ(Tell(task), outcome);
        if (outcome == "5") EXPECT_EQ(task.Result(), (std::vector{5, 5, 5}));
    }
}

TEST(Combine, WhenAnyTellsTheFirstAndLetsTheOthersRun)
{
    for (const std::string how : {"5", "x", "bad"})
    {
        CompletionSource<int> a, b;
        const Task<int> first = WhenAny(a.GetTask(), b.GetTask());
        Answer(b, how);
        // The index is told even when that task was cancelled or failed.
        EXPECT_EQ(first.Result(), 1);
        EXPECT_FALSE(a.IsAnswered());
        a.TrySetResult(1);
        // With both done, the earlier in the list wins.
        EXPECT_EQ(WhenAny(a.GetTask(), b.GetTask()).Result(), 0);
    }
}

TEST(Combine, OutcomesWithoutExceptions)
{
    for (const std::string how : {"5", "x", "bad"})
    {
        CompletionSource<int> source;
        const Task<std::optional<int>> unlessCancelled = UnlessCancelled(source.GetTask());
        const Task<bool> plain = UnlessCancelled(Task<>(source.GetTask()));
        const Task<Outcome<int>> settled = Settle(source.GetTask());
        Answer(source, how);
        // Only cancellation becomes a value, an empty optional or false; an error still passes
        // through.
        EXPECT_EQ(Tell(unlessCancelled), how == "bad" ? "bad" : "5");
        EXPECT_EQ(Tell(plain), how == "bad" ? "bad" : "5");
        if (how != "bad") EXPECT_EQ(plain.Result(), how == "5");
        if (how != "bad") EXPECT_EQ(unlessCancelled.Result().has_value(), how == "5");

        const Outcome<int> outcome = settled.Result();
        EXPECT_TRUE(outcome.HasValue() == (how == "5") && outcome.IsCancelled() == (how == "x") &&
                    outcome.IsFailed() == (how == "bad"));
        // Does nothing for a value; a throw would fail the test.
        if (how == "5") outcome.Rethrow();
        if (how == "x") EXPECT_THROW(outcome.Rethrow(), Cancelled);
        if (how == "bad") EXPECT_THROW((void)outcome.Value(), InvalidDataError);
    }
}

TEST(Combine, AnAbandonedWaitLeavesTheWorkAlone)
{
    CompletionSource<int> work;
    CancellationSource caller, other;
    const Task<int> abandoned = Abandonable(work.GetTask(), caller.GetToken());
    const Task<int> kept = Abandonable(work.GetTask(), other.GetToken());
    caller.Cancel();
    EXPECT_TRUE(abandoned.IsCancelled());
    work.TrySetResult(3);
    other.Cancel();
    EXPECT_EQ(kept.Result(), 3);
    // A cancelled token wins even over work that is done.
    EXPECT_TRUE(Abandonable(work.GetTask(), caller.GetToken()).IsCancelled());
}

TEST(Combine, ALimitEndsTheWaitAndNotTheWork)
{
    Frames frames;

    const struct
    {
        const char* How; // the work ends after 3 seconds; empty: never
        double CancelledAfter;
        // The steps add up to 6 seconds: past the limit of 5 and far from 99. However the work
        // ends at 3, the answer is yes.
        std::string Expected;
    } cases[] = {{"5", 99, "yes"}, {"x", 99, "yes"}, {"broken", 99, "yes"}, {"", 99, "no"}, {"", 2, "cancelled"}};

    for (const auto& test : cases)
    {
        CompletionSource<int> work;
        CancellationSource caller;
        caller.CancelAfter(test.CancelledAfter);
        const Task<bool> wait = EndsWithin(5, work.GetTask(), caller.GetToken());
        frames.Step(3);
        if (*test.How) Answer(work, test.How);
        frames.Step(3);
        ASSERT_TRUE(wait.IsDone());
        EXPECT_EQ(wait.IsCancelled() ? "cancelled" : wait.Result() ? "yes" : "no", test.Expected);
        // Neither the limit nor the caller has answered the work itself.
        EXPECT_EQ(work.IsAnswered(), *test.How != 0);
    }
}

TEST(Combine, AForgottenTaskLogsItsErrorAndNothingElse)
{
    struct Owner : Living
    {
    } owner;

    for (const std::string how : {"5", "x", "bad"})
    {
        LogCapture log;
        CompletionSource<int> source;
        Forget(source.GetTask(), &owner);
        Answer(source, how);
        // Once before the answer and once after: a failure is logged both times, hence two
        // entries.
        Forget(source.GetTask(), &owner);
        ASSERT_EQ(log.Entries().size(), how == "bad" ? 2u : 0u);
        for (const LogEntry& entry : log.Entries())
            EXPECT_EQ(entry.Context, owner.InstanceId());
    }
}

} // namespace
