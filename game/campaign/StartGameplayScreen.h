#pragma once

#include "engine/data/LocalizedString.h"
#include "engine/inject/Lazy.h"
#include "engine/ui/UIFrame.h"
#include "game/levels/IPreBattle.h"
#include "game/levels/LevelsDataManager.h"

namespace KV
{

class CommandsFactory;

/// The level lies open and waits for the player.
class StartGameplayScreenViewModel : public ViewModel
{
public:
    StartGameplayScreenViewModel(const LevelsDataManager& levels, CommandsFactory& commands, UIFrame& uiFrame,
                                 Lazy<IPreBattle> preBattle)
        : CurrentLevelNumber(levels.CurrentLevelNumber()), commands(commands), uiFrame(uiFrame),
          preBattle(std::move(preBattle))
    {}

    ReadOnly<int> CurrentLevelNumber;
    ReadOnly<LocalizedString> Title =
        Map(CurrentLevelNumber, [](int number) { return LocalizedString("@Game/Level").With(number); });
    Command<> StartGameplay{Observable(false)}; // once the start was allowed
    Command<> OpenSettings;

    void SetStartAllowed(bool allowed) { StartGameplay.CanExecute().Set(allowed); }

    /// The start has failed: the player can touch things again.
    void LetGo() { starting.Reset(); }

protected:
    void OnEnabled() override;

    void OnDisabled() override { LetGo(); }

private:
    void Start();

    CommandsFactory& commands;
    UIFrame& uiFrame;
    Lazy<IPreBattle> preBattle;
    Subscription starting; // until the battle stands nothing else may open over it

    BOOST_DESCRIBE_CLASS(StartGameplayScreenViewModel, (ViewModel),
                         (CurrentLevelNumber, Title, StartGameplay, OpenSettings), (), ())
};

class StartGameplayScreen : public Window<StartGameplayScreenViewModel>
{};

} // namespace KV
