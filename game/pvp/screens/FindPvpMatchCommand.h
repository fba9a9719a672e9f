#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"
#include "game/levels/LevelLoader.h"
#include "game/pvp/PvpService.h"
#include "game/pvp/matchmaking/PvpMatchmaker.h"
#include "game/pvp/screens/PvpSearchScreen.h"

namespace KV
{

class CommandsFactory;

/// Leads from the player's vehicles into a duel: search, opponent, arena. While the opponent shows himself, the arena
/// is loaded, and from there the battle goes its own way. Whatever fails, the player is back at his vehicles.
class FindPvpMatchCommand : public IAsyncCommand
{
public:
    FindPvpMatchCommand(UIFrame& uiFrame, PvpService& duels, PvpMatchmaker& matchmaker,
                        const PlayerVehicleDataManager& vehicles, const PvpVersusCardFactory& cards,
                        const PvpServerClient& server, LevelLoader& levels, PvpAnalytics& analytics,
                        CommandsFactory& commands)
        : uiFrame(uiFrame), duels(duels), matchmaker(matchmaker), vehicles(vehicles), cards(cards), server(server),
          levels(levels), analytics(analytics), commands(commands)
    {}

    Task<> ExecuteAsync() override;

private:
    using Search = std::shared_ptr<PvpSearchScreenViewModel>;

    bool CanBegin() const;
    Task<> RunAsync(Search search, Token token);
    Task<PvpMatchPointer> FindMatchAsync(Search search, Token token);
    Task<bool> LoadArenaAsync(Search search, PvpMatchPointer match, Token token);
    Task<> ReturnAsync();

    UIFrame& uiFrame;
    PvpService& duels;
    PvpMatchmaker& matchmaker;
    const PlayerVehicleDataManager& vehicles;
    const PvpVersusCardFactory& cards;
    const PvpServerClient& server;
    LevelLoader& levels;
    PvpAnalytics& analytics;
    CommandsFactory& commands;
    bool hasLeftLevel = false; // for the arena
};

} // namespace KV
