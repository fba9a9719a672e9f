#include "game/campaign/menu/BottomMenu.h"
#include "game/rehearsal/Thumb.h"
#include "game/tutorials/controls/Guidance.h"
#include "tests/game/app/PlayedGame.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// The ammunition has the most controls of all windows.
struct AmmoLesson
{
    AmmoLesson()
    {
        game.BeginAndLoad();
        game.Play(3);
        const Thumb thumb(game.application.ExitToken());
        game.application.Finish(thumb.TapAsync(*game.Get<UIFrame>().Find<BottomMenu>(), "Bar/Tabs/Ammo"));
        game.Play(2);
    }

    auto Ask() { return std::make_unique<Guidance>(game.Get<UIFrame>(), game.Get<IViewFactory>(), touch); }

    PlayedGame game;
    const GuidedTouch touch{.Control = "Ammo/Projectile/Shell"};
};

/// What a waiting lesson asks in each frame.
void LessonWaits(benchmark::State& state)
{
    AmmoLesson lesson;
    const auto guidance = lesson.Ask();
    lesson.game.Play(1);
    const HeapCount heap(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(Guidance::IsReachable(lesson.touch.Control));
}

BENCHMARK(LessonWaits);

/// All controls of the screen are locked, one is lit, and everything is free again.
void LessonAsksForATouch(benchmark::State& state)
{
    AmmoLesson lesson;
    for (auto _ : state)
        lesson.Ask();
}

BENCHMARK(LessonAsksForATouch);

} // namespace
