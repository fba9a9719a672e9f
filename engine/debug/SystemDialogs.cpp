/*
 * Keeps a queue of dialogs of which the first is shown, and gives each caller a task that ends
 * with a button, with an empty text when time is up, or cancelled. Whichever way a dialog ends,
 * Take removes it from the queue before its task is completed. While the queue has entries, window
 * events other than resizes go to the overlay and no further. The overlay calls Draw only while
 * there is a dialog or a banner, which ChooseWhetherToDraw settles after each change to either.
 */
#include "engine/debug/SystemDialogs.h"

#include "engine/async/CompletionSource.h"
#include "engine/async/Waits.h"
#include "engine/debug/internal/Overlay.h"
#include "engine/debug/internal/SystemDialogView.h"
#include "engine/host/Application.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointers.h"

#include <algorithm>

namespace Engine
{

// A dialog with the promise to its caller. It is shared so that it outlasts its place in the queue
// until the answer has been given.
struct SystemDialogs::Entry
{
    SystemDialog Dialog;
    CompletionSource<std::string> Answer = {};
    Subscription Cancelling = {};
    double ShownAt = 0;
};

SystemDialogs& SystemDialogs::Current()
{
    return Application::Current().Shared<SystemDialogs>();
}

SystemDialogs::SystemDialogs()
{
    Application& application = Application::Current();
    subscriptions.push_back(application.On(FrameStep::WindowEvents, [this] { CloseWhenTimeIsUp(); }));
    subscriptions.push_back(application.OnWindowEvent(WindowLayer::Dialogs, [this](const WindowEvent& event) {
        if (entries.empty() || std::holds_alternative<ResizeEvent>(event)) return false;
        Overlay::Current().Feed(event);
        const auto* touch = std::get_if<TouchEvent>(&event);
        if (touch && touch->What != TouchEvent::Kind::Moved) Pointers::Current().NoteClick({touch->X, touch->Y});
        return true;
    }));
    subscriptions.push_back(application.ExitToken().OnCancel([this] {
        // Take shortens the queue with each round, so this goes on from the front instead of
        // iterating.
        while (!entries.empty())
            Take(*entries.front())->Answer.TrySetCancelled();
    }));
}

SystemDialogs::~SystemDialogs() = default;

Task<std::string> SystemDialogs::Show(SystemDialog dialog, Token token)
{
    const auto entry = std::make_shared<Entry>(std::move(dialog));
    const Task<std::string> task = entry->Answer.GetTask();
    // With a token that is cancelled already, the dialog never enters the queue and the game's
    // input isn't interrupted.
    if (token.IsCancelled())
    {
        entry->Answer.TrySetCancelled();
        return task;
    }
    if (entries.empty()) Input::Current().Interrupt(); // it won't hear when fingers and keys come up
    entry->ShownAt = Clock::Current().UnscaledNow();
    entries.push_back(entry);
    ChooseWhetherToDraw();
    // Holds a bare pointer, because a shared one would make the entry own itself through its
    // subscription. Take resets the subscription before it lets the entry go.
    entry->Cancelling = token.OnCancel([this, entry = entry.get()] { Take(*entry)->Answer.TrySetCancelled(); });
    return task;
}

const SystemDialog* SystemDialogs::Shown() const
{
    return entries.empty() ? nullptr : &entries.front()->Dialog;
}

double SystemDialogs::ShownSeconds() const
{
    return entries.empty() ? 0 : Clock::Current().UnscaledNow() - entries.front()->ShownAt;
}

bool SystemDialogs::Press(std::string_view button)
{
    if (entries.empty()) return false;
    const std::vector<LocalizedString>& buttons = entries.front()->Dialog.Buttons;
    // Compares entries, not translated texts, so "Pay" fits in any language.
    if (std::ranges::find(buttons, button, &LocalizedString::Entry) == buttons.end()) return false;
    Answer(std::string(button));
    return true;
}

void SystemDialogs::CloseWhenTimeIsUp()
{
    if (entries.empty()) return;
    const double seconds = entries.front()->Dialog.Seconds;
    // Only the first dialog's time runs. With 5 seconds, shown at 12, it is answered with an empty
    // text in the first frame from 17 on.
    if (seconds > 0 && ShownSeconds() >= seconds) Answer({});
}

void SystemDialogs::Answer(std::string button)
{
    // Taken out before the answer is set, so that a waiter who shows the next dialog finds this
    // one gone.
    Take(*entries.front())->Answer.TrySetResult(std::move(button));
}

/// Out of the queue. The next one's time begins when it is seen.
std::shared_ptr<SystemDialogs::Entry> SystemDialogs::Take(const Entry& entry)
{
    // The entry has to be in the queue, as the place found is used without asking.
    const auto place = std::ranges::find(entries, &entry, &std::shared_ptr<Entry>::get);
    std::shared_ptr<Entry> taken = std::move(*place);
    // Must be known before erasing, which makes the iterator invalid. When a dialog further back
    // is cancelled, the shown one keeps its time.
    const bool wasShown = place == entries.begin();
    entries.erase(place);
    taken->Cancelling.Reset(); // its waiter may cancel as soon as it hears
    if (wasShown && !entries.empty()) entries.front()->ShownAt = Clock::Current().UnscaledNow();
    ChooseWhetherToDraw();
    return taken;
}

void SystemDialogs::ShowBanner(LocalizedString text, std::function<float()> height)
{
    banner = std::move(text);
    bannerHeight = std::move(height);
    ChooseWhetherToDraw();
}

void SystemDialogs::HideBanner()
{
    bannerHeight = nullptr;
    ChooseWhetherToDraw();
}

void SystemDialogs::ChooseWhetherToDraw()
{
    // The height function alone tells whether there is a banner; its text stays behind after
    // HideBanner.
    const bool isVisible = !entries.empty() || bannerHeight;
    if (isVisible && !drawing)
        drawing = Overlay::Current().Draw(WindowLayer::Dialogs, [this] { Draw(); });
    else if (!isVisible)
        drawing.Reset();
}

void SystemDialogs::Draw()
{
    const float height = bannerHeight ? bannerHeight() : 0;
    if (height > 0) DrawSystemBanner(banner.ToText(), height);
    if (entries.empty()) return;
    const std::string pressed = DrawSystemDialog(entries.front()->Dialog, ShownSeconds());
    // Pressing may empty the queue and so end the very drawing that is running here, hence the
    // post.
    if (!pressed.empty()) Post([pressed] { SystemDialogs::Current().Press(pressed); });
}

} // namespace Engine
