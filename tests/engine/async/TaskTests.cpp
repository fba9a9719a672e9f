/*
 * Checks how a coroutine that returns a Task keeps what it uses, how it ends and when its waiters
 * go on. Several cases suspend a coroutine on a CompletionSource, drop something meanwhile, end
 * the source and read the order of events from a string. The coroutine lambdas take themselves by
 * value through "this auto": their captures then live in the coroutine, not in a closure that may
 * be gone before it resumes.
 */
#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/core/Errors.h"
#include "tests/engine/async/Frames.h"

#include <gtest/gtest.h>
#include <memory>

using namespace Engine;

namespace
{

/// Tells the story when it goes.
struct Teller
{
    Teller(std::string& story, std::string text) : story(&story), text(std::move(text)) {}

    // Empties the other's story, so a text is told once however often its Teller moves on the way
    // into a coroutine.
    Teller(Teller&& other) noexcept : story(std::exchange(other.story, nullptr)), text(std::move(other.text)) {}

    ~Teller()
    {
        if (story) *story += text + " ";
    }

    std::string* story;
    std::string text;
};

struct Turn : Living
{
    explicit Turn(std::string& story) : end(story, "turn") {}

    Task<> Run(Teller, Task<> signal)
    {
        const Teller local(*end.story, "local");
        co_await signal;
    }

    Teller end;
    Task<> running; // of its own coroutine
};

// After the reset just the suspended coroutine keeps the Turn, which in turn holds that
// coroutine's task. The signal frees local, parameter and object in this order before the waiter
// resumes; the waiter's capture goes last, with its own coroutine.
TEST(Task, LetsGoOfEverythingBeforeItsWaitersGoOn)
{
    std::string story;
    CompletionSource<> signal;
    auto turn = std::make_shared<Turn>(story);
    turn->running = turn->Run(Teller(story, "parameter"), signal.GetTask());
    const Task<> waiting = [&story, end = std::make_shared<Teller>(story, "capture")](this auto,
                                                                                      Task<> task) -> Task<> {
        co_await task;
        story += "waiter ";
    }(turn->running);

    turn.reset();
    EXPECT_EQ(story, "");
    signal.TrySetResult();
    EXPECT_EQ(story, "local parameter turn waiter capture ");
}

TEST(Task, ResumesWaitersInTheirOrderInsideTheCallThatEndsIt)
{
    std::string story;
    CompletionSource<std::string> source;
    for (int i = 0; i < 3; i++)
        Forget([&story, i](this auto, Task<std::string> task) -> Task<> {
            const std::string text = co_await task;
            story += text + std::to_string(i) + " ";
        }(source.GetTask()));
    // No frame is stepped: the three waiters have run by the time this returns.
    EXPECT_TRUE(source.TrySetResult("a"));
    EXPECT_EQ(story, "a0 a1 a2 ");
    EXPECT_FALSE(source.TrySetCancelled());
    EXPECT_EQ(source.GetTask().Result(), "a");
}

TEST(Task, EndsInOneOfThreeWays)
{
    const auto end = [](this auto, int how) -> Task<int> {
        if (how == 1) throw Cancelled();
        if (how == 2) throw InvalidDataError("Broken.");
        co_return 5;
    };
    EXPECT_EQ(end(0).Result(), 5);
    EXPECT_TRUE(end(1).IsCancelled() && !end(1).IsFailed());
    EXPECT_THROW(end(1).Result(), Cancelled);
    EXPECT_TRUE(end(2).IsFailed() && !end(2).IsCancelled());
    EXPECT_THROW(end(2).Result(), InvalidDataError);

    CompletionSource<int> source;
    EXPECT_THROW(source.GetTask().Result(), InvalidOperationError);
    // A Cancelled that is stored as an error counts as cancelling, as one thrown in a coroutine
    // does.
    source.TrySetFailed(std::make_exception_ptr(Cancelled()));
    EXPECT_TRUE(source.GetTask().IsCancelled());

    EXPECT_TRUE(Task<>().IsDone());
    EXPECT_EQ(Task<int>(7).Result(), 7);
    EXPECT_THROW(Task<int>().Result(), InvalidOperationError);
}

TEST(Task, AResultThatCannotBeCopiedHasOneTaker)
{
    const Task<std::unique_ptr<int>> task = [](this auto) -> Task<std::unique_ptr<int>> {
        co_return std::make_unique<int>(4);
    }();
    // Both handles share one result. Awaiting it moves the pointer out, so the later Result()
    // finds nothing to take.
    const Task<int> first = [](this auto, auto task) -> Task<int> { co_return *co_await task; }(task);
    EXPECT_EQ(first.Result(), 4);
    EXPECT_THROW(task.Result(), InvalidOperationError);
}

TEST(Task, AChainOfManyEndsWithoutExhaustingTheStack)
{
    CompletionSource<int> source;
    Task<int> last = source.GetTask();
    // Each link adds 1 to the one before, so 0 arrives as 100,000. Resuming every link inside its
    // predecessor would nest as many calls.
    for (int i = 0; i < 100'000; i++)
        last = [](this auto, Task<int> previous) -> Task<int> { co_return co_await previous + 1; }(std::move(last));
    source.TrySetResult(0);
    EXPECT_EQ(last.Result(), 100'000);
}

TEST(Task, AnAbandonedSourceCancelsWithTheNextFrame)
{
    Frames frames;
    auto source = std::make_unique<CompletionSource<int>>();
    const Task<int> task = source->GetTask();
    source.reset();
    EXPECT_FALSE(task.IsDone());
    frames.Step();
    EXPECT_TRUE(task.IsCancelled());
}

TEST(Task, KeepsAnObjectThatIsKnownByAnInterface)
{
    struct Service
    {
        virtual ~Service() = default;
        virtual int Answer() = 0;
    };

    struct Implementation : Living, Service
    {
        int Answer() override { return 42; }
    };

    struct Stranger : Service
    {
        int Answer() override { return 0; }
    };

    // Service is not Living, so whether its object can be kept shows at run time: a Stranger is
    // refused by the call itself, before there is a task.
    const auto ask = [](this auto, Service& service, Task<> signal) -> Task<int> {
        co_await signal;
        co_return service.Answer();
    };
    CompletionSource<> signal;
    auto service = std::make_shared<Implementation>();
    const Task<int> answer = ask(*service, signal.GetTask());
    service.reset();
    signal.TrySetResult();
    EXPECT_EQ(answer.Result(), 42);

    Stranger stranger;
    EXPECT_THROW((void)ask(stranger, {}), InvalidCastError);
}

TEST(TaskDeathTest, AnObjectOnTheStackMustOutliveItsCoroutine)
{
    struct Brief : Living
    {
        Task<> WaitForTheEnd(Task<> signal) { co_await signal; }
    };

    CompletionSource<> signal;
    // The block runs in a process of its own, which must die with the name of the waiting
    // coroutine in its message.
    EXPECT_DEATH(
        {
            Brief brief;
            (void)brief.WaitForTheEnd(signal.GetTask());
        },
        "WaitForTheEnd");
}

} // namespace
