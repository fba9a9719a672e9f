#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hud/IViewFactory.h"
#include "game/hud/widgets/Placement.h"
#include "game/pvp/PvpResultReceipt.h"
#include "game/pvp/leagues/PvpLeagueRoster.h"

namespace KV
{

class InternetConnection;
class PersistenceManager;
class PvpLeagueScreenViewModel;
class PvpPlayerReports;
class PvpTopPlayers;
class RewardContentViewModel;
class RewardContentViewModelFactory;

// Each ends when its window is closed, however that came about.

/// Shows the table of the player's league as it stands.
class OpenPvpLeaderboardCommand : public IAsyncCommand
{
public:
    OpenPvpLeaderboardCommand(UIFrame& uiFrame, PvpLeagueScreenViewModel& screen, const PvpLeagueRoster& roster,
                              const PvpLeaguesConfig& leagues, const PvpDataManager& data,
                              const PvpTopPlayers& topPlayers)
        : uiFrame(uiFrame), screen(screen), roster(roster), leagues(leagues), data(data), topPlayers(topPlayers)
    {}

    Task<> ExecuteAsync() override;

private:
    UIFrame& uiFrame;
    PvpLeagueScreenViewModel& screen;
    const PvpLeagueRoster& roster;
    const PvpLeaguesConfig& leagues;
    const PvpDataManager& data;
    const PvpTopPlayers& topPlayers;
};

/// Shows after a duel how it has changed the player's place, and then perhaps another league. Tables made on the device
/// move on after that.
class ShowPvpLeagueProgressCommand : public IAsyncCommand
{
public:
    ShowPvpLeagueProgressCommand(UIFrame& uiFrame, PvpLeagueScreenViewModel& screen, const PvpLeagueRoster& roster,
                                 const PvpLeaguesConfig& leagues, PvpDataManager& data, const PvpTopPlayers& topPlayers,
                                 const RewardContentViewModelFactory& tiles, PersistenceManager& persistence)
        : uiFrame(uiFrame), screen(screen), roster(roster), leagues(leagues), data(data), topPlayers(topPlayers),
          tiles(tiles), persistence(persistence)
    {}

    /// From here on the counters leave out what leagues have paid, until it flies there or this command goes.
    std::shared_ptr<ShowPvpLeagueProgressCommand> WithResult(std::shared_ptr<const PvpResultReceipt> value);
    std::shared_ptr<ShowPvpLeagueProgressCommand> WithCancellation(Token value);

    /// Leads back in the end. After a duel its windows stay until the player is among his vehicles again.
    std::shared_ptr<ShowPvpLeagueProgressCommand> ThenGoBack();

    Task<> ExecuteAsync() override;

private:
    template <class Screen>
    Task<> ShowLeagueAsync(int league);

    UIFrame& uiFrame;
    PvpLeagueScreenViewModel& screen;
    const PvpLeagueRoster& roster;
    const PvpLeaguesConfig& leagues;
    PvpDataManager& data;
    const PvpTopPlayers& topPlayers;
    const RewardContentViewModelFactory& tiles;
    PersistenceManager& persistence;
    std::shared_ptr<const PvpResultReceipt> result;
    std::vector<std::shared_ptr<RewardContentViewModel>> rewards;
    Token token;
    bool goesBack = false;
};

/// Shows the road through all leagues.
class OpenPvpLeaguesCommand : public IAsyncCommand
{
public:
    OpenPvpLeaguesCommand(UIFrame& uiFrame, Scope& scope) : uiFrame(uiFrame), scope(scope) {}

    Task<> ExecuteAsync() override;

private:
    UIFrame& uiFrame;
    Scope& scope;
};

/// Offers to report another player of the table.
class OpenPvpPlayerActionsCommand : public IAsyncCommand
{
public:
    OpenPvpPlayerActionsCommand(UIFrame& uiFrame, IViewFactory& views, CommandsFactory& commands,
                                PvpPlayerReports& reports, const PvpServerClient& server)
        : uiFrame(uiFrame), views(views), commands(commands), reports(reports), server(server)
    {}

    std::shared_ptr<OpenPvpPlayerActionsCommand> With(PvpLeagueParticipant who, const ScreenAnchor& row);

    Task<> ExecuteAsync() override;

private:
    UIFrame& uiFrame;
    IViewFactory& views;
    CommandsFactory& commands;
    PvpPlayerReports& reports;
    const PvpServerClient& server;
    PvpLeagueParticipant participant;
    ScreenAnchor anchor;
};

} // namespace KV
