/*
 * Shows and hides one view. Come and Go each start a motion through BeginMotion, which sets the
 * state, raises the shared counter and hands back the cancellation of the motion before; Play then
 * runs the transition under a time limit. A motion that finds the counter changed after this wait
 * has been overtaken, and leaves the state to the newer one.
 */
#include "engine/ui/UIView.h"

#include "engine/async/Combine.h"
#include "engine/core/ClassName.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIFrame.h"
#include "engine/ui/binding/ViewModelComponent.h"

#include <fmt/format.h>

namespace Engine
{

namespace
{

constexpr double LongestTransition = 5;

/// Makes a failed task of whatever goes wrong at the start, too.
Task<> Animate(Ref<Transition> transition)
{
    transition->Prepare();
    co_await transition->Animate();
}

} // namespace

bool UIView::IsInteractable() const
{
    return state == ViewState::Idle && !isCovered && frame && frame->IsInteractable.Value();
}

bool UIView::TakesTouches() const
{
    if (!frame) return true;
    return Kind() == ViewKind::Panel ? !frame->IsBlocked() : !isCovered && frame->IsInteractable.Value();
}

/// One that fails leaves the view as it is: without a window, the player could do nothing any more.
void UIView::SetViewModel(std::shared_ptr<ViewModel> next)
{
    if (next == viewModel) return;
    const std::shared_ptr<ViewModel> previous = std::exchange(viewModel, next);
    if (previous) LogErrors([&] { previous->Disable(); }, previous.get());
    Get<ViewModelComponent>()->SetViewModel(next);
    // If a call made during Disable or by the component has already set another model, this one is
    // outdated and stays disabled.
    if (next && next == viewModel) LogErrors([&] { next->Enable(); }, next.get());
}

/// Returns what ends the motion before.
CancellationSource UIView::BeginMotion(ViewState next)
{
    state = next;
    motions++;
    return std::exchange(motion, CancellationSource());
}

Task<> UIView::Come(std::shared_ptr<ViewModel> next, Ref<Transition> transition)
{
    CancellationSource previous = BeginMotion(ViewState::Showing);
    const int mine = motions;
    SetViewModel(std::move(next));
    Object().SetActive(true);
    // Cancelled only now, when counter, state and view model already belong to this motion, so
    // that the earlier one sees them on its way out.
    previous.Cancel();
    co_await Play(transition);
    if (mine != motions) throw Cancelled();
    state = ViewState::Idle;
}

Task<> UIView::Go(Ref<Transition> transition)
{
    CancellationSource previous = BeginMotion(ViewState::Hiding);
    const int mine = motions;
    // Closed before the cancelling: an overtaken Go then finds Closed and ends normally, its aim
    // reached, instead of throwing Cancelled.
    if (!transition) Close();
    previous.Cancel();
    co_await Play(transition);
    if (mine == motions)
        Close();
    else if (state != ViewState::Closed)
        throw Cancelled();
}

void UIView::Close()
{
    state = ViewState::Closed;
    Object().SetActive(false);
    SetViewModel(nullptr);
}

Task<> UIView::Play(Ref<Transition> transition)
{
    if (!transition) co_return;
    const Token stop = motion.GetToken(), end = frame->Lifetime();
    CancellationSource limit = CancellationSource::Linked({stop, end});
    limit.CancelAfter(LongestTransition, Time::Unscaled);
    // Settle turns failure and cancellation into an outcome, so a broken transition doesn't keep
    // the view from arriving or closing, and the clean-up below is still reached.
    const Outcome<> outcome = co_await Settle(Abandonable(Animate(transition), limit.GetToken()));
    if (outcome.IsFailed()) Log::Exception(outcome.Failure(), this);
    // Reports the time limit alone: a newer motion or the end of the frame also cancels, but those
    // are ordinary.
    if (outcome.IsCancelled() && limit.IsCancelled() && !stop.IsCancelled() && !end.IsCancelled())
        Log::Error(fmt::format("A transition of {} takes longer than {} seconds and was ended.", ShortClassName(*this),
                               LongestTransition),
                   this);
    if (transition) transition->CleanUp();
}

} // namespace Engine
