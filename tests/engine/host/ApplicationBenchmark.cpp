/*
 * Measures a frame with nothing in it, a frame with a thousand coroutines waiting for the next
 * one, and the making and destroying of an application. The difference between the first two is
 * the cost of the waiting tasks.
 */
#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/host/Application.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

void EmptyFrame(benchmark::State& state)
{
    Application application;
    for (auto _ : state)
        application.Step(1.0 / 60);
}

BENCHMARK(EmptyFrame);

void FrameWithThousandWaitingTasks(benchmark::State& state)
{
    Application application;
    for (int i = 0; i < 1000; i++)
        Forget([](this auto) -> Task<> {
            // The loop has no end of its own, so every task waits anew in each frame.
            while (true)
                co_await NextFrame(Application::Current().ExitToken());
        }());
    for (auto _ : state)
        application.Step(1.0 / 60);
}

BENCHMARK(FrameWithThousandWaitingTasks);

void MakeApplication(benchmark::State& state)
{
    for (auto _ : state)
        Application application;
}

BENCHMARK(MakeApplication)->Unit(benchmark::kMicrosecond);

} // namespace
