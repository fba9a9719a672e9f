#pragma once

#include "engine/core/Build.h"
#include "engine/core/Subscription.h"
#include "engine/debug/DebugLock.h"
#include "engine/host/WindowEvent.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

class DebugLogTab;
class DebugPage;
class DebugPanelView;
struct DebugOption;

/// Lets developers look into the running game and change it. F1 opens it, and so do three quick taps of a finger in the
/// top left corner. Clicks of a mouse don't: "Back" lies there, and whoever has a mouse has F1. What it shows comes
/// from DebugPage; the log, the profile and the sounds have tabs of its own.
///
/// Scripts and tests reach every option by its path. In development builds the setting "run" does so from the command
/// line, step by step, each as soon as its option exists. One that fails, or can't begin for half a minute, is logged:
///
///     ./play --run="Inventory/SoftCurrency=500; Levels/LevelsList=Market; wait 5; picture market.png; quit"
///
/// "press Pay" answers a system dialog, "tap 270 600" touches whatever a picture shows there, and "show Game" opens the
/// panel at a page.
class DebugPanel
{
public:
    static DebugPanel& Current();

    DebugPanel();
    ~DebugPanel();
    DebugPanel(const DebugPanel&) = delete;
    DebugPanel& operator=(const DebugPanel&) = delete;

    /// Whether the player can open it. In a player's build, only after this was set and with the code from the setting
    /// "debug-code".
    bool TriggerEnabled = IsDevelopmentBuild;

    /// For a program that is still starting: the script begins once nobody says so any more.
    bool HoldsScript = false;

    /// At a page, or where it was.
    void Show(std::string_view page = {});
    void Hide();

    bool IsShown() const { return view != nullptr; }

    bool Has(std::string_view path) const;

    /// "Inventory/SoftCurrency". Throw KeyNotFoundError when there is no such option, and let its own errors through.
    std::string Read(std::string_view path) const;
    void Write(std::string_view path, std::string_view value) const;
    void Run(std::string_view path) const;

private:
    friend class DebugPage;
    friend class DebugPanelView;

    DebugOption* Find(std::string_view path) const;
    DebugOption& Get(std::string_view path) const;
    void Try(std::string_view path, const std::string& value);
    bool Take(const WindowEvent& event);
    bool IsTrigger(const WindowEvent& event);
    void AddOwnPage();

    std::vector<DebugPage*> pages;
    std::shared_ptr<void> life = std::make_shared<int>(); // for pages that outlive the application
    std::unique_ptr<DebugPage> ownPage;
    std::unique_ptr<DebugLogTab> log;
    DebugLock lock;
    bool isUnlocked = IsDevelopmentBuild;
    std::vector<double> taps;             // in the corner: when
    std::string page;                     // the one that was open last
    std::unique_ptr<DebugPanelView> view; // while it is shown
    std::vector<Subscription> subscriptions;
};

} // namespace Engine
