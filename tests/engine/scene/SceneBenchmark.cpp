/*
 * Measures what a frame, a lookup, parking, creation, template copies and template checks cost.
 * The benchmarks that need a world build an application first and only then ask for
 * Scenes::Current(), and they do their setup outside the timed loop. Destroyed objects go at a
 * step, so the loops that create or copy objects also step the application. Park and ParkFlat
 * share one loop and differ just in the shape of the scene that they hand over.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Transform.h"

#include <benchmark/benchmark.h>
#include <fmt/format.h>

using namespace Engine;

namespace
{

class IArmour
{
public:
    virtual ~IArmour() = default;
};

class Armour : public Component, public IArmour
{};

// Has no Update, so in Frame it shows what merely being there costs.
class Idle : public Component
{
    BOOST_DESCRIBE_CLASS(Idle, (Component), (), (), ())
};

class Busy : public Component
{
public:
    // Letting this escape keeps the compiler from reducing the body to nothing.
    void Update() override { benchmark::DoNotOptimize(this); }
};

/// An explosion asks each piece that it hits.
void FindInterfaceSixParentsUp(benchmark::State& state)
{
    const Application application;
    const Scene scene = Scenes::Current().Active();
    SceneObject* object = &scene.Create("Tank");
    object->Add<Armour>();
    // Each pass hangs a new part below the last one, so object ends six levels under the tank. The
    // two idle components on each level are what the search has to pass by before it meets the
    // armour.
    for (int i = 0; i < 6; i++)
    {
        object = &scene.Create("Part", *object);
        object->Add<Idle>();
        object->Add<Idle>();
    }
    for (auto _ : state)
        benchmark::DoNotOptimize(object->GetInParents<IArmour>());
}

void Frame(benchmark::State& state)
{
    Application application;
    for (int i = 0; i < state.range(0); i++)
        Scenes::Current().Active().Create("Idle").Add<Idle>();
    for (int i = 0; i < state.range(1); i++)
        Scenes::Current().Active().Create("Busy").Add<Busy>();
    for (auto _ : state)
        application.Step(0.02);
}

/// All top objects go below one inactive object and come back in their old order.
void ParkAll(benchmark::State& state, const Scene& scene)
{
    for (auto _ : state)
    {
        // Taken before the container exists, so the container is never asked to go below itself.
        const auto roots = scene.Roots();
        SceneObject& container = scene.Create("Parked");
        container.SetActive(false);
        for (SceneObject* root : roots)
            root->GetTransform().SetParent(&container.GetTransform());
        for (SceneObject* root : roots)
            root->GetTransform().SetParent(nullptr);
        // Indices are given from 0 upward, so a root once placed isn't pushed aside by the next
        // one. The container, itself a root, ends up behind them.
        for (std::size_t i = 0; i < roots.size(); i++)
            roots[i]->GetTransform().SetSiblingIndex(static_cast<int>(i));
        Destroy(container);
    }
}

/// Objects with parts.
void Park(benchmark::State& state)
{
    const Application application;
    const Scene scene = Scenes::Current().Create("Canyon");
    for (int i = 0; i < 500; i++)
    {
        SceneObject& object = scene.Create("Object");
        object.Add<Idle>();
        // 500 * (1 + 9) gives 5000 objects but only 500 roots, so a pass moves 500 and carries the
        // rest along. ParkFlat has to move 5000.
        for (int j = 0; j < 9; j++)
            scene.Create("Part", object).Add<Busy>();
    }
    ParkAll(state, scene);
}

/// As many objects, all at the top.
void ParkFlat(benchmark::State& state)
{
    Application application;
    const Scene scene = Scenes::Current().Create("Canyon");
    for (int i = 0; i < 5000; i++)
        scene.Create("Object").Add<Busy>();
    ParkAll(state, scene);
}

void CreateAndDestroy(benchmark::State& state)
{
    Application application;
    for (auto _ : state)
    {
        for (int i = 0; i < 100; i++)
        {
            SceneObject& object = Scenes::Current().Active().Create("Object");
            object.Add<Idle>();
            object.Add<Busy>();
            Destroy(object);
        }
        // Belongs to the measured time: what Destroy has marked is removed here, and would pile up
        // from pass to pass without it.
        application.Step(0.02);
    }
}

class Described : public Component
{
public:
    float Speed = 1, Range = 2;
    // At 35 characters it is too long for the short string buffers of the common standard
    // libraries, so a copy of it allocates.
    std::string Title = "A text that needs memory of its own";
    Ref<Component> Other;

    BOOST_DESCRIBE_CLASS(Described, (Component), (Speed, Range, Title, Other), (), ())
};

/// A template with 100 objects and 300 components, of which a third refer to others.
void CopyTemplate(benchmark::State& state)
{
    Application application;
    TypeRegistry types;
    RegisterSceneTypes(types);
    types.Add<Idle>();
    types.Add<Described>();
    SceneObject& top = Scenes::Current().Active().Create("Top");
    top.SetActive(false);
    SceneObject* object = &top;
    for (int i = 0; i < 100; i++)
    {
        // Parts 1 and 2 go below the top, part 3 below part 2, part 4 below the top again. That
        // makes 66 direct children and 33 one level deeper.
        if (i > 0) object = &top.GetScene().Create("Part", i % 3 ? top : *object);
        // Points inside the template, so a copy has to turn it towards its own top.
        object->Add<Described>().Other = top.GetTransform();
        object->Add<Described>();
        object->Add<Idle>();
    }
    for (auto _ : state)
    {
        SceneObject& copy = CopyObject(top, {.Active = false});
        // Clearing away is kept out of the time, but still done on each pass so that copies don't
        // gather.
        state.PauseTiming();
        Destroy(copy);
        application.Step(0.02);
        state.ResumeTiming();
    }
}

/// A thousand templates with fifty components each, all of which begin with the same one.
void CheckTemplates(benchmark::State& state)
{
    TypeRegistry types;
    RegisterSceneTypes(types);
    types.Add<Described>();
    const TemporaryFolder folder;
    std::string children;
    // For i = 3 this adds a child named Part3 at [1, 2, 3] with a Speed of 3. The doubled braces
    // are how fmt writes single ones.
    for (int i = 0; i < 25; i++)
        children +=
            fmt::format(R"({{ "Name": "Part{}", "Position": [1, 2, {}], "Described": {{ "Speed": {} }} }}, )", i, i, i);
    WriteFile(folder.Path() / "Common.json", "{ \"Children\": [" + children + "] }");
    // Each file lists the 25 parts itself and gets 25 more from Common, which makes its fifty
    // components.
    for (int i = 0; i < 1000; i++)
        WriteFile(folder.Path() / fmt::format("Template{}.json", i),
                  R"({ "Template": "Common", "Part3/Described": { "Other": "../Part4" }, "Children": [)" + children +
                      "] }");
    for (auto _ : state)
    {
        // New on each pass, so a check starts with no template loaded.
        Assets assets(types, {folder.Path()});
        // A fault throws and ends the run, so a broken template can't pass for a quick one.
        assets.OnFault = [](const AssetFault& fault) { throw InvalidDataError(fault.ToText()); };
        assets.CheckAll();
    }
}

BENCHMARK(CheckTemplates)->Unit(benchmark::kMillisecond);
BENCHMARK(CopyTemplate)->Unit(benchmark::kMicrosecond);
BENCHMARK(FindInterfaceSixParentsUp);
// The empty frame comes first, as the base to subtract from the 10000 idle and the 10000 busy
// components.
BENCHMARK(Frame)->Args({0, 0})->Args({10000, 0})->Args({0, 10000});
BENCHMARK(Park)->Unit(benchmark::kMillisecond);
BENCHMARK(ParkFlat)->Unit(benchmark::kMillisecond);
BENCHMARK(CreateAndDestroy)->Unit(benchmark::kMicrosecond);

} // namespace
