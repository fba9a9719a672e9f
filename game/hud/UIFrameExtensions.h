#pragma once

#include "engine/ui/UIFrame.h"
#include "game/common/UsingEngine.h"
#include "game/hud/IViewFactory.h"

namespace KV
{

/// The window in charge of the screen while popups lie on it; null when there is none.
UIView* GetBaseWindow(const UIFrame& frame);

/// The registered view of this class; the first time, it is made and registered.
template <class T>
T& FindOrCreate(UIFrame& frame, IViewFactory& factory)
{
    if (T* const known = frame.Find<T>()) return *known;
    const Ref<T> made = factory.Create<T>();
    frame.Register(*made);
    return *made;
}

/// Hides a popup so many seconds of the player's time from now, as soon as it is the current window and takes touches.
/// Ends when the popup is gone; a cancellation leaves it as it is.
Task<> AutoClosePopupAsync(UIFrame& frame, UIView& popup, float delay, Token cancellation);

} // namespace KV
