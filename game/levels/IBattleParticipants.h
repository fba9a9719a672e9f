#pragma once

#include "game/battle/OpponentEntitySetup.h"
#include "game/levels/PlayerVehicleSetup.h"

#include <vector>

namespace KV
{

/// Decides who fights in a level.
class IBattleParticipants
{
public:
    virtual ~IBattleParticipants() = default;

    /// From what the player has and has chosen right now.
    virtual PlayerVehicleSetup CreatePlayerSetup() = 0;

    /// One for each opponent, in the order of the level's places.
    virtual std::vector<OpponentEntitySetup> CreateOpponentSetups() = 0;
};

} // namespace KV
