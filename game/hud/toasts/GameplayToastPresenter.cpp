/*
 * Shows queued toasts one at a time on a single banner. Submit hands candidates to the queue and
 * starts a loop if none is running; the loop takes a toast, fades it in, holds it, fades it out
 * and goes on until the queue gives nothing. Start has to come first, since submissions without a
 * queue are dropped, and Finish cancels the loop. The binder turns the banner's visibility into
 * opacity and size.
 */
#include "game/hud/toasts/GameplayToastPresenter.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"

namespace KV
{

namespace
{

float Now()
{
    // The queue subtracts OccurredAt from this, so candidates must carry moments of the same
    // unscaled clock.
    return static_cast<float>(Clock::Current().UnscaledNow());
}

} // namespace

void GameplayToastViewModel::Apply(const GameplayToastDefinition& toast)
{
    Title.Set(toast.title);
    Icon.Set(toast.icon);
    HasIcon.Set(toast.icon != nullptr);
    Visibility.Set(0);
    // Raised last, so that a listener already finds the new content and a visibility of 0.
    ShowStarted.Raise();
}

void GameplayToastViewModel::Clear()
{
    Visibility.Set(0);
    Title.Clear();
    Icon.Clear();
    HasIcon.Set(false);
}

void GameplayToastPresenter::Start()
{
    if (queue) return;
    queue.emplace(config);
    run = CancellationSource();
}

void GameplayToastPresenter::Finish()
{
    queue.reset();
    // Swapped out before the cancel, so that run no longer holds the source being cancelled.
    CancellationSource ended = std::exchange(run, {});
    ended.Cancel();
    banner->Clear();
}

void GameplayToastPresenter::Submit(CombatActionId action, std::vector<GameplayToastCandidate> candidates)
{
    if (!queue) return;
    queue->Enqueue(action, std::move(candidates), Now());
    // A loop that is already running finds the new toasts at its next Dequeue.
    if (!isShowing) Forget(Run(run.GetToken()), this);
}

void GameplayToastPresenter::CompleteAction(CombatActionId action)
{
    if (queue) queue->CompleteAction(action);
}

Task<> GameplayToastPresenter::Run(Token current)
{
    isShowing = true;
    // Settle turns a failure into a value, so isShowing is reset before the error goes on.
    const Outcome<> outcome = co_await Settle(ShowQueued(current));
    isShowing = false;
    if (!outcome.IsFailed()) co_return;
    Finish();
    outcome.Rethrow();
}

Task<> GameplayToastPresenter::ShowQueued(Token current)
{
    while (const GameplayToastDefinition* toast = queue->Dequeue(Now()))
    {
        co_await Show(*toast, current);
        if (queue->HasPending()) co_await Delay(config.interToastDelay, current, Time::Unscaled);
    }
}

Task<> GameplayToastPresenter::Show(const GameplayToastDefinition& toast, Token current)
{
    banner->Apply(toast);
    co_await FadeTo(1, config.enterDuration, current);
    co_await Delay(toast.displayDuration, current, Time::Unscaled);
    co_await FadeTo(0, config.exitDuration, current);
    banner->Clear();
}

Task<> GameplayToastPresenter::FadeTo(float visibility, float seconds, Token current)
{
    return Animate(banner->Visibility.Value(), visibility, seconds, [this](float now) { banner->Visibility.Set(now); })
        .Wait(current);
}

void GameplayToastVisibilityBinder::Mark(Marks<GameplayToastVisibilityBinder>& marks)
{
    marks[&GameplayToastVisibilityBinder::visibility].Main();
    marks.Needs<CanvasGroup>();
}

void GameplayToastVisibilityBinder::OnCreated()
{
    visibleScale = GetTransform().LocalScale();
    CanvasGroup& group = *Get<CanvasGroup>();
    group.Interactable = group.BlocksTouches = false;
    Binder::OnCreated();
}

void GameplayToastVisibilityBinder::DeclareBindings()
{
    On(visibility, [this](float value) { Apply(value); }, [this] { Apply(0); });
}

void GameplayToastVisibilityBinder::Apply(float value)
{
    Get<CanvasGroup>()->Alpha = Clamp01(value);
    // At a visibility of 0.5 the scale is 0.95 of the full one.
    GetTransform().SetLocalScale(visibleScale * Lerp(0.9f, 1.f, value));
}

} // namespace KV
