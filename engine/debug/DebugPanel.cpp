/*
 * Joins three ways to the options of all pages: scripts and tests call Read, Write and Run by path
 * and get errors thrown at them, while the view calls Try, which keeps the error as the option's
 * fault. Window events come in through Take, which first looks for the trigger and then hands the
 * overlay what is meant for the panel. The panel is on the screen exactly while the view exists,
 * so Show makes one and Hide destroys it.
 */
#include "engine/debug/DebugPanel.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/audio/Haptics.h"
#include "engine/audio/Sounds.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/debug/DebugPage.h"
#include "engine/debug/internal/DebugPanelView.h"
#include "engine/debug/internal/DebugScript.h"
#include "engine/debug/internal/DebugTabs.h"
#include "engine/debug/internal/Overlay.h"
#include "engine/host/Application.h"

namespace Engine
{

namespace
{

const Setting CodeSetting("debug-code", "CODE", "opens the debug panel in a player's build");
const Setting RunSetting("run", "SCRIPT", "uses the debug panel: \"Inventory/SoftCurrency=500; wait 5; quit\"");

constexpr double TapSeconds = 0.5;   // at most, between two of the three taps
constexpr float CornerShare = 0.14f; // of the window's width

} // namespace

DebugPanel& DebugPanel::Current()
{
    return Application::Current().Shared<DebugPanel>();
}

DebugPanel::DebugPanel()
    : log(std::make_unique<DebugLogTab>()), lock(Application::Current().Settings().Text(CodeSetting))
{
    Application& application = Application::Current();
    subscriptions.push_back(
        application.OnWindowEvent(WindowLayer::DebugPanel, [this](const WindowEvent& event) { return Take(event); }));
    // A DebugPage asks for the current panel as it is made, and this one is still under
    // construction, so its own page has to wait for the post.
    Post([] { DebugPanel::Current().AddOwnPage(); });
    if (!application.Settings().Has(RunSetting)) return;
    if (IsDevelopmentBuild)
        Forget(RunDebugScript(application.Settings().Text(RunSetting)));
    else
        Log::Warning("A player's build carries out no script: --run does nothing.");
}

// Stands here because the header only declares the log tab, the page and the view, and their
// unique pointers need the whole types to delete them.
DebugPanel::~DebugPanel() = default;

// ---- Options by their path

DebugOption* DebugPanel::Find(std::string_view path) const
{
    // Pages are searched in the order they were made, those without a name too, and the first
    // option with the path wins.
    for (DebugPage* known : pages)
        for (DebugOption& option : known->Options())
            if (option.Path == path) return &option;
    return nullptr;
}

DebugOption& DebugPanel::Get(std::string_view path) const
{
    if (DebugOption* const option = Find(path)) return *option;
    throw KeyNotFoundError("The debug panel has no option \"" + std::string(path) + "\".");
}

bool DebugPanel::Has(std::string_view path) const
{
    return Find(path) != nullptr;
}

std::string DebugPanel::Read(std::string_view path) const
{
    const DebugOption& option = Get(path);
    if (!option.Read) throw InvalidOperationError("\"" + option.Path + "\" is an action and has no value.");
    return option.Read();
}

// Both may remove the option's page, so they call a copy.

void DebugPanel::Write(std::string_view path, std::string_view value) const
{
    const auto write = Get(path).Write;
    if (!write) throw InvalidOperationError("\"" + std::string(path) + "\" can't be set.");
    write(value);
}

void DebugPanel::Run(std::string_view path) const
{
    const auto run = Get(path).Run;
    if (!run) throw InvalidOperationError("\"" + std::string(path) + "\" is no action.");
    run();
}

/// What somebody decided on the screen. An option that fails is marked, and the panel lives on.
void DebugPanel::Try(std::string_view path, const std::string& value)
{
    std::string fault;
    try
    {
        // The view posts its clicks, so the option may have gone in the meantime; then nothing
        // happens.
        if (const DebugOption* const option = Find(path)) option->Run ? Run(path) : Write(path, value);
    }
    catch (const std::exception& error)
    {
        Log::Exception(std::current_exception());
        fault = error.what();
    }
    // Looked up again, since what just ran may have removed the page and the old pointer with it.
    // After a success the empty text wipes out an earlier fault.
    if (DebugOption* const option = Find(path)) option->Fault = fault;
}

// ---- On the screen

void DebugPanel::Show(std::string_view wanted)
{
    // Has to come before the view is made, whose constructor reads the page to open at.
    if (!wanted.empty()) page = wanted;
    view = std::make_unique<DebugPanelView>(*this);
}

void DebugPanel::Hide()
{
    view.reset();
}

bool DebugPanel::Take(const WindowEvent& event)
{
    // Comes before the other tests because F1 must also work while the panel is hidden, and closes
    // it when it is shown.
    if (IsTrigger(event))
    {
        IsShown() ? Hide() : Show();
        return true;
    }
    if (!IsShown()) return false;
    Overlay& overlay = Overlay::Current();
    if (const auto* touch = std::get_if<TouchEvent>(&event))
    {
        const bool isHovering = touch->What == TouchEvent::Kind::Moved && !touch->IsPressed;
        if (touch->What != TouchEvent::Kind::Down && !isHovering) return false; // it belongs to where it came down
        // The list of an open popup may reach beyond the panel, and a press outside has to close
        // it, so while there is one the overlay gets presses from anywhere.
        if (!view->Contains(touch->X, touch->Y) && !overlay.HasPopup()) return false;
    }
    else if (const auto* wheel = std::get_if<WheelEvent>(&event))
    {
        if (!view->Contains(wheel->X, wheel->Y)) return false;
    }
    else if (std::holds_alternative<ResizeEvent>(event) || !overlay.HasKeys())
        return false;
    // What arrives here is a press or a hovering mouse over the panel or with a popup open, a
    // wheel over the panel, or another event, such as a key, while the overlay has the keys.
    overlay.Feed(event);
    return true;
}

bool DebugPanel::IsTrigger(const WindowEvent& event)
{
    // In a player's build that hasn't been unlocked, the trigger is dead as long as the lock takes
    // no code: when none is set, or during the wait after wrong ones.
    if (!TriggerEnabled || (!isUnlocked && !lock.CanTry())) return false;
    if (const auto* key = std::get_if<KeyEvent>(&event)) return key->Key == "F1" && key->IsDown && !key->IsRepeat;
    const auto* touch = std::get_if<TouchEvent>(&event);
    if (!touch || touch->Finger == TouchEvent::Mouse || touch->What != TouchEvent::Kind::Down || IsShown())
        return false;

    const Display& display = Application::Current().Display();
    // A square measured by the width alone. Y grows upwards: in a window of 1000 by 2000 the
    // corner is X below 140 and Y above 1860.
    const float corner = CornerShare * static_cast<float>(display.Width());
    const bool isInCorner = touch->X < corner && touch->Y > static_cast<float>(display.Height()) - corner;
    const double now = Clock::Current().Realtime();
    // Only the gap to the tap before counts, not the whole time. Taps at 0, 0.4 and 0.8 seconds
    // open the panel; at 0, 0.4 and 1.0 the last gap is 0.6, so the third becomes the first of a
    // new row.
    if (!isInCorner || (!taps.empty() && now - taps.back() > TapSeconds)) taps.clear();
    if (isInCorner) taps.push_back(now);
    if (taps.size() < 3) return false;
    // Otherwise one quick tap after closing would open it again.
    taps.clear();
    return true;
}

/// What can be heard and how loud all of it is, and what the game lets the player feel.
void DebugPanel::AddOwnPage()
{
    ownPage = std::make_unique<DebugPage>("Sounds");
    const Haptics& haptics = Haptics::Current();
    ownPage->Value("Haptics", "LastPreset", [&] { return haptics.LastPreset(); });
    ownPage->Value("Haptics", "PlayCount", [&] { return haptics.PlayCount(); });
    Sounds& sounds = Sounds::Current();
    ownPage->Value(
        "Volume", "Listener", [&] { return sounds.ListenerVolume; },
        [&](float value) { sounds.ListenerVolume = value; });
    const Assets* const assets = Assets::FindCurrent();
    // The option is named after the part behind the last slash: "Sounds/Menu/Click" becomes
    // "Play/Click". A path without a slash stays whole, because npos + 1 is 0. The sound played
    // last sits behind a shared pointer, since Run calls a copy of the action and the next copy
    // must still know it.
    for (const std::string& path : assets ? assets->Paths("Sounds") : std::vector<std::string>())
        ownPage->Action("Play", path.substr(path.rfind('/') + 1),
                        [path, &sounds, last = std::make_shared<PlayingSound>()] {
                            const auto event = Assets::Current().Load<SoundEvent>(path);
                            // So a second press on a looping sound stops it instead of starting it
                            // again.
                            if (event->Settings.Loop && last->IsPlaying()) return last->Stop(); // nothing else ends it
                            *last = event->Settings.Group == SoundGroup::Music ? sounds.PlayMusic(event.get())
                                                                               : sounds.PlayUi(event.get());
                        });
}

} // namespace Engine
