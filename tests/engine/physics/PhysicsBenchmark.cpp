#include "engine/core/Random.h"
#include "engine/host/Application.h"
#include "engine/jobs/MeshData.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Mesh.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <benchmark/benchmark.h>
#include <cmath>

using namespace Engine;

namespace
{

constexpr int Size = 64;
constexpr float Cell = 0.25f;

int HeightAt(int x, int z)
{
    if (x < 0 || z < 0 || x >= Size || z >= Size) return 0;
    return 24 + static_cast<int>(std::lround(6 * std::sin(x * 0.2) + 5 * std::cos(z * 0.17)));
}

/// Hills of columns, one rectangle for each visible side: about 16,000 triangles.
std::shared_ptr<MeshData> Hills()
{
    std::vector<Vec3> corners;
    const auto add = [&](Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
        for (const Vec3 corner : {a, b, c, d})
            corners.push_back(corner * Cell);
    };
    for (int z = 0; z < Size; z++)
        for (int x = 0; x < Size; x++)
        {
            const auto x0 = float(x), x1 = x0 + 1, z0 = float(z), z1 = z0 + 1, top = float(HeightAt(x, z));
            add({x0, top, z0}, {x0, top, z1}, {x1, top, z1}, {x1, top, z0});
            if (const auto low = float(HeightAt(x + 1, z)); low < top)
                add({x1, low, z0}, {x1, top, z0}, {x1, top, z1}, {x1, low, z1});
            if (const auto low = float(HeightAt(x - 1, z)); low < top)
                add({x0, low, z1}, {x0, top, z1}, {x0, top, z0}, {x0, low, z0});
            if (const auto low = float(HeightAt(x, z + 1)); low < top)
                add({x1, low, z1}, {x1, top, z1}, {x0, top, z1}, {x0, low, z1});
            if (const auto low = float(HeightAt(x, z - 1)); low < top)
                add({x0, low, z0}, {x0, top, z0}, {x1, top, z0}, {x1, low, z0});
        }
    auto data = std::make_shared<MeshData>();
    const int quads = static_cast<int>(corners.size()) / 4;
    data->Allocate(PositionVertex::Layout, 4 * quads, 6 * quads, IndexFormat::UInt32);
    Box bounds = Box::Nothing();
    for (std::size_t i = 0; i < corners.size(); i++)
    {
        data->Vertices<PositionVertex>()[i].Position = corners[i];
        bounds.Encapsulate(corners[i]);
    }
    for (int i = 0; i < 6 * quads; i++)
        data->Indices<std::uint32_t>()[i] = i / 6 * 4 + std::array{0, 1, 2, 0, 2, 3}[i % 6];
    data->SetBounds(bounds);
    data->Seal();
    return data;
}

struct Field
{
    Field()
    {
        Make({0, 0, 0}).Add<MeshCollider>().SetMesh(std::make_shared<Mesh>("Hills", Hills()));
        application.Step(0.02);
    }

    SceneObject& Make(Vec3 position)
    {
        SceneObject& object = Scenes::Current().Active().Create("Thing");
        object.GetTransform().SetPosition(position);
        return object;
    }

    Application application;
    Random random{1};

    Vec3 Above() { return {2 + 12 * random.Value(), 8.5f, 2 + 12 * random.Value()}; }
};

void BakeMesh(benchmark::State& state)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        const auto data = Hills();
        state.ResumeTiming();
        benchmark::DoNotOptimize(CollisionMesh::Bake(data, false));
        state.counters["triangles"] = data->IndexCount() / 3;
    }
}

void Wheel(benchmark::State& state)
{
    Field field;
    const Physics& physics = Physics::Current();
    for (auto _ : state)
        benchmark::DoNotOptimize(physics.SphereCast(field.Above(), 0.3f, {0, -1, 0}, 8));
}

void Ray(benchmark::State& state)
{
    Field field;
    const Physics& physics = Physics::Current();
    for (auto _ : state)
        benchmark::DoNotOptimize(physics.RayCast(field.Above(), field.random.OnUnitSphere(), 8));
}

void Blast(benchmark::State& state)
{
    Field field;
    std::vector<Ref<Collider>> found;
    for (auto _ : state)
        Physics::Current().OverlapSphere(field.Above() - Vec3(0, 2, 0), 3, {}, found);
}

void BoxShell(benchmark::State& state)
{
    Field field;
    std::vector<Hit> hits;
    for (auto _ : state)
        Physics::Current().BoxCastAll(field.Above() - Vec3(0, 1, 0), Vec3(0.1f), {}, {1, 0, 0}, 0.4f, {}, hits);
}

void Tumble(benchmark::State& state)
{
    Field field;
    const auto settings = std::make_shared<PhysicsSettings>();
    settings->Apart.push_back({3, 3});
    if (state.range(0)) Physics::Current().SetSettings(settings);
    std::vector<RigidBody*> cubes;
    for (int i = 0; i < 450; i++)
    {
        SceneObject& cube = field.Make(field.Above() + Vec3(0, 3 * field.random.Value(), 0));
        cube.SetLayer(3);
        cube.Add<BoxCollider>().SetSize(Vec3(0.25f));
        cubes.push_back(&cube.Add<RigidBody>());
    }
    for (int i = 0; i < state.range(1); i++)
        field.application.Step(0.02);
    for (auto _ : state)
        field.application.Step(0.02);
    int asleep = 0;
    for (const RigidBody* cube : cubes)
        asleep += cube->IsSleeping();
    state.counters["asleep"] = asleep;
}

BENCHMARK(BakeMesh);
BENCHMARK(Wheel);
BENCHMARK(Ray);
BENCHMARK(Blast);
BENCHMARK(BoxShell);
BENCHMARK(Tumble)->Args({0, 50})->Args({1, 50})->Args({1, 600})->Iterations(50);

} // namespace
