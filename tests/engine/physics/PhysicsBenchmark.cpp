/*
 * Measures the cost of baking a collision mesh, of single queries and of whole physics steps on
 * hilly ground. Apart from the baking, each benchmark sets up a Field, which holds an Application
 * and the hills as a MeshCollider, and then starts a HeapCount, so that setting up is not part of
 * the measured loop. Queries start from random places that Field::Above draws from a fixed seed.
 * Tumble and Battle first run the application for a while, so that they time a scene that is
 * already under way.
 */
#include "engine/core/Random.h"
#include "engine/host/Application.h"
#include "engine/jobs/MeshData.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/Contact.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/Mesh.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>
#include <cmath>

using namespace Engine;

namespace
{

// Columns along each side; with cells of 0.25 m the field is 16 m wide.
constexpr int Size = 64;
constexpr float Cell = 0.25f;

// Heights in cells: 24 and at most 11 more or less, so 13 to 35. Outside the field it is 0, which
// gives the border sides down to the bottom.
int HeightAt(int x, int z)
{
    if (x < 0 || z < 0 || x >= Size || z >= Size) return 0;
    return 24 + static_cast<int>(std::lround(6 * std::sin(x * 0.2) + 5 * std::cos(z * 0.17)));
}

/// Hills of columns, one rectangle for each visible side: about 16,000 triangles.
std::shared_ptr<MeshData> Hills()
{
    std::vector<Vec3> corners;
    // Takes corners in cells and scales them here, so that the loop below can work in whole
    // columns.
    const auto add = [&](Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
        for (const Vec3 corner : {a, b, c, d})
            corners.push_back(corner * Cell);
    };
    for (int z = 0; z < Size; z++)
        for (int x = 0; x < Size; x++)
        {
            const auto x0 = float(x), x1 = x0 + 1, z0 = float(z), z1 = z0 + 1, top = float(HeightAt(x, z));
            add({x0, top, z0}, {x0, top, z1}, {x1, top, z1}, {x1, top, z0});
            // As a side is made only where the neighbour is lower, each step between two columns
            // gives one rectangle, made by the higher one.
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
    // Six indices for each four corners: i = 7 is the second index of the second rectangle and
    // becomes 7 / 6 * 4 + 1 = 5.
    for (int i = 0; i < 6 * quads; i++)
        data->Indices<std::uint32_t>()[i] = i / 6 * 4 + std::array{0, 1, 2, 0, 2, 3}[i % 6];
    data->SetBounds(bounds);
    data->Seal();
    return data;
}

struct Field
{
    // The members are made before this body runs, so the Application exists by the time
    // Scenes::Current() is asked. The one step here keeps the work of a first step out of the
    // timings.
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

    // Stays 2 m away from each border of the 16 m field.
    Vec3 Above() { return {2 + 12 * random.Value(), 8.5f, 2 + 12 * random.Value()}; }
};

// Builds the mesh anew for each round while the clock is stopped, so that only the baking is timed
// and no round can profit from work done on the data in the one before.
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
    // Made after the field and so gone before it: it spans the loop, but neither the building nor
    // the taking down of the world.
    const HeapCount heap(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(physics.SphereCast(field.Above(), 0.3f, {0, -1, 0}, 8));
}

void Ray(benchmark::State& state)
{
    Field field;
    const Physics& physics = Physics::Current();
    const HeapCount heap(state);
    // The directions point every way, so the timing mixes rays that hit the hills with rays that
    // go up and find nothing.
    for (auto _ : state)
        benchmark::DoNotOptimize(physics.RayCast(field.Above(), field.random.OnUnitSphere(), 8));
}

void Blast(benchmark::State& state)
{
    Field field;
    // Kept across rounds, so that once it has grown its storage can be used again and the heap
    // count shows what the query itself allocates.
    std::vector<Ref<Collider>> found;
    const HeapCount heap(state);
    for (auto _ : state)
        Physics::Current().OverlapSphere(field.Above() - Vec3(0, 2, 0), 3, {}, found);
}

void BoxShell(benchmark::State& state)
{
    Field field;
    std::vector<Hit> hits;
    const HeapCount heap(state);
    // A small box, 0.2 across, over a short way of 0.4 m: this measures a cast that has few
    // triangles to look at.
    for (auto _ : state)
        Physics::Current().BoxCastAll(field.Above() - Vec3(0, 1, 0), Vec3(0.1f), {}, {1, 0, 0}, 0.4f, {}, hits);
}

void BoxOverlap(benchmark::State& state)
{
    Field field;
    std::vector<Ref<Collider>> found;
    const HeapCount heap(state);
    for (auto _ : state)
        Physics::Current().OverlapBox(field.Above() - Vec3(0, 2, 0), Vec3(0.5f), {}, {}, found);
}

// The first argument says whether the cubes' layer is set apart from itself, the second how many
// steps pass before the clock starts: 50 steps are 1 s, with the cubes still falling, and 600 are
// 12 s, with time to settle.
void Tumble(benchmark::State& state)
{
    Field field;
    const auto settings = std::make_shared<PhysicsSettings>();
    settings->Apart.push_back({3, 3});
    // Done before the cubes exist, so that the rule holds from their first step on.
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
    {
        const HeapCount heap(state);
        for (auto _ : state)
            field.application.Step(0.02);
    }
    int asleep = 0;
    for (const RigidBody* cube : cubes)
        asleep += cube->IsSleeping();
    // Sleeping cubes cost little, so a timing can only be compared with another that has a similar
    // number of them.
    state.counters["asleep"] = asleep;
}

/// A wheel's work on its tank.
struct Spring : Component
{
    void FixedUpdate() override
    {
        const Vec3 place = GetTransform().Position(), up = GetTransform().Up();
        const auto ground = Physics::Current().SphereCast(place, 0.3f, -up, 0.55f);
        // In the air there is nothing to push against, so the wheel adds no force.
        if (!ground) return;
        RigidBody& tank = *Object().GetInParents<RigidBody>();
        // An acceleration: a spring of 8 at a distance of 0.3, falling to 0 at 0.55, less 4 for
        // each m/s at which the tank rises there. At 0.3 and rising with 2 m/s the two cancel.
        const float push = 8 * (0.55f - ground->Distance) / 0.25f - 4 * Dot(up, tank.VelocityAt(place));
        // Never below 0, since a wheel can push its tank up but not pull it down. Multiplying by
        // the mass makes the springs act alike on tanks of any weight.
        tank.AddForceAt(up * (std::max(push, 0.0f) * tank.Mass()), place - up * ground->Distance);
    }
};

/// A kinematic body of triggers that looks along its way, and starts anew where it strikes.
struct Shell : Component, ITriggerListener
{
    Vec3 Start, Velocity;
    // A member, so that its storage lasts from step to step.
    std::vector<Hit> Hits;

    // Depends on Start alone, so a shell repeats the same flight each time: 3 m/s along the ground
    // in a direction taken from Start.x, and 6 m/s upwards.
    void Fire() { Velocity = {3 * std::sin(Start.x * 9), 6, 3 * std::cos(Start.x * 9)}; }

    void FixedUpdate() override
    {
        RigidBody& body = *Get<RigidBody>();
        // The shell moves as a kinematic body, so it adds gravity by itself, one step of 0.02 s at
        // a time.
        Velocity.y -= 9.81f * 0.02f;
        const Vec3 way = Velocity * 0.02f;
        // Looks along the whole way of this step before going it, so that nothing thin is skipped.
        // On a hit, or at or below height 0, the shell goes back to its start, which keeps the
        // number in flight the same however long the benchmark runs.
        body.SweepAll(way, Length(way), {}, Hits);
        if (Hits.empty() && body.Position().y > 0)
        {
            body.MoveTo(body.Position() + way, {});
            return;
        }
        body.SetPose(Start, {});
        Fire();
    }
};

struct Mine : Component, ITriggerListener, IContactListener
{
    // Both handlers only count, so what is measured is the cost of telling them and not of what
    // they do.
    int Heard = 0;

    void OnTriggerStay(Collider&) override { Heard++; }

    void OnContactStay(const Contact&) override { Heard++; }
};

/// A lively moment: 4 tanks on 24 wheels, 32 shells in flight, 20 mines that lie on the ground and look for company.
void Battle(benchmark::State& state)
{
    Field field;
    Scene scene = Scenes::Current().Active();
    for (int i = 0; i < 4; i++)
    {
        SceneObject& tank = field.Make({3 + 3 * static_cast<float>(i), 9, 8});
        tank.Add<BoxCollider>().SetSize({1.5f, 0.5f, 2.2f});
        tank.Add<RigidBody>().SetMass(1000);
        for (int k = 0; k < 6; k++)
        {
            SceneObject& wheel = scene.Create("Wheel", tank);
            // Odd k sit on one side and even k on the other, and k / 2 picks the row at 0.9, 0 or
            // -0.9. For k = 3 that is x = 0.65, z = 0.
            wheel.GetTransform().SetLocalPosition({k % 2 ? 0.65f : -0.65f, 0, 0.9f - 0.9f * static_cast<float>(k / 2)});
            wheel.Add<Spring>();
        }
    }
    for (int i = 0; i < 32; i++)
    {
        const Vec3 start = field.Above();
        SceneObject& object = field.Make(start);
        SphereCollider& hull = object.Add<SphereCollider>();
        hull.SetRadius(0.1f);
        hull.SetTrigger(true);
        object.Add<RigidBody>().SetKinematic(true);
        Shell& shell = object.Add<Shell>();
        shell.Start = start;
        shell.Fire();
    }
    for (int i = 0; i < 20; i++)
    {
        SceneObject& mine = field.Make(field.Above());
        mine.Add<BoxCollider>().SetSize({0.4f, 0.2f, 0.4f});
        // Besides its solid box each mine has a trigger of radius 1, which reports on every step
        // what is near it; this is what gives Mine its many calls.
        SphereCollider& surroundings = mine.Add<SphereCollider>();
        surroundings.SetRadius(1);
        surroundings.SetTrigger(true);
        mine.Add<RigidBody>();
        mine.Add<Mine>();
    }
    // Five seconds for tanks and mines to come down before the clock starts.
    for (int i = 0; i < 250; i++)
        field.application.Step(0.02);
    const HeapCount heap(state);
    for (auto _ : state)
        field.application.Step(0.02);
}

BENCHMARK(BakeMesh);
BENCHMARK(Wheel);
BENCHMARK(Ray);
BENCHMARK(Blast);
BENCHMARK(BoxShell);
BENCHMARK(BoxOverlap);
BENCHMARK(Battle);
// The number of rounds is fixed because the cubes settle further with each step: were it left to
// the library, a faster build would run more steps and time a calmer scene.
BENCHMARK(Tumble)->Args({0, 50})->Args({1, 50})->Args({1, 600})->Iterations(50);

} // namespace
