/*
 * Declares one command that shows the waiting chests in turn and one that offers an advert round
 * before a battle. Both keep references to their services, which must outlive them, and both run
 * under the frame's lifetime token until WithCancellation sets another. The answer of the second
 * is meant to be read after its ExecuteAsync has finished.
 */
#pragma once

#include "game/core/commands/ICommand.h"
#include "game/hud/BottomMenuVisibility.h"
#include "game/hud/IViewFactory.h"
#include "game/meta/chests/DailyChestScreen.h"
#include "game/meta/chests/DailyChestsBubble.h"

namespace KV
{

/// Shows the chests that wait for the player, one after another, until he leaves one.
class TryShowDailyChestCommand : public IAsyncCommand
{
public:
    TryShowDailyChestCommand(DailyChestsService& chests, ChestStageController& stage,
                             const DailyChestScreenViewModel::Factory& screens, DailyChestsBubbleViewModel& bubble,
                             BottomMenuVisibility& menuBar, UIFrame& uiFrame, IViewFactory& views)
        : chests(chests), stage(stage), screens(screens), bubble(bubble), menuBar(menuBar), uiFrame(uiFrame),
          views(views)
    {}

    std::shared_ptr<TryShowDailyChestCommand> WithCancellation(Token value);

    Task<> ExecuteAsync() override;

private:
    Task<> ShowAllAsync();
    // True means that the chest was taken and is already consumed; false ends the series.
    Task<bool> ShowAsync(std::shared_ptr<DailyChest> chest);
    Task<bool> RevealAsync(std::shared_ptr<DailyChestScreenViewModel> screen);
    Task<std::shared_ptr<ChestStagePresentation>> PrepareAsync(std::shared_ptr<DailyChest> chest);
    Task<> PlayCheckAsync(std::shared_ptr<DailyChest> chest);

    DailyChestsService& chests;
    ChestStageController& stage;
    // A copy, unlike the references around it, so the factory passed in need not outlive the
    // command.
    const DailyChestScreenViewModel::Factory screens;
    DailyChestsBubbleViewModel& bubble;
    BottomMenuVisibility& menuBar;
    UIFrame& uiFrame;
    IViewFactory& views;
    // Must stay below uiFrame: members are initialised in the order of their declaration, and this
    // one reads that reference.
    Token token = uiFrame.Lifetime();
};

/// Before a battle: all chests are open, and an advert could bring more.
class TryShowDailyChestAdPopupCommand : public IAsyncCommand
{
public:
    TryShowDailyChestAdPopupCommand(DailyChestsService& chests, const Factory<DailyChestAdPopupViewModel>& popups,
                                    UIFrame& uiFrame, IViewFactory& views)
        : chests(chests), popups(popups), uiFrame(uiFrame), views(views)
    {}

    std::shared_ptr<TryShowDailyChestAdPopupCommand> WithCancellation(Token value);

    Task<> ExecuteAsync() override;

    /// Afterwards: the player goes to battle.
    bool IsBattleConfirmed() const { return isBattleConfirmed; }

private:
    Task<bool> AskAsync(std::shared_ptr<DailyChestAdPopupViewModel> popup);

    DailyChestsService& chests;
    const Factory<DailyChestAdPopupViewModel> popups;
    UIFrame& uiFrame;
    IViewFactory& views;
    // Depends on uiFrame being declared above it, as in the other command.
    Token token = uiFrame.Lifetime();
    // Turns true when no offer is due or when the player chooses the battle in the popup.
    bool isBattleConfirmed = false;
};

} // namespace KV
