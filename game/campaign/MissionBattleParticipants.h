/*
 * Supplies both sides of a campaign battle: the player's setup comes straight from its factory,
 * the opponents' setups are put together from the level's pools and the spawn points.
 */
#pragma once

#include "game/campaign/MissionLevelMode.h"
#include "game/levels/IBattleParticipants.h"
#include "game/levels/PlayerVehicleFactory.h"
#include "game/levels/opponents/MissionDifficultyService.h"
#include "game/levels/opponents/OpponentEntitySetupFactory.h"

namespace KV
{

/// The player's vehicle against somebody of each pool of the level, as far as there is room for them.
class MissionBattleParticipants : public IBattleParticipants
{
public:
    MissionBattleParticipants(const MissionLevelMode& level, const LevelConfigurator& places,
                              const PlayerVehicleFactory& player, const OpponentEntitySetupFactory& opponents,
                              const MissionDifficultyService& difficulty)
        : level(level), places(places), player(player), opponents(opponents), difficulty(difficulty)
    {}

    // Nothing is cached, so each call asks the factory again.
    PlayerVehicleSetup CreatePlayerSetup() override { return player.CreateSetup(); }

    std::vector<OpponentEntitySetup> CreateOpponentSetups() override;

private:
    // These are references, not owned: the level, its places and the services must outlive this
    // object.
    const MissionLevelMode& level;
    const LevelConfigurator& places;
    const PlayerVehicleFactory& player;
    const OpponentEntitySetupFactory& opponents;
    const MissionDifficultyService& difficulty;
};

} // namespace KV
