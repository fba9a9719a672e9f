/*
 * Plays a lesson by advancing its flow graph once a frame, until the graph finishes or the player
 * has had no way on for three seconds. Steps hand their effects, locks and fade to the controller,
 * and CanGoOn reads the locks and the fade to tell whether the player is held back. TeachAsync
 * wraps the play in a cleanup that releases all of them.
 */
#include "game/tutorials/flows/FSMFlowController.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/tutorials/controls/Guidance.h"

namespace KV
{

void FSMFlowController::Construct(Scope& services, UIFrame& frame, IViewFactory& views)
{
    this->services = &services;
    this->frame = &frame;
    this->views = &views;
}

Task<LessonEnd> FSMFlowController::TeachAsync(Token token)
{
    return Finally(PlayAsync(std::move(token)), [self = Ref(*this)] {
        if (!self) return;
        self->ReleaseControls();
        self->HideFade();
    });
}

/// In the player's time: it also goes on while the game stands still.
Task<LessonEnd> FSMFlowController::PlayAsync(Token token)
{
    constexpr double longestWait = 3; // seconds without a way on
    auto& graph = *Get<FlowGraphOwner>();
    // Steps get their services before the start, which may already run the first of them.
    for (FlowStep* step : graph.Steps())
        step->Inject(*services);
    // Empty means still running, which false couldn't tell from failed. It is declared before the
    // subscription that writes to it, so it is destroyed after it.
    std::optional<bool> success;
    const Subscription finish = graph.Finished.Subscribe([&success](bool value) { success = value; });
    graph.StartBehaviour();

    const Clock& clock = Clock::Current();
    double lastFree = clock.UnscaledNow();
    while (true)
    {
        graph.Advance();
        if (success) co_return *success ? LessonEnd::Completed : LessonEnd::Failed;
        // Each free frame restarts the count: blocked at 10, free at 12.5 and blocked again, the
        // lesson fails at 15.5 at the earliest.
        if (CanGoOn()) lastFree = clock.UnscaledNow();
        if (clock.UnscaledNow() - lastFree >= longestWait)
        {
            Log::Warning("The player can't reach what this lesson waits for.", this);
            co_return LessonEnd::Failed;
        }
        co_await NextFrame(token);
    }
}

bool FSMFlowController::CanGoOn() const
{
    // Effects such as highlights don't count as holding the player back. With a lock or the fade
    // on and nothing awaited, the answer is no.
    return (locks.empty() && !fade) || (awaited && ControlsRegistry::Current().FindIf([this](const auto& control) {
               return awaited(control.Id()) && Guidance::IsReachable(control.Id());
           }));
}

void FSMFlowController::ReleaseControls()
{
    std::exchange(effects, {}).clear();
    std::exchange(locks, {}).clear();
}

TutorialFadeScreen& FSMFlowController::ShowFade()
{
    auto& screen = FindOrCreate<TutorialFadeScreen>(*frame, *views);
    // Held once however often it is called, so a single HideFade lets go of it.
    if (!fade) fade = screen.Hold(*frame);
    return screen;
}

void ExampleTutorialFlowController::Construct(UIFrame& frame, IViewFactory& views)
{
    this->frame = &frame;
    this->views = &views;
}

Task<LessonEnd> ExampleTutorialFlowController::TeachAsync(Token token)
{
    const Subscription fade = FindOrCreate<TutorialFadeScreen>(*frame, *views).Hold(*frame);
    co_await Delay(5, token);
    co_return LessonEnd::Failed;
}

} // namespace KV
