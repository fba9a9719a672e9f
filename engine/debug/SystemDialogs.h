#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Event.h"
#include "engine/data/LocalizedString.h"

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// A message of the device or of an outside party, not of the game.
struct SystemDialog
{
    LocalizedString Title, Text;
    std::vector<LocalizedString> Buttons = {};
    bool IsFullScreen = false;
    double Seconds = 0; // it closes by itself after so long, and shows how much is left; 0: never
};

/// Shows messages above the game, one at a time; the others queue. Meanwhile the game gets no input.
///
///     std::string answer = co_await SystemDialogs::Current().Show(
///         {.Title = LocalizedString("@Partners/Store"), .Buttons = {LocalizedString("@Partners/Pay")}}, token);
///     if (answer == "Pay") …
class SystemDialogs
{
public:
    static SystemDialogs& Current();

    SystemDialogs();
    ~SystemDialogs();
    SystemDialogs(const SystemDialogs&) = delete;
    SystemDialogs& operator=(const SystemDialogs&) = delete;

    /// Gives the entry of the button that was pressed, whatever the language: "Pay". An empty text when the dialog's
    /// time was up. Cancelling takes the dialog away, and so does the end of the program.
    Task<std::string> Show(SystemDialog dialog, Token token = {});

    /// The one that is on the screen, or null.
    const SystemDialog* Shown() const;

    /// How long it has been there.
    double ShownSeconds() const;

    /// A strip at the lower edge, over the game. Its height in pixels is asked each frame, and at 0 there is none.
    void ShowBanner(LocalizedString text, std::function<float()> height);
    void HideBanner();

    /// For tests and scripts: presses a button of the shown dialog, by its entry. False when there is none.
    bool Press(std::string_view button);

private:
    struct Entry;

    void CloseWhenTimeIsUp();
    void Answer(std::string button);
    std::shared_ptr<Entry> Take(const Entry& entry);
    void Draw();
    void ChooseWhetherToDraw();

    std::deque<std::shared_ptr<Entry>> entries; // the first one is shown
    LocalizedString banner;
    std::function<float()> bannerHeight; // null without a banner
    Subscription drawing;                // while there is something to see
    std::vector<Subscription> subscriptions;
};

} // namespace Engine
