#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"

namespace KV
{

class AnalyticsService;
class PvpLeagueCache;
class PvpScreenViewModel;
class PvpService;

/// Opens the window from which the player goes into duels, or goes back to it.
class OpenPvpCommand : public IAsyncCommand
{
public:
    OpenPvpCommand(UIFrame& uiFrame, const PvpService& duels, PvpLeagueCache& league, AnalyticsService& analytics,
                   PvpScreenViewModel& catalogue)
        : uiFrame(uiFrame), duels(duels), league(league), analytics(analytics), catalogue(catalogue)
    {}

    Task<> ExecuteAsync() override;

private:
    UIFrame& uiFrame;
    const PvpService& duels;
    PvpLeagueCache& league;
    AnalyticsService& analytics;
    PvpScreenViewModel& catalogue;
};

} // namespace KV
