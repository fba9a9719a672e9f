#pragma once

#include "game/levels/IBattleParticipants.h"
#include "game/levels/PlayerVehicleFactory.h"

namespace KV
{

/// The player's vehicle against one opponent.
class MissionBattleParticipants : public IBattleParticipants
{
public:
    explicit MissionBattleParticipants(const PlayerVehicleFactory& player) : player(player) {}

    PlayerVehicleSetup CreatePlayerSetup() override { return player.CreateSetup(); }

    std::vector<OpponentEntitySetup> CreateOpponentSetups() override;

private:
    const PlayerVehicleFactory& player;
};

} // namespace KV
