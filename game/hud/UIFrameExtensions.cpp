#include "game/hud/UIFrameExtensions.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"

#include <ranges>

namespace KV
{

UIView* GetBaseWindow(const UIFrame& frame)
{
    for (const UIFrame::Entry& entry : frame.Path() | std::views::reverse)
        if (!entry.IsPopup) return entry.View.Get();
    return nullptr;
}

Task<> AutoClosePopupAsync(UIFrame& frame, UIView& popup, float delay, Token cancellation)
{
    const double closeTime = Clock::Current().UnscaledNow() + delay;
    bool isClosing = false;
    while (!popup.IsDestroyed() && (popup.IsVisible() || popup.IsAnimating()))
    {
        if (!isClosing && Clock::Current().UnscaledNow() >= closeTime && frame.IsInteractable.Value() &&
            frame.Current() == &popup)
        {
            isClosing = true;
            Forget(frame.Hide(popup), &popup);
        }
        if (!co_await UnlessCancelled(NextFrame(cancellation))) co_return;
    }
}

} // namespace KV
