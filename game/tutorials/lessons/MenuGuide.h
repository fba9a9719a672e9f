#pragma once

#include "engine/ui/UIFrame.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/IViewFactory.h"
#include "game/levels/IPreBattle.h"
#include "game/tutorials/controls/Guidance.h"

namespace KV
{

/// Leads through the menus before a battle: one touch after the other, and nothing else can be touched until it is
/// released. It never waits long for something that isn't there.
///
///     co_return co_await guide->TouchAsync("MainMenu/Ammo", canOpen, token) &&
///         co_await guide->ReachAsync(isOpen, token);
class MenuGuide : public Living
{
public:
    using Condition = std::function<bool()>;

    MenuGuide(UIFrame& frame, IViewFactory& views, IPreBattle& preBattle)
        : frame(frame), views(views), preBattle(preBattle)
    {}

    /// Asks for a touch while the condition holds. False when it no longer does, or when the control can't be reached.
    Task<bool> TouchAsync(std::string control, Condition isPossible, Token token, std::string area = {});

    /// Waits until the screen is so. False when that takes too long.
    Task<bool> ReachAsync(Condition isReached, Token token);

    /// Lets the player see what he has just got, without a fade, before anything else is asked of him.
    Task<> CelebrateAsync(Token token);

    /// All can be touched again.
    void Release() { guidance.reset(); }

    /// The current window, if it is of that class and takes touches; otherwise null.
    template <class T>
    T* ReadyWindow() const
    {
        return dynamic_cast<T*>(ReadyWindow());
    }

    bool IsStartWindowReady() const;

    /// Null while the hangar isn't the current window.
    std::shared_ptr<HangarScreenViewModel> Hangar() const;

    /// In the hangar, while none of its lists lies open; empty otherwise.
    std::string VehicleOnShow() const;

private:
    UIView* ReadyWindow() const;
    void Hold(const GuidedTouch& touch);

    UIFrame& frame;
    IViewFactory& views;
    IPreBattle& preBattle;
    std::unique_ptr<Guidance> guidance; // from the first step on
};

} // namespace KV
