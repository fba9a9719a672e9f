/*
 * Measures what one change of an Observable costs with a single handler attached.
 */
#include "engine/core/Observable.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

void SettingAnObservableWithOneHandler(benchmark::State& state)
{
    Observable<int> value(0);
    int sum = 0;
    const Subscription subscription = value.Subscribe([&](int now) { sum += now; });
    // Rises with each round, because setting an equal value wouldn't call the handler.
    int next = 0;
    for (auto _ : state)
        value.Set(++next);
    benchmark::DoNotOptimize(sum);
}

BENCHMARK(SettingAnObservableWithOneHandler);

} // namespace
