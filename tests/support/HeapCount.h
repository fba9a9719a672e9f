#pragma once

#include <benchmark/benchmark.h>
#include <cstdint>

/// How often this thread has asked the heap for memory.
std::int64_t Allocations();

/// Reports how often each round did, as long as this lives.
class HeapCount
{
public:
    explicit HeapCount(benchmark::State& state) : state(state) {}

    ~HeapCount()
    {
        state.counters["allocations"] =
            benchmark::Counter(static_cast<double>(Allocations() - before), benchmark::Counter::kAvgIterations);
    }

private:
    benchmark::State& state;
    std::int64_t before = Allocations();
};
