/*
 * Supplies the fighters of a duel from its match setup alone: the player's vehicle from one half,
 * and from the other a list with exactly one opponent.
 */
#pragma once

#include "game/levels/IBattleParticipants.h"
#include "game/levels/PlayerVehicleFactory.h"
#include "game/levels/opponents/OpponentEntitySetupFactory.h"
#include "game/pvp/PvpMatch.h"

namespace KV
{

/// Both vehicles as they were when the duel was arranged.
class PvpBattleParticipants : public IBattleParticipants
{
public:
    PvpBattleParticipants(const PvpMatchSetup& match, const OpponentEntitySetupFactory& opponents)
        : match(match), opponents(opponents)
    {}

    PlayerVehicleSetup CreatePlayerSetup() override { return PlayerVehicleFactory::CreateSetup(*match.Player); }

    std::vector<OpponentEntitySetup> CreateOpponentSetups() override
    {
        // The player, the opponent and the opponent's build are dereferenced here and above, so
        // the match has to be complete before the level asks for its vehicles.
        const PvpOpponent& opponent = *match.Opponent;
        return {opponents.Create(*opponent.Build, opponent.Difficulty, opponent.Name, opponent.Avatar)};
    }

private:
    const PvpMatchSetup& match;
    const OpponentEntitySetupFactory& opponents;
};

} // namespace KV
