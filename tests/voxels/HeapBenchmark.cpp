/*
 * Times single steps of a world in which crates with rigid bodies fall on a yard of objects
 * without them. Everything is built, and a given number of steps is run, before the clock starts,
 * so the cases differ in how many crates there are and how far they have settled.
 */
#include "engine/core/Random.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Transform.h"
#include "tests/voxels/VoxelWorld.h"
#include "voxels/recipes/ModelBuilder.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// One fixed step while voxel crates tumble over a yard of 200 voxel objects, and come to rest on each other.
void Heap(benchmark::State& state)
{
    VoxelWorld world;
    Cindrel::ModelBuilder builder("assets");
    const auto load = [&](const char* name) { return VoxelWorld::MakeModel(builder.Build(name)); };
    const auto place = [&](const auto& model, Vec3 position, float cell) -> SceneObject& {
        Cindrel::VoxelsContainer& object = world.Make(model);
        object.GetTransform().SetLocalScale(Vec3(cell));
        object.GetTransform().SetPosition(position);
        return object.Object();
    };
    const auto ground = load("Models/GroundFlat"), crate = load("Models/Crate");
    for (int i = 0; i < 16; i++)
        place(ground, Vec3(static_cast<float>(i % 4), 0, static_cast<float>(i / 4)) * 12.8f, 0.2f);
    const std::array things = {load("Models/Barrel"), load("Models/Haystack"), load("Models/Bush"), crate};
    // There are 14 in a row, 3.6 apart: number 15 gets x = 1 + 3.6 * 1 = 4.6 and the same z. With
    // the 16 ground tiles they make 200.
    for (int i = 0; i < 184; i++)
        place(things[i % 4], {1 + 3.6f * static_cast<float>(i % 14), 3.2f, 1 + 3.6f * static_cast<float>(i / 14)},
              0.15f);

    // A fixed seed drops the crates at the same places on every run.
    Random random(7);
    std::vector<RigidBody*> crates;
    for (int i = 0; i < state.range(0); i++)
    {
        const float x = random.Value(), y = random.Value(), z = random.Value();
        SceneObject& object = place(crate, {15 + 18 * x, 7 + 20 * y, 15 + 18 * z}, 0.1f);
        crates.push_back(&object.Add<RigidBody>());
    }
    world.Run(static_cast<int>(state.range(1)));
    for (auto _ : state)
        world.Run(1);
    state.counters["asleep"] = static_cast<double>(std::ranges::count_if(crates, &RigidBody::IsSleeping));
}

// The arguments are the crates and the steps before timing. The iterations are fixed because the
// heap changes with each step, and another count would time another stretch of its fall.
BENCHMARK(Heap)->Args({100, 100})->Args({500, 100})->Args({500, 1500})->Iterations(100)->Unit(benchmark::kMillisecond);

} // namespace
