/*
 * Copies the player's current league and progress into observables whenever the player's data
 * changes, and runs the command for the leaderboard on a tap.
 */
#include "game/pvp/leagues/PvpLeagueWidget.h"

#include "game/core/commands/CommandsFactory.h"
#include "game/pvp/leagues/PvpLeagueCommands.h"

namespace KV
{

void PvpLeagueWidgetViewModel::OnEnabled()
{
    WhileEnabled(data.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(Open.Subscribe([this] { commands.Create<OpenPvpLeaderboardCommand>()->Execute(); }));
    // Fills the widget at once, without waiting for the next change of the data.
    Refresh();
}

void PvpLeagueWidgetViewModel::Refresh()
{
    const int trophies = data.Data().Trophies, league = leagues.IndexOf(trophies);
    PvpLeaguesConfig::Progress progress = leagues.GetProgress(league, trophies);
    Name.Set(leagues[league].DisplayName);
    Icon.Set(leagues[league].Emblem());
    Progress.Set(progress.Share);
    ProgressText.Set(std::move(progress.Text));
}

} // namespace KV
