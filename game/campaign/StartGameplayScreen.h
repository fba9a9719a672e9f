#pragma once

#include "engine/data/LocalizedString.h"
#include "engine/inject/Lazy.h"
#include "engine/ui/UIFrame.h"
#include "game/levels/IPreBattle.h"
#include "game/levels/LevelsDataManager.h"
#include "game/meta/chests/DailyChestsBubble.h"

namespace KV
{

class CommandsFactory;

/// The level lies open and waits for the player.
class StartGameplayScreenViewModel : public ViewModel
{
public:
    StartGameplayScreenViewModel(const LevelsDataManager& levels, CommandsFactory& commands, UIFrame& uiFrame,
                                 DailyChestsBubbleViewModel& chests, Lazy<IPreBattle> preBattle)
        : CurrentLevelNumber(levels.CurrentLevelNumber()), Chests(Keep(chests)), commands(commands), uiFrame(uiFrame),
          preBattle(std::move(preBattle))
    {}

    ReadOnly<int> CurrentLevelNumber;
    ReadOnly<LocalizedString> Title =
        Map(CurrentLevelNumber, [](int number) { return LocalizedString("@Game/Level").With(number); });
    Observable<std::shared_ptr<DailyChestsBubbleViewModel>> Chests;
    Command<> StartGameplay{Observable(false)}; // once the start was allowed
    Command<> OpenSettings, OpenPvp;

    void SetStartAllowed(bool allowed) { StartGameplay.CanExecute().Set(allowed); }

    /// The start has failed: the player can touch things again.
    void LetGo() { starting.Reset(); }

protected:
    void OnEnabled() override;

    void OnDisabled() override
    {
        Chests.Value()->Disable();
        LetGo();
    }

private:
    Task<> StartAsync(Token activity);

    CommandsFactory& commands;
    UIFrame& uiFrame;
    Lazy<IPreBattle> preBattle;
    Subscription starting; // until the battle stands nothing else may open over it

    BOOST_DESCRIBE_CLASS(StartGameplayScreenViewModel, (ViewModel),
                         (CurrentLevelNumber, Title, Chests, StartGameplay, OpenSettings, OpenPvp), (), ())
};

class StartGameplayScreen : public Window<StartGameplayScreenViewModel>
{};

} // namespace KV
