/*
 * Keeps a history of windows and brings the screen in line with it. Requests for windows and
 * popups are queued and run one at a time; each changes the history, then Present compares the
 * wanted entries with those on screen, lets the old views go and the new ones come. Panels pass by
 * the queue and keep their latest move in the view itself. Entries are told apart by their id, not
 * by their view, since one view may stand in the history twice.
 */
#include "engine/ui/UIFrame.h"

#include "engine/async/Combine.h"
#include "engine/core/ClassName.h"
#include "engine/core/Errors.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/binding/ViewModelComponent.h"

#include <algorithm>
#include <fmt/format.h>

namespace Engine
{

namespace
{

// The lowest popup's sorting order; the next ones count up from it, and full windows have 0.
constexpr int PopupOrder = 100;

Transition* Choose(const Ref<Transition>& own, TransitionChoice choice)
{
    return choice == TransitionChoice::Own ? own.Get() : nullptr;
}

} // namespace

bool ViewClass::Includes(UIView& view) const
{
    if (!type) return false;
    // An exact match needs no type description; one is needed only to recognise a derived class.
    if (typeid(view) == type->Id()) return true;
    const TypeInfo* own = view.Type().Description;
    return own && own->Is(*type);
}

UIFrame::UIFrame()
{
    IsInteractable = isInteractable;
}

void UIFrame::OnCreated()
{
    Object().GetOrAdd<Canvas>();
}

void UIFrame::OnDestroyed()
{
    lifetime.Cancel();
    // The list is taken out of the member first, so that someone who reacts to a cancellation
    // can't change it under the loop.
    for (Operation& operation : std::exchange(waiting, {}))
        operation.Done.TrySetCancelled();
}

// ---- Views

void UIFrame::Register(UIView& view)
{
    if (Find(typeid(view)))
        throw InvalidOperationError(fmt::format("A view of the class {} is registered already.", ShortClassName(view)));
    SceneObject& object = view.Object();
    object.SetActive(false);
    object.GetOrAdd<RectTransform>();
    object.GetOrAdd<Canvas>().OverrideSorting = true;
    object.GetOrAdd<InputReceiver>();
    object.GetOrAdd<ViewModelComponent>();
    view.Element().SetParent(&Element(), Keeping::Local);
    // A single transition component on the view serves for both ways unless others are named.
    if (!view.ShowTransition) view.ShowTransition = view.Get<Transition>();
    if (!view.HideTransition) view.HideTransition = view.Get<Transition>();
    view.frame = *this;
    views.push_back(view);
}

void UIFrame::Unregister(UIView& view)
{
    if (std::erase(views, Ref(view)) == 0) return;
    const auto isOfView = [&](const Entry& entry) { return entry.View == Ref(view); };
    // Taken before the entries are erased, because Present compares it with the new top to see
    // whether the current window changed.
    const Entry previous = Top();
    const bool wasInHistory = std::erase_if(history, isOfView) > 0;
    std::erase_if(onScreen, isOfView);
    Forget(view.Go({}), this);
    view.frame = {};
    if (wasInHistory) Forget(Request([this, previous] { return Present(previous, true, {}); }), this);
}

UIView* UIFrame::Find(const std::type_info& type) const
{
    for (const Ref<UIView>& registered : views)
        if (UIView* view = registered.Get(); view && typeid(*view) == type) return view;
    return nullptr;
}

UIView& UIFrame::GetView(const std::type_info& type) const
{
    if (UIView* view = Find(type)) return *view;
    throw InvalidOperationError(fmt::format("No view of the class {} is registered.", ShortClassName(type)));
}

// ---- One operation after another

Task<> UIFrame::Request(std::move_only_function<Task<>()> work)
{
    waiting.push_back({std::move(work), {}});
    // The task is fetched before StartNext, which may move the operation out of the queue and even
    // finish it within the call.
    Task<> done = waiting.back().Done.GetTask();
    StartNext();
    UpdateInteractable();
    return done;
}

void UIFrame::StartNext()
{
    if (isRunning || waiting.empty()) return;
    isRunning = true;
    Operation next = std::move(waiting.front());
    waiting.pop_front();
    UpdateInteractable();
    Forget(Run(std::move(next)), this);
}

Task<> UIFrame::Run(Operation operation)
{
    std::erase_if(history, [](const Entry& entry) { return !entry.View; }); // destroyed by somebody
    // Settle turns a failure into an outcome, so one failed operation doesn't keep the next from
    // starting.
    const Outcome<> outcome = co_await Settle(operation.Work());
    isRunning = false;
    UpdateInteractable(); // whoever hears of it may begin the next operation
    if (outcome.HasValue()) operation.Done.TrySetResult();
    if (outcome.IsCancelled()) operation.Done.TrySetCancelled();
    if (outcome.IsFailed()) operation.Done.TrySetFailed(outcome.Failure());
    // Does nothing if somebody who waited for the task has already begun the next operation.
    StartNext();
}

void UIFrame::UpdateInteractable()
{
    isInteractable.SetEach("A listener to the windows' readiness failed: {0}",
                           !isRunning && waiting.empty() && !IsBlocked());
}

Subscription UIFrame::BlockInteraction()
{
    // Blocks are counted: with two held, the end of one leaves 1 and the frame stays blocked. The
    // subscription may outlive the frame, so it holds a Ref and checks it.
    blocks++;
    UpdateInteractable();
    return Subscription([frame = Ref(*this)] {
        if (!frame) return;
        frame->blocks--;
        frame->UpdateInteractable();
    });
}

// ---- Operations

Task<> UIFrame::Show(UIView& view, const ShownViewModel& viewModel, const ShowOptions& options)
{
    if (view.Kind() == ViewKind::Panel)
        return ShowPanel(view, viewModel.Get(), Choose(view.ShowTransition, options.Transition));
    Entry entry{view, viewModel.Get(), view.Kind() == ViewKind::Popup, options.BackTo};
    // The copied entry keeps the view model alive while the request waits.
    return Request([this, entry, transition = options.Transition] { return Push(entry, transition); });
}

Task<> UIFrame::Hide(UIView& view, TransitionChoice transition)
{
    if (view.Kind() == ViewKind::Panel) return HidePanel(view, Choose(view.HideTransition, transition));
    return Request([this, view = Ref(view), transition] { return Remove(view, transition); });
}

Task<> UIFrame::Close(ViewClass destination, TransitionChoice transition)
{
    return Request([this, destination, transition] { return GoBack(destination, transition); });
}

Task<> UIFrame::HideAll(TransitionChoice transition)
{
    return Request([this, transition] {
        // The history is read and cleared when the operation's turn comes, so windows from earlier
        // requests are included.
        const Entry previous = Top();
        history.clear();
        return Present(previous, true, transition);
    });
}

Task<> UIFrame::ShowPanel(UIView& view, const std::shared_ptr<Engine::ViewModel>& viewModel, Transition* transition)
{
    // A visible panel only gets the new view model, and the caller waits for its latest move.
    if (!view.IsVisible()) return view.moving = view.Come(viewModel, transition);
    view.SetViewModel(viewModel);
    return view.moving;
}

Task<> UIFrame::HidePanel(UIView& view, Transition* transition)
{
    // A panel that is no longer visible but still leaving is left to its motion if this call has a
    // transition too; without one, Go is called again to end it at once.
    const bool isLeaving = view.state == ViewState::Hiding && transition;
    if (view.IsVisible() || (view.IsAnimating() && !isLeaving)) view.moving = view.Go(transition);
    return view.moving;
}

Task<> UIFrame::Push(Entry entry, TransitionChoice transition)
{
    const Entry previous = Top();
    // The current window shown again gets no new entry, so CurrentChanged isn't raised. Its old
    // BackTo stays unless a new one is given.
    if (previous.View == entry.View && entry.View)
    {
        history.back().ViewModel = entry.ViewModel;
        if (entry.BackTo) history.back().BackTo = entry.BackTo;
        entry.View->SetViewModel(entry.ViewModel);
        co_return;
    }
    // Ids begin at 1, so the empty entry that Top gives for an empty history, with id 0, differs
    // from each pushed one.
    entry.Id = ++lastId;
    history.push_back(entry);
    co_await Present(previous, false, transition);
    // The view may have been destroyed or sent away while Present waited; the caller then gets a
    // cancellation instead of a success.
    if (!entry.View || entry.View->State() != ViewState::Idle) throw Cancelled();
}

Task<> UIFrame::Remove(Ref<UIView> view, TransitionChoice transition)
{
    const auto found =
        std::find_if(history.rbegin(), history.rend(), [&](const Entry& entry) { return entry.View == view; });
    if (found == history.rend()) co_return;
    const Entry previous = Top();
    // Only the current window leads back to its BackTo. Deeper down just the entry goes: base() of
    // a reverse iterator points one behind its element, so the next one's base is the element
    // itself.
    if (found == history.rbegin())
        DropAbove(found->BackTo);
    else
        history.erase(std::next(found).base());
    co_await Present(previous, true, transition);
}

Task<> UIFrame::GoBack(ViewClass destination, TransitionChoice transition)
{
    const Entry previous = Top();
    // Already there, or nothing to close. The default class includes no view, so it always goes on
    // to take one step back.
    if (!previous.View || destination.Includes(*previous.View)) co_return;
    DropAbove(destination);
    co_await Present(previous, true, transition);
}

/// Ends the current entry and all above the nearest one of that class. Where there is none, the current one only.
void UIFrame::DropAbove(ViewClass destination)
{
    // The history must not be empty. With A, B, C, D and the destination B, D is popped here, the
    // search finds B, and C behind it is erased below.
    history.pop_back();
    const auto found = std::find_if(history.rbegin(), history.rend(), [&](const Entry& entry) {
        return entry.View && destination.Includes(*entry.View);
    });
    if (found != history.rend()) history.erase(found.base(), history.end());
}

/// The popups at the end of the history and the window under them. A view that stands there twice shows the later one.
std::vector<UIFrame::Entry> UIFrame::WantedOnScreen() const
{
    std::vector<Entry> wanted;
    // From the end back to the first full window: window A, window B, popup P, popup Q give Q, P,
    // B, which is then turned round to B, P, Q.
    for (auto entry = history.rbegin(); entry != history.rend(); ++entry)
    {
        if (std::ranges::find(wanted, entry->View, &Entry::View) == wanted.end()) wanted.push_back(*entry);
        if (!entry->IsPopup) break;
    }
    std::ranges::reverse(wanted);
    return wanted;
}

Task<> UIFrame::Present(Entry previous, bool isBack, TransitionChoice transition)
{
    const std::vector<Entry> wanted = WantedOnScreen();
    // Set before anything is awaited, so that Unregister can take an entry out of onScreen while
    // views still move.
    const std::vector<Entry> before = std::exchange(onScreen, wanted);
    // Compared by id: a view that is wanted again under a new entry leaves first and then comes
    // with the other view model.
    const auto isIn = [](const std::vector<Entry>& entries, const Entry& entry) {
        return std::ranges::find(entries, entry.Id, &Entry::Id) != entries.end();
    };
    for (const Entry& entry : wanted)
    {
        // Only the topmost is uncovered. This and the state are set before CurrentChanged is
        // raised, so its listeners find them up to date.
        entry.View->isCovered = entry.Id != wanted.back().Id;
        if (!isIn(before, entry)) entry.View->state = ViewState::Showing;
    }
    // An entry taken out from deeper down leaves the top as it was, and nobody is told.
    if (previous.Id != Top().Id)
        CurrentChanged.RaiseEach("A listener to the current window failed: {0}", previous.View.Get(), Current(),
                                 isBack);

    const auto popups = std::ranges::count_if(wanted, &Entry::IsPopup);
    // The order of the topmost popup: two popups give 101. Without popups, 0 lets the sheet fade
    // out.
    DimBelow(popups ? PopupOrder + static_cast<int>(popups) - 1 : 0);

    std::vector<Task<>> leaving;
    for (const Entry& entry : before)
        if (!isIn(wanted, entry) && entry.View)
            leaving.push_back(entry.View->Go(Choose(entry.View->HideTransition, transition)));
    // Old views leave together, and no new one comes before the last is gone.
    co_await WhenAll(std::move(leaving));
    // The frame may have ended during the wait; this stops the operation as cancelled.
    lifetime.GetToken().ThrowIfCancelled();

    int order = PopupOrder;
    for (const Entry& entry : wanted)
    {
        if (!entry.View) continue;
        entry.View->Get<Canvas>()->SortingOrder = entry.IsPopup ? order++ : 0;
        // An entry unregistered during a wait is no longer in onScreen and must not come. New
        // views come one after another, the lowest first.
        if (!isIn(before, entry) && isIn(onScreen, entry))
            co_await entry.View->Come(entry.ViewModel, Choose(entry.View->ShowTransition, transition));
    }
}

/// All popups share one sheet: a transparent layer over the whole screen is dear.
void UIFrame::DimBelow(int order)
{
    if (!dimmer)
    {
        if (!order) return;
        SceneObject& object = Object().GetScene().Create("Dimmer", Object());
        object.Add<RectTransform>().SetPlace(RectPlace::All);
        object.GetTransform().SetSiblingIndex(0); // below a popup with the same order
        object.Add<Canvas>().OverrideSorting = true;
        object.Add<InputReceiver>(); // what is dimmed can't be touched
        object.Add<Image>().Color = Dimmed;
        dimmer = object.Add<CanvasGroup>();
        dimmer->Alpha = 0;
    }
    // With 0 the old order is kept, so the sheet fades out where it stood.
    if (order) dimmer->Get<Canvas>()->SortingOrder = order;
    // Touches pass as soon as the last popup is to go, not only after the fade.
    dimmer->BlocksTouches = order != 0;
    // The former fade must end first, or both would write the opacity; the new one goes on from
    // the value reached.
    dimming.Cancel();
    dimming = Animate(dimmer->Alpha, order ? 1.f : 0.f, 0.15, [group = dimmer](float alpha) {
        if (!group) return;
        group->Alpha = alpha;
        // Switched off at 0, and on again by the first value above it.
        group->Object().SetActive(alpha > 0);
    });
}

UIView* UIFrame::Current() const
{
    return Top().View.Get();
}

} // namespace Engine
