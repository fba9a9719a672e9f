#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/async/Tween.h"
#include "engine/core/Observable.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UIView.h"

#include <deque>
#include <functional>
#include <typeinfo>
#include <vector>

namespace Engine
{

/// Names a class of views, and with it all that derive from it. The default one names none.
class ViewClass
{
public:
    ViewClass() = default;

    ViewClass(const TypeInfo& type) : type(&type) {}

    explicit operator bool() const { return type != nullptr; }

    bool Includes(UIView& view) const;

private:
    const TypeInfo* type = nullptr;
};

/// What a view is shown with: a view model that somebody shares, one that a scope owns, or none.
class ShownViewModel
{
public:
    ShownViewModel() = default;

    ShownViewModel(ViewModel& viewModel) : memory(Keep(viewModel)) {}

    template <std::derived_from<ViewModel> T>
    ShownViewModel(const std::shared_ptr<T>& viewModel)
    {
        if (viewModel) memory = Keep<ViewModel>(*viewModel);
    }

    const std::shared_ptr<ViewModel>& Get() const { return memory; }

private:
    std::shared_ptr<ViewModel> memory; // with that of the scope that made it
};

struct ShowOptions
{
    ViewClass BackTo; // where Hide leads when this is the current window; without it, one step back
    TransitionChoice Transition = {};
};

/// The windows of the game: a history of full windows and popups, of which the last is the current one, and panels
/// beside it. Going back shows the same view models again.
///
///     Task<> shown = frame.Show<ShopScreen>(viewModel, {.BackTo = TypeOf<PvpScreen>()});
///     frame.Hide<ShopScreen>();
///
/// Operations on windows and popups run one after another in the order of the requests. With nothing running, one
/// begins inside the call. History and Current change first, then CurrentChanged is raised, the old view leaves, the
/// new one comes, IsInteractable turns true again unless more is waiting, and last of all the task completes. It is
/// cancelled when the window was gone before it was fully there.
class UIFrame : public UiComponent
{
public:
    /// One step of the history. A view may stand in it more than once.
    struct Entry
    {
        Ref<UIView> View;
        std::shared_ptr<Engine::ViewModel> ViewModel;
        bool IsPopup = false;
        ViewClass BackTo;
        int Id = 0; // tells entries apart
    };

    /// What lies over everything below the topmost popup.
    Color Dimmed{0, 0, 0, 0.6f};

    /// One view for each class. It moves into the frame and sleeps until it is shown.
    void Register(UIView& view);

    /// Takes the view out at once, from the history as well. Whoever registered it destroys it.
    void Unregister(UIView& view);

    /// The registered view of exactly this class, or null.
    template <class T>
    T* Find() const
    {
        return static_cast<T*>(Find(typeid(T)));
    }

    UIView* Find(const std::type_info& type) const;

    /// InvalidOperationError when no view of this class is registered. Showing the current window's class again only
    /// swaps its view model.
    template <class T>
    Task<> Show(const ShownViewModel& viewModel = {}, const ShowOptions& options = {})
    {
        return Show(GetView(typeid(T)), viewModel, options);
    }

    Task<> Show(UIView& view, const ShownViewModel& viewModel = {}, const ShowOptions& options = {});

    /// The current window goes back; deeper in the history its entry is only taken out. Nothing happens to one that
    /// isn't there. Panels are hidden by this, too.
    template <class T>
    Task<> Hide(TransitionChoice transition = {})
    {
        return Hide(GetView(typeid(T)), transition);
    }

    Task<> Hide(UIView& view, TransitionChoice transition = {});

    /// Goes back to the nearest window of that class and drops those between; with none there, one step.
    Task<> Close(ViewClass destination = {}, TransitionChoice transition = {});

    /// All windows and popups.
    Task<> HideAll(TransitionChoice transition = {});

    /// Panels wait for nobody. Without a transition they come and go within the call.
    template <class T>
    Task<> ShowPanel(const ShownViewModel& viewModel = {}, TransitionChoice transition = {})
    {
        return Show(GetView(typeid(T)), viewModel, {.Transition = transition});
    }

    /// The latest window or popup, or null.
    UIView* Current() const;

    /// The history, from the oldest to the current one.
    const std::vector<Entry>& Path() const { return history; }

    /// Previous and current window, either may be null, and whether this was a step back.
    Event<UIView*, UIView*, bool> CurrentChanged;

    /// False while an operation on windows runs or waits, and while anybody holds a block.
    ReadOnly<bool> IsInteractable;

    /// Until the subscription ends, no view takes touches.
    Subscription BlockInteraction();

    bool IsBlocked() const { return blocks > 0; }

    /// Cancelled when the frame ends.
    Token Lifetime() const { return lifetime.GetToken(); }

    UIFrame();
    void OnCreated() override;
    void OnDestroyed() override;

private:
    struct Operation
    {
        std::move_only_function<Task<>()> Work;
        CompletionSource<> Done;
    };

    UIView& GetView(const std::type_info& type) const;

    Task<> Request(std::move_only_function<Task<>()> work);
    void StartNext();
    Task<> Run(Operation operation);
    void UpdateInteractable();

    // The operations themselves. They change the history, then Present brings the screen in line with it.
    Task<> Push(Entry entry, TransitionChoice transition);
    Task<> Remove(Ref<UIView> view, TransitionChoice transition);
    Task<> GoBack(ViewClass destination, TransitionChoice transition);
    Task<> Present(Entry previous, bool isBack, TransitionChoice transition);

    Task<> ShowPanel(UIView& view, const std::shared_ptr<Engine::ViewModel>& viewModel, Transition* transition);
    Task<> HidePanel(UIView& view, Transition* transition);

    void DimBelow(int order);

    void DropAbove(ViewClass destination);

    Entry Top() const { return history.empty() ? Entry() : history.back(); }

    std::vector<Entry> WantedOnScreen() const;

    std::vector<Ref<UIView>> views;
    std::vector<Entry> history;
    std::vector<Entry> onScreen; // the lowest first
    std::deque<Operation> waiting;
    Observable<bool> isInteractable{true};
    CancellationSource lifetime;
    int lastId = 0, blocks = 0;
    Ref<CanvasGroup> dimmer;
    Tween dimming;
    bool isRunning = false;

    BOOST_DESCRIBE_CLASS(UIFrame, (UiComponent), (Dimmed), (), ())
};

} // namespace Engine
