#pragma once

#include "engine/async/Cancellation.h"
#include "engine/inject/Scope.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Transition.h"
#include "engine/ui/binding/ViewModel.h"

namespace Engine
{

class UIFrame;

enum class ViewState
{
    None,    // never shown
    Showing, // from the start of the operation that shows it
    Idle,
    Hiding,
    Closed
};

enum class ViewKind
{
    Window, // fills the screen and hides the windows under it
    Popup,  // lies on a window, which stays in sight but takes no touches
    Panel   // stands outside the history of windows: load screens, menu bar, currencies
};

BOOST_DESCRIBE_ENUM(ViewState, None, Showing, Idle, Hiding, Closed)
BOOST_DESCRIBE_ENUM(ViewKind, Window, Popup, Panel)

/// What a UIFrame shows. Derive from Window, Popup or Panel; mostly there is nothing to add:
///
///     class ShopScreen : public Window<ShopScreenViewModel> {};
class UIView : public UiComponent
{
public:
    /// How it comes and goes when nobody asks for another way. In place of none the frame takes a transition that lies
    /// on the same object; without that it happens at once.
    Ref<Transition> ShowTransition, HideTransition;

    virtual ViewKind Kind() const = 0;

    /// The class of its view models, whose members its file binds to.
    virtual const TypeInfo& ViewModelType() const = 0;

    /// What it shows when it is opened with nothing in particular: the scope's own view model of that class, or a new
    /// one.
    virtual std::shared_ptr<ViewModel> MakeViewModel(Scope& scope) const = 0;

    ViewState State() const { return state; }

    bool IsVisible() const { return state == ViewState::Showing || state == ViewState::Idle; }

    bool IsAnimating() const { return state == ViewState::Showing || state == ViewState::Hiding; }

    /// Fully there, not covered by a popup, and its frame takes touches.
    bool IsInteractable() const;

    /// Whether the elements on it can be touched at all.
    bool TakesTouches() const;

    /// The one that it shows, or null.
    const std::shared_ptr<ViewModel>& GetViewModel() const { return viewModel; }

    void Visit(CanvasWalk& walk) override { walk.Now.IsSilent |= !TakesTouches(); }

private:
    friend class UIFrame;

    // A later call ends the motion of an earlier one, which then counts as cancelled unless its aim is reached.
    Task<> Come(std::shared_ptr<ViewModel> viewModel, Ref<Transition> transition);
    Task<> Go(Ref<Transition> transition);

    void SetViewModel(std::shared_ptr<ViewModel> next);
    CancellationSource BeginMotion(ViewState next);
    void Close();
    Task<> Play(Ref<Transition> transition);

    Ref<UIFrame> frame;
    ViewState state = ViewState::None;
    bool isCovered = false;
    std::shared_ptr<ViewModel> viewModel;
    CancellationSource motion;
    int motions = 0;
    Task<> moving; // the latest Come or Go of a panel

    BOOST_DESCRIBE_CLASS(UIView, (UiComponent), (ShowTransition, HideTransition), (), ())
};

template <class Model, ViewKind What>
class ViewOf : public UIView
{
public:
    using DescribedAs = UIView; // for derived classes without members of their own

    ViewKind Kind() const override { return What; }

    const TypeInfo& ViewModelType() const override { return TypeOf<Model>(); }

    std::shared_ptr<ViewModel> MakeViewModel(Scope& scope) const override
    {
        Model* const shared = scope.Find<Model>();
        return shared ? Keep(*shared) : scope.Create<Model>();
    }

    std::shared_ptr<Model> GetViewModel() const { return std::dynamic_pointer_cast<Model>(UIView::GetViewModel()); }
};

template <class Model>
class Window : public ViewOf<Model, ViewKind::Window>
{};

template <class Model>
class Popup : public ViewOf<Model, ViewKind::Popup>
{};

template <class Model = ViewModel>
class Panel : public ViewOf<Model, ViewKind::Panel>
{};

} // namespace Engine
