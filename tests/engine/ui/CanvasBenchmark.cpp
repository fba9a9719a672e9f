#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasPainter.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LineGroup.h"
#include "engine/ui/UiTypes.h"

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
        walk.Run({canvas});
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

BENCHMARK(IdleHudOf500Elements)->Unit(benchmark::kMicrosecond);
BENCHMARK(HudWithOneChangingElement)->Unit(benchmark::kMicrosecond);
BENCHMARK(LayoutOf1000ElementsFromScratch)->Unit(benchmark::kMicrosecond);

} // namespace
