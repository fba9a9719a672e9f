/*
 * Measures what jobs cost: scheduling an empty one, completing it, scheduling after a pause,
 * spreading work over all workers and completing a long chain. The two benchmarks with a pause
 * report their own time, so the sleep is not part of the result.
 */
#include "engine/jobs/Jobs.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <thread>

using namespace Engine;

namespace
{

struct Nothing
{
    void Execute() const {}
};

void ScheduleAnEmptyJob(benchmark::State& state)
{
    // Only Schedule is measured. The handle is dropped without Complete, so earlier jobs may still
    // be queued or running in later iterations.
    for (auto _ : state)
        benchmark::DoNotOptimize(Jobs::Schedule(Nothing{}));
}

BENCHMARK(ScheduleAnEmptyJob);

void ScheduleAndCompleteAnEmptyJob(benchmark::State& state)
{
    for (auto _ : state)
        Jobs::Schedule(Nothing{}).Complete();
}

BENCHMARK(ScheduleAndCompleteAnEmptyJob);

void ScheduleAfterIdling(benchmark::State& state)
{
    for (auto _ : state)
    {
        // Gives the workers time to fall asleep; the clock starts only after it.
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
        const auto start = std::chrono::steady_clock::now();
        benchmark::DoNotOptimize(Jobs::Schedule(Nothing{}));
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

BENCHMARK(ScheduleAfterIdling)->UseManualTime()->Iterations(50);

struct HalfAMillisecond
{
    void Execute(int) const
    {
        // Spins instead of sleeping, so that each index keeps a core busy.
        const auto end = std::chrono::steady_clock::now() + std::chrono::microseconds(500);
        while (std::chrono::steady_clock::now() < end)
        {
        }
    }
};

/// As at the beginning of a frame: all workers sleep. Four rounds of it take 2 ms at best.
void SpreadWorkAfterIdling(benchmark::State& state)
{
    for (auto _ : state)
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
        const auto start = std::chrono::steady_clock::now();
        // Four indices for each worker and for the calling thread: with 7 workers that is 4 * 8 =
        // 32 indices of 0.5 ms, or 2 ms when eight threads share them evenly.
        Jobs::ScheduleFor(HalfAMillisecond{}, 4 * (Jobs::WorkerCount() + 1), 1).Complete();
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

BENCHMARK(SpreadWorkAfterIdling)->UseManualTime()->Iterations(50)->Unit(benchmark::kMillisecond);

void CompleteAChainOf1000(benchmark::State& state)
{
    for (auto _ : state)
    {
        // An empty handle, so the first job depends on nothing. Each later job depends on the one
        // before, and completing the last completes all 1000.
        JobHandle last;
        for (int i = 0; i < 1000; i++)
            last = Jobs::Schedule(Nothing{}, last);
        last.Complete();
    }
}

BENCHMARK(CompleteAChainOf1000)->Unit(benchmark::kMillisecond);

} // namespace
