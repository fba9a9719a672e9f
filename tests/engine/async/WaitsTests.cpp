/*
 * Checks when waits end, by stepping Frames and noting the frame number or the count of steps. The
 * waits hang on the frame loop: they are looked at in a phase of a step, and not in the call that
 * makes them unless their token is already cancelled. Conditions, polled items and posted
 * functions run inside a step, where they may cancel, destroy or post again. The last case ends
 * the loop itself while coroutines still wait.
 */
#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "tests/engine/async/Frames.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Engine;

namespace
{

TEST(Waits, EndInTheFrameAndPhaseThatTheyAskFor)
{
    Frames frames;
    std::string story;
    const auto tell = [&story, &frames](this auto, std::string name, Task<> wait) -> Task<> {
        co_await wait;
        story += name + std::to_string(frames.clock.Frame()) + " ";
    };
    // Everything below starts in PreUpdate of frame 1. Update still lies ahead, so "later" ends in
    // the same frame. PreUpdate is under way and Initialization has passed, so "same" and "early"
    // take frame 2, as does a condition that is true from the start. Within frame 2 the order is
    // that of the phases, and the third step shows that nothing ends twice.
    Forget([&story, &frames, tell](this auto) -> Task<> {
        co_await Reach(Phase::PreUpdate);
        story += "begin" + std::to_string(frames.clock.Frame()) + " ";
        Forget(tell("end", NextFrame({}, Phase::EndOfFrame)));
        Forget(tell("next", NextFrame()));
        Forget(tell("same", Reach(Phase::PreUpdate)));
        Forget(tell("later", Reach(Phase::Update)));
        Forget(tell("condition", WaitUntil([] { return true; }, {}, Phase::PreUpdate)));
        Forget(tell("delay", Delay(0)));
        Forget(tell("early", Reach(Phase::Initialization)));
    }());
    for (int i = 0; i < 3; i++)
        frames.Step();
    EXPECT_EQ(story, "begin1 later1 early2 same2 condition2 next2 delay2 end2 ");
}

TEST(Waits, DelaysFollowTheirClock)
{
    struct Case
    {
        Time Clock;
        double Seconds;
        int Frames;
    };

    Frames frames;
    frames.clock.SetScale(0.5);
    // Steps last 0.1 seconds, which count as 0.05 on the scaled clock: 0.5 seconds take 10 steps
    // there and 5 elsewhere. Zero and negative delays still take one step. 0.3001 needs a fourth
    // step, since three reach just 0.3.
    for (const auto& [time, seconds, expected] :
         {Case{Time::Scaled, 0.5, 10}, Case{Time::Unscaled, 0.5, 5}, Case{Time::Real, 0.5, 5}, Case{Time::Scaled, 0, 1},
          Case{Time::Scaled, -3, 1}, Case{Time::Unscaled, 0.3001, 4}})
    {
        const Task<> delay = Delay(seconds, {}, time);
        int count = 0;
        for (; !delay.IsDone() && count < 20; count++)
            frames.Step(0.1);
        EXPECT_EQ(count, expected) << seconds;
    }
    const Task<> forever = Delay(std::numeric_limits<double>::infinity());
    frames.Step();
    EXPECT_FALSE(forever.IsDone());
}

TEST(Waits, AConditionMayFailOrCancelItsOwnWait)
{
    Frames frames;
    const Task<> failing = WaitUntil([]() -> bool { throw InvalidDataError("No."); });
    CancellationSource source;
    const Task<bool> cancelling = UnlessCancelled(WaitUntil(
        [&] {
            // The cancelling wins over the true that follows, so UnlessCancelled reports false.
            source.Cancel();
            return true;
        },
        source.GetToken()));
    EXPECT_FALSE(failing.IsDone() || cancelling.IsDone());
    frames.Step();
    EXPECT_THROW(failing.Result(), InvalidDataError);
    EXPECT_FALSE(cancelling.Result());
    EXPECT_TRUE(NextFrame(source.GetToken()).IsCancelled());
}

TEST(Waits, PolledItemsMayGoWhileTheyAreAsked)
{
    struct Item final : Polled
    {
        explicit Item(std::function<bool()> ask) : ask(std::move(ask)) {}

        bool Poll() override { return ask(); }

        std::function<bool()> ask;
    };

    Frames frames;
    std::string story;
    std::unique_ptr<Item> self, neighbour;
    Item stays([&] { return story += "stays ", true; });
    self = std::make_unique<Item>([&] {
        story += "self ";
        neighbour.reset();
        // Held by a local, the item lives until the function has its return value and is gone when
        // the loop gets control back. The neighbour was due next in this very round and must be
        // skipped.
        const auto ends = std::move(self);
        return false;
    });
    neighbour = std::make_unique<Item>([&] { return story += "neighbour ", true; });
    Item fails([&]() -> bool { throw InvalidDataError("Item."); });
    for (Item* item : {&stays, self.get(), neighbour.get(), &fails})
        Poll(Phase::Update, *item);

    LogCapture log;
    frames.Step();
    frames.Step();
    EXPECT_EQ(story, "stays self stays ");
    // An item that throws is logged and not asked again: two steps leave one entry.
    EXPECT_EQ(log.Entries().size(), 1u);
}

TEST(Waits, OtherThreadsPostToTheNextFrame)
{
    Post([] { FAIL() << "There was no frame yet."; });
    Frames frames;
    std::string story;
    // The inner Post comes from within a running step, so its function waits for the step after
    // that.
    std::thread([&] { Post([&] { Post([&] { story += "second"; }), story += "first "; }); }).join();
    EXPECT_EQ(story, "");
    frames.Step();
    EXPECT_EQ(story, "first ");
    frames.Step();
    EXPECT_EQ(story, "first second");
}

Task<> Hang(Task<> never)
{
    co_await never;
}

TEST(FrameLoop, EndsAllWaitsAndNamesWhatStillHangs)
{
    LogCapture log;
    std::string story;
    CompletionSource<> never;
    {
        Frames frames;
        const auto stubborn = [&story](this auto) -> Task<> {
            // Begins a new wait after each cancelled one, so a single CancelAll has to go on until
            // the third is over.
            for (int i = 0; i < 3; i++)
                if (!co_await UnlessCancelled(NextFrame())) story += "cancelled ";
        };
        const Task<> task = stubborn();
        frames.loop.CancelAll();
        EXPECT_TRUE(task.IsDone());
        // Waits for a source that the frame loop cannot cancel, so it still hangs when the block
        // ends and frames goes.
        Forget(Hang(never.GetTask()));
    }
    EXPECT_EQ(story, "cancelled cancelled cancelled ");
    EXPECT_TRUE(log.Contains("Hang"));
}

} // namespace
