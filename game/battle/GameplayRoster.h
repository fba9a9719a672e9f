#pragma once

#include "game/battle/VehicleScope.h"

namespace KV
{

/// Who takes part in a battle.
class GameplayRoster
{
public:
    GameplayRoster(Ref<VehicleScope> player, std::vector<Ref<GameEntityScope>> opponents);

    const Ref<VehicleScope>& Player() const { return player; }

    const std::vector<Ref<GameEntityScope>>& Opponents() const { return opponents; }

    /// The player first.
    const std::vector<Ref<GameEntityScope>>& Entities() const { return entities; }

private:
    Ref<VehicleScope> player;
    std::vector<Ref<GameEntityScope>> opponents, entities;
};

} // namespace KV
