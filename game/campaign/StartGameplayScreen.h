#pragma once

#include "engine/data/LocalizedString.h"
#include "engine/inject/Lazy.h"
#include "engine/ui/UIView.h"
#include "game/levels/IPreBattle.h"
#include "game/levels/LevelsDataManager.h"

namespace KV
{

class CommandsFactory;

/// The level lies open and waits for the player.
class StartGameplayScreenViewModel : public ViewModel
{
public:
    StartGameplayScreenViewModel(const LevelsDataManager& levels, CommandsFactory& commands, Lazy<IPreBattle> preBattle)
        : CurrentLevelNumber(levels.CurrentLevelNumber()), commands(commands), preBattle(std::move(preBattle))
    {}

    ReadOnly<int> CurrentLevelNumber;
    ReadOnly<LocalizedString> Title =
        Map(CurrentLevelNumber, [](int number) { return LocalizedString("@Game/Level").With(number); });
    Command<> StartGameplay{Observable(false)}; // once the start was allowed
    Command<> OpenSettings;

    void SetStartAllowed(bool allowed) { StartGameplay.CanExecute().Set(allowed); }

protected:
    void OnEnabled() override;

private:
    CommandsFactory& commands;
    Lazy<IPreBattle> preBattle;

    BOOST_DESCRIBE_CLASS(StartGameplayScreenViewModel, (ViewModel),
                         (CurrentLevelNumber, Title, StartGameplay, OpenSettings), (), ())
};

class StartGameplayScreen : public Window<StartGameplayScreenViewModel>
{};

} // namespace KV
