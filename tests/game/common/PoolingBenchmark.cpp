/*
 * Measures the time and the heap use of pooled smoke: switching one instance off and on, taking
 * and returning one, and whole frames with ten new effects. Each benchmark builds its own Range
 * and warms the pool up before HeapCount starts, so that first-time allocations are not charged to
 * the loop.
 */
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "game/common/CommonTypes.h"
#include "game/common/pooling/PoolableParticles.h"
#include "game/common/pooling/PoolingSystem.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// A burst of smoke, ready to be pooled.
struct Range
{
    Range()
    {
        RegisterCommonTypes(types);
        types.Add<ParticleSystem>();
        SceneObject& object = Scenes::Current().Permanent().Create("Smoke");
        object.SetActive(false);
        ParticleSystem& system = object.Add<ParticleSystem>();
        system.Duration = 0.5f;
        system.Loop = false;
        system.RateOverTime = 0;
        system.Bursts = {{0, 5}};
        system.StartLifetime = 0.7f;
        // An empty owner: the template refers to the sleeping object, and the permanent scene
        // keeps it.
        smoke = Template<PoolableParticles>(std::shared_ptr<void>(), &object.Add<PoolableParticles>());
    }

    TypeRegistry types;
    Application application;
    Template<PoolableParticles> smoke;
};

void SwitchOnAndOff(benchmark::State& state)
{
    const Range range;
    SceneObject& object = PoolingSystem::Pool(range.smoke)->Object();
    const HeapCount heap(state);
    for (auto _ : state)
    {
        object.SetActive(false);
        object.SetActive(true);
    }
}

void TakeAndPush(benchmark::State& state)
{
    const Range range;
    PoolingSystem::Preload(range.smoke, 100);
    // One round trip before counting, so that whatever the first use sets up is already there.
    PoolingSystem::Pool(range.smoke)->PushToPool();
    const HeapCount heap(state);
    for (auto _ : state)
        PoolingSystem::Pool(range.smoke, {.Position = Vec3(1, 2, 3)})->PushToPool();
}

/// Ten new ones in each frame, which return by themselves.
void FramesOfExplosions(benchmark::State& state)
{
    Range range;
    const auto frame = [&] {
        for (int i = 0; i < 10; i++)
            PoolingSystem::Pool(range.smoke, {.Position = Vec3(1, 2, 3)});
        range.application.Step(0.02);
    };
    // 1000 frames of 0.02 s are 20 s, while the particles live for 0.7 s. Long before the end, as
    // many effects return in a frame as are taken, roughly 350 being in use, and the pool has
    // stopped growing.
    for (int i = 0; i < 1000; i++)
        frame();
    const HeapCount heap(state);
    for (auto _ : state)
        frame();
}

BENCHMARK(SwitchOnAndOff);
BENCHMARK(TakeAndPush);
BENCHMARK(FramesOfExplosions);

} // namespace
