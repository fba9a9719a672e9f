/*
 * Shows for a short while from which level on duels are open. The command looks up or creates the
 * popup, gives it a fresh view model with that level, and passes on the popup's own delay, after
 * which it closes.
 */
#pragma once

#include "game/core/commands/ICommand.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/pvp/PvpService.h"

namespace KV
{

class PvpLockedPopupViewModel : public ViewModel
{
public:
    explicit PvpLockedPopupViewModel(int unlockLevel) : UnlockLevel(unlockLevel) {}

    Observable<int> UnlockLevel; // of the player

private:
    BOOST_DESCRIBE_CLASS(PvpLockedPopupViewModel, (ViewModel), (UnlockLevel), (), ())
};

class PvpLockedPopup : public Popup<PvpLockedPopupViewModel>
{
public:
    float autoCloseDelay = 2; // seconds

private:
    BOOST_DESCRIBE_CLASS(PvpLockedPopup, (UIView), (autoCloseDelay), (), ())
};

/// Tells a beginner from which level on there are duels.
class OpenPvpLockedPopupCommand : public IAsyncCommand
{
public:
    OpenPvpLockedPopupCommand(UIFrame& uiFrame, IViewFactory& views, const PvpService& duels)
        : uiFrame(uiFrame), views(views), duels(duels)
    {}

    Task<> ExecuteAsync() override
    {
        const int level = duels.GetUnlockLevel();
        // A level of zero or less gives the popup nothing to announce. This method is no
        // coroutine, so it returns an empty task here, and below the very task of
        // ShowBrieflyAsync.
        if (uiFrame.Lifetime().IsCancelled() || level <= 0 || duels.IsUnlocked()) return {};
        auto& popup = FindOrCreate<PvpLockedPopup>(uiFrame, views);
        return ShowBrieflyAsync(uiFrame, popup, popup.autoCloseDelay, std::make_shared<PvpLockedPopupViewModel>(level));
    }

private:
    UIFrame& uiFrame;
    IViewFactory& views;
    const PvpService& duels;
};

} // namespace KV
