#include "engine/core/Random.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Transform.h"
#include "tests/voxels/VoxelWorld.h"
#include "voxels/recipes/ModelBuilder.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// One fixed step while crates tumble over a yard of 200 walls, barrels and haystacks, and come to rest on each other.
void Heap(benchmark::State& state)
{
    VoxelWorld world;
    Cindrel::ModelBuilder builder("assets");
    const auto crateModel = VoxelWorld::MakeModel(builder.Build("Models/Crate"));
    std::vector<std::shared_ptr<Cindrel::VoxModelAsset>> models;
    for (const char* name : {"Models/GroundHills", "Models/Wall", "Models/Barrel", "Models/Haystack", "Models/Fence"})
        models.push_back(VoxelWorld::MakeModel(builder.Build(name)));
    const auto place = [&](const auto& model, Vec3 position) -> Cindrel::VoxelsContainer& {
        Cindrel::VoxelsContainer& object = world.Make(model);
        object.GetTransform().SetLocalScale(Vec3(0.2f));
        object.GetTransform().SetPosition(position);
        return object;
    };
    Random random(7);
    const auto anywhere = [&](float y) { return Vec3(2 + 20 * random.Value(), y, 2 + 20 * random.Value()); };
    for (int i = 0; i < 4; i++)
        place(models[0], {12.8f * static_cast<float>(i % 2), 0, 12.8f * static_cast<float>(i / 2)});
    for (int i = 0; i < 196; i++)
        place(models[1 + i % 4], anywhere(4 + 2 * random.Value()));
    world.Run(10);
    std::vector<RigidBody*> crates;
    for (int i = 0; i < state.range(0); i++)
    {
        Cindrel::VoxelsContainer& crate = place(crateModel, anywhere(9 + 12 * random.Value()));
        crates.push_back(&crate.Object().Add<RigidBody>());
    }
    world.Run(100);
    for (auto _ : state)
        world.Run(1);
    state.counters["asleep"] = static_cast<double>(std::ranges::count_if(crates, &RigidBody::IsSleeping));
}

BENCHMARK(Heap)->Arg(100)->Arg(500)->Iterations(200)->Unit(benchmark::kMillisecond);

} // namespace
