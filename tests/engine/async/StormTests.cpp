/*
 * Runs random flows over many seeds and checks that every flow that began also ended and that no
 * wait is left in the frame loop. Storm owns the clock, the sources and the actors; an actor's
 * flow asks it for random answers, tokens and other actors, waits or nests, and now and then calls
 * back into Disturb, which may cancel or replace the very things the flow waits on. Choices come
 * from one generator seeded per storm.
 */
#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "tests/engine/async/Frames.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class Actor;

/// Actors run random flows while everything that these hold on to is cancelled, answered, replaced and destroyed, often
/// from inside the flows themselves.
class Storm
{
public:
    explicit Storm(std::uint64_t seed);
    void Run(int frames);
    void Disturb();

    int Roll(int count) { return random.Range(0, count); }

    // Once the storm is over, flows that go on get a finished task, since a new wait would find
    // nobody to answer it.
    Task<int> AnyAnswer() { return isOver ? Task<int>(0) : answers[Roll(Count)].GetTask(); }

    Token AnyToken() { return cancels[Roll(Count)].GetToken(); }

    Actor& AnyActor() { return *actors[Roll(Count)]; }

    // Declared first and so destroyed last, after the sources, actors and callbacks below.
    Frames Frame;
    int Started = 0, Ended = 0;

private:
    void DisturbOne(int which);

    static constexpr int Count = 6;

    Random random;
    int depth = 0;
    bool isOver = false; // nobody answers any more
    std::array<CompletionSource<int>, Count> answers;
    std::array<CancellationSource, Count> cancels;
    std::array<std::shared_ptr<Actor>, Count> actors;
    std::vector<Subscription> callbacks;
};

class Actor : public Living
{
public:
    explicit Actor(Storm& storm) : storm(storm) {}

    /// Each step is one way to wait, to end, or to disturb the others.
    Task<int> Flow(int depth, Token token)
    {
        // A local of the coroutine, so its destructor counts the end whether the flow returns,
        // throws or is dropped while it waits.
        const Counted counted(storm);
        const int steps = 1 + storm.Roll(3);
        for (int i = 0; i < steps; i++)
        {
            // Flows at depth 3 only wait, which bounds the nesting.
            co_await (depth < 3 && storm.Roll(2) ? Nest(depth + 1, token) : Wait(token));
            if (storm.Roll(3) == 0) storm.Disturb();
            if (storm.Roll(12) == 0) throw InvalidDataError("A flow failed.");
        }
        // Touches the actor after the last wait, so the actor must still exist here.
        co_return ++memory;
    }

private:
    struct Counted
    {
        explicit Counted(Storm& storm) : storm(storm) { storm.Started++; }

        ~Counted() { storm.Ended++; }

        Storm& storm;
    };

    Task<> Wait(Token token)
    {
        const Phase phase = static_cast<Phase>(storm.Roll(static_cast<int>(Phase::Count)));
        switch (storm.Roll(7))
        {
        case 0:
            return Delay(storm.Roll(4) * 0.1, token, static_cast<Time>(storm.Roll(3)));
        case 1:
            return NextFrame(token, phase);
        case 2:
            return Reach(phase, token);
        case 3:
            // The condition outlives this call, and its own Disturb may replace the actor.
            return WaitUntil([self = Keep(*this)] { return self->Condition(); }, token, phase);
        case 4:
            return Abandonable(storm.AnyAnswer(), token);
        case 5:
            return UnlessCancelled(storm.AnyAnswer());
        default:
            return {};
        }
    }

    bool Condition()
    {
        if (storm.Roll(10) == 0) throw InvalidDataError("A condition failed.");
        if (storm.Roll(10) == 0) storm.Disturb();
        return storm.Roll(3) == 0;
    }

    Task<> Nest(int depth, Token token)
    {
        const auto other = [&] { return storm.AnyActor().Flow(depth, storm.Roll(2) ? token : storm.AnyToken()); };
        switch (storm.Roll(6))
        {
        case 0:
            // The cleanup gets an empty token, so cancelling the flow doesn't cut it short.
            return Finally(other(), [this] { return Wait({}); });
        case 1:
            return WhenAll(std::vector{other(), other()});
        case 2:
            return WhenAny(other(), other(), Wait(token));
        case 3:
            return Settle(other());
        case 4:
            return Limited(depth, token);
        default:
            Forget(other(), this);
            return {};
        }
    }

    Task<> Limited(int depth, Token token)
    {
        // Lives in the coroutine's frame, so link and timer last as long as the wait below.
        CancellationSource limit = CancellationSource::Linked({token, storm.AnyToken()});
        limit.CancelAfter(0.2);
        co_await UnlessCancelled(storm.AnyActor().Flow(depth, limit.GetToken()));
    }

    Storm& storm;
    int memory = 0;
};

Storm::Storm(std::uint64_t seed) : random(seed)
{
    for (auto& actor : actors)
        actor = std::make_shared<Actor>(*this);
}

void Storm::Disturb()
{
    // Cancelling runs callbacks that disturb again; four levels may nest, from 0 to 3.
    if (depth > 3) return;
    depth++;
    try
    {
        DisturbOne(Roll(Count));
    }
    catch (const InvalidDataError&) // of a callback
    {}
    // Reached after a callback's error too; otherwise depth would stay raised and disturbances
    // would stop.
    depth--;
}

void Storm::DisturbOne(int which)
{
    switch (Roll(9))
    {
    case 0:
        answers[which].TrySetResult(1);
        break;
    case 1:
        answers[which].TrySetFailed(std::make_exception_ptr(InvalidDataError("No answer.")));
        break;
    case 2:
        answers[which] = {};
        break;
    case 3:
        cancels[which].Cancel();
        break;
    case 4:
        cancels[which] = {};
        break;
    case 5:
        callbacks.push_back(cancels[which].GetToken().OnCancel([this] {
            Disturb();
            throw InvalidDataError("A callback failed.");
        }));
        break;
    case 6:
        callbacks.clear();
        break;
    case 7:
        Post([this] { Disturb(); });
        break;
    default:
        Ownership::End(*actors[which]);
        // AnyActor dereferences without a check, so the place must not stay empty.
        actors[which] = std::make_shared<Actor>(*this);
        break;
    }
}

void Storm::Run(int frames)
{
    for (int i = 0; i < frames; i++)
    {
        Forget(AnyActor().Flow(0, AnyToken()));
        Disturb();
        Frame.Step();
    }
    // Must come before the answers go: a flow that this wakes could otherwise wait on one of the
    // new sources.
    isOver = true;
    answers = {};
    Frame.loop.CancelAll();
}

TEST(Storm, EveryFlowEndsExactlyOnce)
{
    LogCapture log;
    int flows = 0;
    for (int seed = 0; seed < 100; seed++)
    {
        Storm storm(seed);
        storm.Run(50);
        ASSERT_EQ(storm.Frame.loop.Pending(), std::vector<std::string>()) << seed;
        ASSERT_EQ(storm.Started, storm.Ended) << seed;
        flows += storm.Started;
        log.Clear();
    }
    // Run alone starts 100 times 50, or 5,000; more than 8,000 shows that nested flows ran too.
    EXPECT_GT(flows, 8'000);
}

} // namespace
