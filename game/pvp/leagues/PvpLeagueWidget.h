/*
 * A small view model that derives what it shows from the player's trophies and the leagues'
 * thresholds, and leaves opening the table to a command.
 */
#pragma once

#include "engine/core/Command.h"
#include "engine/inject/Factory.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/pvp/PvpDataManager.h"
#include "game/pvp/leagues/PvpLeaguesConfig.h"

namespace KV
{

class CommandsFactory;

/// The player's league at a glance. A tap opens its table.
class PvpLeagueWidgetViewModel : public ViewModel
{
public:
    using Factory = Engine::Factory<PvpLeagueWidgetViewModel>;

    // All three are held by reference and must outlive the view model.
    PvpLeagueWidgetViewModel(const PvpLeaguesConfig& leagues, PvpDataManager& data, CommandsFactory& commands)
        : leagues(leagues), data(data), commands(commands)
    {}

    Observable<LocalizedString> Name;
    Observable<std::shared_ptr<Sprite>> Icon;
    // From 0 to 1; it stays at 1 in the last league, where the text is an infinity sign instead of
    // numbers.
    Observable<float> Progress; // to the next league
    Observable<std::string> ProgressText;
    Command<> Open;

protected:
    void OnEnabled() override;

private:
    void Refresh();

    const PvpLeaguesConfig& leagues;
    PvpDataManager& data;
    CommandsFactory& commands;

    BOOST_DESCRIBE_CLASS(PvpLeagueWidgetViewModel, (ViewModel), (Name, Icon, Progress, ProgressText, Open), (), ())
};

} // namespace KV
