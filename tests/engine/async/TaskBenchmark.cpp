/*
 * Times the cost of starting, awaiting and resuming tasks, and of frames in which many tasks wait,
 * sleep or animate. HeapCount sits beside the timed loop in all but the delay benchmark, after a
 * first unmeasured round where one is made. Frames are stepped by hand with a fixed length, so no
 * pass depends on real time.
 */
#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/async/Tween.h"
#include "engine/async/Waits.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

struct Turn : Living
{
    Task<int> Count() { co_return ++count; }

    int count = 0;
};

Task<int> Answer(int value)
{
    co_return value;
}

void StartAndFinish(benchmark::State& state)
{
    (void)Answer(1);
    // Starts after one call, so what that call sets up once is not counted.
    const HeapCount heap(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(Answer(1).Result());
}

void StartAndFinishAMember(benchmark::State& state)
{
    const auto turn = std::make_shared<Turn>();
    (void)turn->Count();
    const HeapCount heap(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(turn->Count().Result());
}

void WaitOnASource(benchmark::State& state)
{
    int sum = 0;
    const auto round = [&sum] {
        CompletionSource<int> source;
        const Task<> task = [&sum](this auto, Task<int> answer) -> Task<> { sum += co_await answer; }(source.GetTask());
        // The answer resumes the waiting task at once, so a round includes the whole wait.
        source.TrySetResult(1);
    };
    round();
    const HeapCount heap(state);
    for (auto _ : state)
        round();
    benchmark::DoNotOptimize(sum);
}

/// A frame in which each of the tasks goes on and waits for the next frame.
void AFrameOfWaitingTasks(benchmark::State& state)
{
    Clock clock;
    clock.SetStepped(true);
    FrameLoop loop;
    CancellationSource end;
    for (int i = 0; i < state.range(0); i++)
        Forget([](this auto, Token token) -> Task<> {
            // Cancellation makes this false, so the loop ends normally and Forget has no error to
            // log.
            while (co_await UnlessCancelled(NextFrame(token)))
            {
            }
        }(end.GetToken()));
    const auto frame = [&] {
        clock.BeginFrame(100'000);
        loop.RunPosted();
        for (int phase = 0; phase < static_cast<int>(Phase::Count); phase++)
            loop.Run(static_cast<Phase>(phase));
    };
    // Anything that a first frame sets up stays out of the count.
    frame();
    {
        const HeapCount heap(state);
        for (auto _ : state)
            frame();
    }
    // The count has ended with its block, so waking the tasks for good isn't part of it.
    end.Cancel();
}

/// A frame in which none of the tasks goes on.
void AFrameOfDelays(benchmark::State& state)
{
    Clock clock;
    clock.SetStepped(true);
    FrameLoop loop;
    std::vector<Task<>> delays;
    // Far longer than the run, so no delay ends while it is timed.
    for (int i = 0; i < state.range(0); i++)
        delays.push_back(Delay(1e9));
    for (auto _ : state)
    {
        clock.BeginFrame(100'000);
        loop.RunPosted();
        loop.Run(Phase::Update);
    }
}

void AFrameOfTweens(benchmark::State& state)
{
    Clock clock;
    clock.SetStepped(true);
    FrameLoop loop;
    Vec3 sum;
    for (int i = 0; i < state.range(0); i++)
        Animate(Vec3{}, Vec3{1, 2, 3}, 1, [&sum](const Vec3& value) { sum += value; },
                {.Easing = Ease::OutCubic, .Loops = -1});
    const HeapCount heap(state);
    for (auto _ : state)
    {
        clock.BeginFrame(100'000);
        loop.Run(Phase::Update);
    }
    benchmark::DoNotOptimize(sum);
}

BENCHMARK(StartAndFinish);
BENCHMARK(StartAndFinishAMember);
BENCHMARK(WaitOnASource);
// With no tasks at all, the first run gives the bare cost of a frame to hold against the second.
BENCHMARK(AFrameOfWaitingTasks)->Arg(0)->Arg(1000);
BENCHMARK(AFrameOfDelays)->Arg(1000);
BENCHMARK(AFrameOfTweens)->Arg(1000);

} // namespace
