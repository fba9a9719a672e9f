/*
 * Measures what scopes cost: a lookup through two parents, building and disposing a scope,
 * creating a single object, and a frame of ticks. Each scope is filled with 25 chained services,
 * so building one resolves many dependencies. What is set up before a loop isn't timed.
 */
#include "engine/inject/Builder.h"

#include <benchmark/benchmark.h>
#include <utility>

using namespace Engine;

namespace
{

struct IPart
{
    virtual ~IPart() = default;
};

/// One of a row of services, each of which needs the two before it.
template <int Number>
struct Part : Living, IPart, ITickable
{
    Part(Part<Number - 1>&, Part<Number - 2>&) {}

    void Tick() override {}
};

// Parts 0 and 1 end the recursion: they need nothing and don't tick.
template <>
struct Part<0> : Living, IPart
{};

template <>
struct Part<1> : Living, IPart
{};

void InstallVehicle(Builder& builder)
{
    // Unpacks 0 to 24 into one registration each; 23 of these parts tick.
    [&]<int... Numbers>(std::integer_sequence<int, Numbers...>) {
        (builder.Add<Part<Numbers>>().template As<IPart>(), ...);
    }(std::make_integer_sequence<int, 25>());
}

struct World : Living
{};

void GetFromTwoScopesOut(benchmark::State& state)
{
    const auto application = Scope::CreateOutermost([](Builder& builder) {
        InstallVehicle(builder);
        builder.Add<World>();
    });
    // World sits two scopes further out, so the lookup has to pass both vehicles.
    Scope& vehicle = application->CreateChild(InstallVehicle).CreateChild(InstallVehicle);
    for (auto _ : state)
        benchmark::DoNotOptimize(&vehicle.Get<World>());
}

BENCHMARK(GetFromTwoScopesOut);

void BuildAndDisposeAVehicle(benchmark::State& state)
{
    const auto application = Scope::CreateOutermost();
    for (auto _ : state)
    {
        application->CreateChild(InstallVehicle).Dispose();
        // Frees the scope within its round, so that disposed ones don't pile up.
        application->ReleaseDisposed();
    }
}

BENCHMARK(BuildAndDisposeAVehicle)->Unit(benchmark::kMicrosecond);

void CreateAViewModel(benchmark::State& state)
{
    const auto application = Scope::CreateOutermost(InstallVehicle);
    for (auto _ : state)
        benchmark::DoNotOptimize(application->Create<Part<2>>());
}

BENCHMARK(CreateAViewModel);

void TickAllPhases(benchmark::State& state)
{
    const auto application = Scope::CreateOutermost(InstallVehicle);
    Scope& level = application->CreateChild(InstallVehicle);
    // Makes six scopes in all: 6 * 23 = 138 calls in the Update phase and none in the others.
    for (int vehicle = 0; vehicle < 4; vehicle++)
        level.CreateChild(InstallVehicle);
    for (auto _ : state)
        for (const TickPhase phase : {TickPhase::Fixed, TickPhase::Update, TickPhase::Late, TickPhase::PostLate})
            application->Tick(phase);
}

BENCHMARK(TickAllPhases);

} // namespace
