#pragma once

#include "game/combat/level/SpawnPoint.h"

namespace KV
{

/// A level's places for those who fight there.
class LevelConfigurator : public Component
{
public:
    const Ref<SpawnPoint>& PlayerSpawn() const { return playerSpawn; }

    /// In the order in which opponents come.
    const std::vector<Ref<SpawnPoint>>& OpponentSpawns() const { return opponentSpawns; }

private:
    Ref<SpawnPoint> playerSpawn;
    std::vector<Ref<SpawnPoint>> opponentSpawns;

    BOOST_DESCRIBE_CLASS(LevelConfigurator, (Component), (), (), (playerSpawn, opponentSpawns))
};

} // namespace KV
