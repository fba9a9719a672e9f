/*
 * Measures a frame in which a given number of bound texts change. The setup registers the types,
 * loads the label template and gives each of 200 rows its own view model. The loop then assigns
 * new values and steps the application, so the time covers finding the variables, the assignments
 * and the frame that follows.
 */
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/binding/SampleViewModel.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "game/core/CoreTypes.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// Two hundred texts with arguments are on the screen; so many of them change in each frame.
void ChangeBoundTexts(benchmark::State& state)
{
    TypeRegistry types;
    Application application;
    RegisterDataTypes(types);
    RegisterSceneTypes(types);
    RegisterUiTypes(types);
    RegisterCoreTypes(types);
    Localization texts({{"en", "English"}});
    texts.AddTable("en", "Shop", {{"Owned", "{1} owns {0:00} coins"}});
    Assets assets(types, {"tests/game/core/Labels"});
    SceneObject& screen = Scenes::Current().Active().Create("Screen");
    screen.Add<RectTransform>();
    screen.Add<Canvas>();

    std::vector<std::shared_ptr<SampleViewModel>> purses;
    for (int i = 0; i < 200; i++)
    {
        purses.push_back(SampleViewModel::FromJson(R"({"Title":"@Shop/Owned","Coins":1,"Owner":"Anna"})"));
        SceneObject& row = screen.GetScene().Create("Row", screen);
        row.Add<RectTransform>();
        row.Add<ViewModelComponent>().SetViewModel(purses.back());
        Instantiate(assets.Load<SceneObject>("Bound"), {.Parent = &row});
    }
    int coins = 0;
    for (auto _ : state)
    {
        // Counting up gives a value that differs from the one of the frame before, so the
        // assignment is a real change.
        coins++;
        for (int i = 0; i < state.range(0); i++)
            std::static_pointer_cast<AnyVariable>(purses[static_cast<std::size_t>(i)]->Find("Coins").Target)
                ->Assign(&coins);
        application.Step(0);
    }
}

// 0 shows what a frame costs without changes, 200 changes every row. The argument bounds an index
// into the rows and can't go higher.
BENCHMARK(ChangeBoundTexts)->Arg(0)->Arg(1)->Arg(200)->Unit(benchmark::kMicrosecond);

} // namespace
