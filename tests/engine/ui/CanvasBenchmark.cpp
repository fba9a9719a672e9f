/*
 * Measures what canvases cost: an idle frame, the same frame after one small change, scrolling,
 * new letters, a layout from scratch, and the opening of a bound screen. The frame benchmarks
 * build a Hud, change something or nothing, and call its Frame, which lays out and then paints
 * without the device. The screen with cards goes through Application::Step instead, with templates
 * and bindings.
 */
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasPainter.h"
#include "engine/ui/Image.h"
#include "engine/ui/ItemList.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "engine/ui/layout/Grid.h"
#include "engine/ui/layout/Layout.h"
#include "engine/ui/layout/LineGroup.h"
#include "engine/ui/text/Text.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// Panels of ten elements each, every second one a row that lays them out. Every third element is a text.
class Hud
{
public:
    // A panel counts as one of its ten elements: 500 gives 50 panels with 450 children, 150 of
    // them texts. A remainder below ten is dropped, and 0 leaves a bare canvas for the benchmark
    // to fill.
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
                Add(panel, j % 3 == 2);
        }
        // Gets the work of a first step done before the timing begins.
        application.Step(0.02);
    }

    /// What a frame costs the canvases: layout, and the triangles without the device's part.
    void Frame()
    {
        Layout::RebuildNow(canvas->Element());
        // Without DoNotOptimize the compiler might drop work whose result nobody reads.
        benchmark::DoNotOptimize(Layout::ReportSizes(canvas->Element()));
        Canvas* const roots[] = {canvas};
        walk.Run(roots);
        benchmark::DoNotOptimize(painter.Paint(walk).size());
    }

    // The members image and text point to the one made last, which is the one the benchmarks
    // change. With Hud(0) they are unset until Add has made one of that kind.
    SceneObject& Add(SceneObject& parent, bool isText = false)
    {
        SceneObject& object = parent.GetScene().Create("Element", parent);
        object.Add<RectTransform>().SetSize({50, 50});
        if (!isText)
            image = &object.Add<Image>();
        else
            (text = &object.Add<Text>())->Content = "Panel 12";
        return object;
    }

    Application application;
    TypeRegistry types;
    Canvas* canvas;
    Image* image;
    Text* text;
    CanvasWalk walk;
    CanvasPainter painter;
};

void IdleHudOf500Elements(benchmark::State& state)
{
    Hud hud(500);
    for (auto _ : state)
        hud.Frame();
}

void HudWithOneChangingImage(benchmark::State& state)
{
    Hud hud(500);
    for (auto _ : state)
    {
        // A new colour in each frame, so what was painted for this image before doesn't fit any
        // more.
        hud.image->Color.r += 0.001f;
        hud.Frame();
    }
}

void HudWithOneChangingText(benchmark::State& state)
{
    Hud hud(500);
    int seconds = 0;
    for (auto _ : state)
    {
        hud.text->Content = std::to_string(seconds++ % 1000);
        hud.Frame();
    }
}

/// Fourteen rows stand for a thousand entries: the one that leaves at the top comes back below with another entry.
void ScrollingATableOf1000Entries(benchmark::State& state)
{
    constexpr int rowCount = 14, rowHeight = 120;
    Hud hud(0);
    std::vector<std::vector<Text*>> rows(rowCount);
    // No entry has the number -1, so the first frame fills all rows.
    std::vector<int> entries(rowCount, -1);
    for (std::vector<Text*>& row : rows)
    {
        SceneObject& panel = hud.Add(hud.canvas->Object());
        panel.Add<Row>();
        for (int i = 0; i < 6; i++)
        {
            hud.Add(panel, i % 2);
            if (i % 2) row.push_back(hud.text);
        }
    }
    int offset = 0;
    for (auto _ : state)
    {
        // With 35 of 120 units a frame, a new entry comes in every third or fourth frame. After
        // 120000 units the table starts over.
        offset = (offset + 35) % (1000 * rowHeight);
        const int first = offset / rowHeight;
        for (int i = first; i < first + rowCount; i++)
        {
            // An entry keeps its row while it is in view: with first at 1, entry 14 takes row 0,
            // which entry 0 has just left.
            std::vector<Text*>& row = rows[i % rowCount];
            RectTransform& panel = *row[0]->Element().ParentRect();
            // At an offset of 140, entry 1 stands at 20 and entry 2 at -100.
            panel.SetOffset({0, static_cast<float>(offset - i * rowHeight)});
            // Rows with the same entry as before merely move; setting their texts again would add
            // work that scrolling doesn't need.
            if (std::exchange(entries[i % rowCount], i) == i) continue;
            row[0]->Content = std::to_string(i + 1);
            row[1]->Content = "Player " + std::to_string(i * 7919 % 1000);
            row[2]->Content = std::to_string(100000 - i * 97);
        }
        hud.Frame();
    }
}

void LettersForTheFirstTime(benchmark::State& state)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        // A new Hud each time, as letters drawn in an earlier round would no longer be new. The
        // untimed frame gets the first layout and painting out of the way.
        Hud hud(0);
        hud.Add(hud.canvas->Object(), true);
        hud.Frame();
        hud.text->Content = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789,.:;!?()[]+-*/%&$#@_=<>'\"";
        state.ResumeTiming();
        hud.Frame();
    }
}

void LayoutOf1000ElementsFromScratch(benchmark::State& state)
{
    Hud hud(1000);
    float width = 0;
    for (auto _ : state)
    {
        // Alternates between 1080 and 1000, so no layout can be taken over from the round before.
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
        // Inactive until the template and the items are set, so that activation finds both.
        root.SetActive(false);
        Grid& grid = root.Add<Grid>();
        grid.Cell = {312, 420};
        ItemList& list = root.Add<ItemList>();
        list.Templates.Add("CardViewModel", card);
        list.BindItems("{Cards}");
        root.SetActive(true);
        application.Step(0.02);
        state.PauseTiming();
        // Taking the screen down, with the step after it, is left out of the time.
        Destroy(root);
        application.Step(0.02);
        state.ResumeTiming();
    }
}

BENCHMARK(OpeningAScreenWith30Cards)->Unit(benchmark::kMillisecond);
BENCHMARK(IdleHudOf500Elements)->Unit(benchmark::kMicrosecond);
BENCHMARK(HudWithOneChangingImage)->Unit(benchmark::kMicrosecond);
BENCHMARK(HudWithOneChangingText)->Unit(benchmark::kMicrosecond);
BENCHMARK(ScrollingATableOf1000Entries)->Unit(benchmark::kMicrosecond);
BENCHMARK(LettersForTheFirstTime)->Unit(benchmark::kMillisecond);
BENCHMARK(LayoutOf1000ElementsFromScratch)->Unit(benchmark::kMicrosecond);

} // namespace
