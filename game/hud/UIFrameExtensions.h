#pragma once

#include "engine/async/Combine.h"
#include "engine/ui/UIFrame.h"
#include "game/common/UsingEngine.h"
#include "game/hud/IViewFactory.h"

namespace KV
{

/// The window in charge of the screen while popups lie on it; null when there is none.
UIView* GetBaseWindow(const UIFrame& frame);

/// Whether one sees neither the level nor another scene behind it.
bool CoversWorld(const UIView* window);

/// The registered view of this class; the first time, it is made and registered. InvalidOperationError when it has no
/// file.
UIView& FindOrCreate(UIFrame& frame, IViewFactory& factory, const std::type_info& type);

template <class T>
T& FindOrCreate(UIFrame& frame, IViewFactory& factory)
{
    return static_cast<T&>(FindOrCreate(frame, factory, typeid(T)));
}

/// Shows a screen with its view model, unless it is the current window already. The screen is made when it is first
/// asked for.
Task<> OpenScreen(Scope& scope, const std::type_info& type);

/// Shows a popup, unless it is there or on its way. It is made when it is first asked for. Without a view model it gets
/// a new one.
Task<> OpenPopup(Scope& scope, const std::type_info& type, const ShownViewModel& viewModel = {});

/// The first `close` hides the window; one that is on its way takes no more. For the time of its view model.
template <class T>
Subscription HideOnce(UIFrame& frame, Command<>& close)
{
    close.CanExecute().Set(true);
    return close.Subscribe([&frame, &close] {
        close.CanExecute().Set(false);
        Forget(frame.Hide<T>());
    });
}

/// Waits for a window to come or go. Only the token throws: when something else was quicker with the window, that is
/// fine.
Task<> Transit(Task<> operation, Token token);

/// The same for developers and tests. A screen whose view model needs values that only its caller has shows a sample.
Task<> LookAtScreen(Scope& scope, const std::type_info& type);

/// Shows a popup for so many seconds. Ends when it is gone, and at once when it is up already.
Task<> ShowBrieflyAsync(UIFrame& frame, UIView& popup, float seconds, ShownViewModel viewModel = {});

/// Hides a popup so many seconds of the player's time from now, as soon as it is the current window and takes touches.
/// Ends when the popup is gone; a cancellation leaves it as it is.
Task<> AutoClosePopupAsync(UIFrame& frame, UIView& popup, float delay, Token cancellation);

} // namespace KV
