#pragma once

#include "game/common/UsingEngine.h"
#include "game/levels/ILevelMode.h"
#include "game/levels/opponents/OpponentPoolConfig.h"
#include "game/levels/opponents/OpponentProgressionConfig.h"

#include <vector>

namespace KV
{

class LevelConfigurator;

/// A level of the campaign: the player against those who stand in its places, without any clock.
class MissionLevelMode : public Living, public ILevelMode
{
public:
    using Pools = std::vector<std::shared_ptr<OpponentPoolConfig>>;

    MissionLevelMode(int levelNumber, Pools opponentPools, const OpponentProgressionProfile& opponentProfile)
        : levelNumber(levelNumber), opponentPools(std::move(opponentPools)), opponentProfile(opponentProfile)
    {}

    LevelModeType Type() const override { return LevelModeType::Mission; }

    /// From 1.
    int LevelNumber() const { return levelNumber; }

    /// One for each opponent.
    const Pools& OpponentPools() const { return opponentPools; }

    /// The same without those for whom a level has no place.
    Pools OpponentPoolsIn(const LevelConfigurator& places) const;

    const OpponentProgressionProfile& OpponentProfile() const { return opponentProfile; }

    void ConfigureLevel(Builder& level) override;
    void ConfigureGameplay(Builder& battle) override;

private:
    int levelNumber;
    Pools opponentPools;
    OpponentProgressionProfile opponentProfile;
};

} // namespace KV
