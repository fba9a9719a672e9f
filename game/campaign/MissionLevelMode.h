#pragma once

#include "game/common/UsingEngine.h"
#include "game/levels/ILevelMode.h"

#include <optional>
#include <string>

namespace KV
{

/// A level of the campaign: the player against those who stand in its places, without any clock.
class MissionLevelMode : public Living, public ILevelMode
{
public:
    explicit MissionLevelMode(int levelNumber) : levelNumber(levelNumber) {}

    LevelModeType Type() const override { return LevelModeType::Mission; }

    /// From 1.
    int LevelNumber() const { return levelNumber; }

    void ConfigureLevel(Builder& level) override;
    void ConfigureGameplay(Builder& battle) override;

private:
    int levelNumber;
};

} // namespace KV
