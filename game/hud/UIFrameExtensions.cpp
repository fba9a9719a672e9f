/*
 * Opens screens and popups by their class. The frame is asked first for a view it knows; otherwise
 * the factory makes one, which is registered and then reused. Views are shown with a view model
 * made from the scope, unless the caller brings one. Other helpers tell what lies beneath the
 * popups and close a popup after a time.
 */
#include "game/hud/UIFrameExtensions.h"

#include "engine/async/Waits.h"
#include "engine/core/ClassName.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/ui/binding/SampleViewModel.h"
#include "game/hud/IHidesLevel.h"

#include <fmt/format.h>
#include <ranges>

namespace KV
{

UIView* GetBaseWindow(const UIFrame& frame)
{
    // From the top down, so popups are skipped until the window beneath them. Null if there are
    // only popups or nothing.
    for (const UIFrame::Entry& entry : frame.Path() | std::views::reverse)
        if (!entry.IsPopup) return entry.View.Get();
    return nullptr;
}

// A window that shows a scene also hides the level, hence the second test. Null covers nothing.
bool CoversWorld(const UIView* window)
{
    return dynamic_cast<const IHidesLevel*>(window) && !dynamic_cast<const IShowsScene*>(window);
}

UIView& FindOrCreate(UIFrame& frame, IViewFactory& factory, const std::type_info& type)
{
    if (UIView* const known = frame.Find(type)) return *known;
    const Ref<UIView> made = factory.Create(type);
    if (!made) throw InvalidOperationError(fmt::format("The view {} has no file.", ShortClassName(type)));
    frame.Register(*made);
    return *made;
}

Task<> OpenScreen(Scope& scope, const std::type_info& type)
{
    auto& frame = scope.Get<UIFrame>();
    UIView& screen = FindOrCreate(frame, scope.Get<IViewFactory>(), type);
    // Already on top: it keeps its view model, and the caller gets a finished task.
    if (frame.Current() == &screen) return {};
    return frame.Show(screen, screen.MakeViewModel(scope));
}

Task<> OpenPopup(Scope& scope, const std::type_info& type, const ShownViewModel& viewModel)
{
    auto& frame = scope.Get<UIFrame>();
    UIView& popup = FindOrCreate(frame, scope.Get<IViewFactory>(), type);
    if (popup.IsVisible() || popup.IsAnimating()) return {};
    return frame.Show(popup, viewModel.Get() ? viewModel : popup.MakeViewModel(scope));
}

Task<> Transit(Task<> operation, Token token)
{
    // UnlessCancelled only reports a cancellation, so the token is asked again to pass its own on
    // to the caller as an exception.
    co_await UnlessCancelled(Abandonable(std::move(operation), token));
    token.ThrowIfCancelled();
}

Task<> LookAtScreen(Scope& scope, const std::type_info& type)
{
    // OpenScreen isn't a coroutine, so an error while the view model is made is thrown right here
    // and can be caught. One that arises later, inside the returned task, goes to whoever awaits
    // it.
    try
    {
        return OpenScreen(scope, type);
    }
    catch (const InvalidOperationError& error)
    {
        Log::Info("Shown with a sample: " + error.Sentence());
        auto& frame = scope.Get<UIFrame>();
        UIView& screen = FindOrCreate(frame, scope.Get<IViewFactory>(), type);
        return frame.Show(screen, SampleViewModel::Of(screen.ViewModelType(), "@Settings/Title"));
    }
}

Task<> ShowBrieflyAsync(UIFrame& frame, UIView& popup, float seconds, ShownViewModel viewModel)
{
    const Token lifetime = frame.Lifetime();
    if (lifetime.IsCancelled() || popup.IsVisible() || popup.IsAnimating()) co_return;
    // The frame may have ended while the popup appeared, so its lifetime is checked again. The
    // time starts to count only after this.
    if (!co_await UnlessCancelled(frame.Show(popup, viewModel)) || lifetime.IsCancelled()) co_return;
    co_await AutoClosePopupAsync(frame, popup, seconds, lifetime);
}

Task<> AutoClosePopupAsync(UIFrame& frame, UIView& popup, float delay, Token cancellation)
{
    // Unscaled time, so the popup also closes while the game's time stands still.
    const Moment end(delay, Time::Unscaled);
    bool isClosing = false;
    while (!popup.IsDestroyed() && (popup.IsVisible() || popup.IsAnimating()))
    {
        // Once the time is up, it still waits until the frame takes input and nothing lies above
        // the popup. The flag keeps Hide to one call, while the loop runs on until the popup is
        // gone, so that awaiting this means waiting for its end.
        if (!isClosing && end.HasCome() && frame.IsInteractable.Value() && frame.Current() == &popup)
        {
            isClosing = true;
            Forget(frame.Hide(popup), &popup);
        }
        if (!co_await UnlessCancelled(NextFrame(cancellation))) co_return;
    }
}

} // namespace KV
