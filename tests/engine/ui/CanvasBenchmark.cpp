#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasPainter.h"
#include "engine/ui/Grid.h"
#include "engine/ui/Image.h"
#include "engine/ui/ItemList.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LineGroup.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/ViewModelComponent.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// Panels of ten images each, every second one a row that lays them out.
class Hud
{
public:
    explicit Hud(int elements)
    {
        RegisterUiTypes(types);
        SceneObject& root = Scenes::Current().Active().Create("Canvas");
        root.Add<RectTransform>();
        canvas = &root.Add<Canvas>();
        for (int i = 0; i < elements / 10; i++)
        {
            SceneObject& panel = Add(root);
            if (i % 2) panel.Add<Row>();
            for (int j = 0; j < 9; j++)
                last = &Add(panel);
        }
        application.Step(0.02);
    }

    /// What a frame costs the canvases: layout, and the triangles without the device's part.
    void Frame()
    {
        Layout::RebuildNow(canvas->Element());
        benchmark::DoNotOptimize(Layout::ReportSizes(canvas->Element()));
        Canvas* const roots[] = {canvas};
        walk.Run(roots);
        benchmark::DoNotOptimize(painter.Paint(walk).size());
    }

    SceneObject& Add(SceneObject& parent)
    {
        SceneObject& object = parent.GetScene().Create("Element", parent);
        object.Add<RectTransform>().SetSize({50, 50});
        object.Add<Image>();
        return object;
    }

    Application application;
    TypeRegistry types;
    Canvas* canvas;
    SceneObject* last;
    CanvasWalk walk;
    CanvasPainter painter;
};

void IdleHudOf500Elements(benchmark::State& state)
{
    Hud hud(500);
    for (auto _ : state)
        hud.Frame();
}

void HudWithOneChangingElement(benchmark::State& state)
{
    Hud hud(500);
    for (auto _ : state)
    {
        hud.last->Get<Image>()->Color.r += 0.001f;
        hud.Frame();
    }
}

void LayoutOf1000ElementsFromScratch(benchmark::State& state)
{
    Hud hud(1000);
    float width = 0;
    for (auto _ : state)
    {
        hud.canvas->ReferenceSize.x = width = width == 1080 ? 1000 : 1080;
        Layout::RebuildNow(hud.canvas->Element());
    }
}

class CardViewModel : public ViewModel
{
public:
    Observable<int> Count{7};
    Observable<bool> IsNew{true};
    Command<> Pick;
    BOOST_DESCRIBE_CLASS(CardViewModel, (ViewModel), (Count, IsNew, Pick), (), ())
};

class CardsViewModel : public ViewModel
{
public:
    ObservableCollection<CardViewModel> Cards;
    BOOST_DESCRIBE_CLASS(CardsViewModel, (ViewModel), (Cards), (), ())
};

/// A card has 20 elements with three bindings each; the first opening makes them, the next ones take them again.
void OpeningAScreenWith30Cards(benchmark::State& state)
{
    TypeRegistry types;
    RegisterDataTypes(types);
    RegisterSceneTypes(types);
    RegisterUiTypes(types);
    types.Add<CardViewModel>();
    types.Add<CardsViewModel>();
    Assets assets(types, {"tests/engine/ui/Views"});
    const Template<SceneObject> card = assets.Load<SceneObject>("UI/Items/BenchCard");
    const auto model = std::make_shared<CardsViewModel>();
    for (int i = 0; i < 30; i++)
        model->Cards.Add(std::make_shared<CardViewModel>());

    Application application;
    for (auto _ : state)
    {
        SceneObject& root = Scenes::Current().Active().Create("Screen");
        root.Add<RectTransform>();
        root.Add<Canvas>();
        root.Add<ViewModelComponent>().SetViewModel(model);
        root.SetActive(false);
        Grid& grid = root.Add<Grid>();
        grid.Cell = {312, 420};
        ItemList& list = root.Add<ItemList>();
        list.Templates.Add("CardViewModel", card);
        list.BindItems("{Cards}");
        root.SetActive(true);
        application.Step(0.02);
        state.PauseTiming();
        Destroy(root);
        application.Step(0.02);
        state.ResumeTiming();
    }
}

BENCHMARK(OpeningAScreenWith30Cards)->Unit(benchmark::kMillisecond);
BENCHMARK(IdleHudOf500Elements)->Unit(benchmark::kMicrosecond);
BENCHMARK(HudWithOneChangingElement)->Unit(benchmark::kMicrosecond);
BENCHMARK(LayoutOf1000ElementsFromScratch)->Unit(benchmark::kMicrosecond);

} // namespace
