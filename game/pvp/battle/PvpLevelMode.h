/*
 * Makes an arranged duel playable as a kind of level: it holds the match, derives the battle rules
 * from it and the config, and registers the services of the duel.
 */
#pragma once

#include "game/battle/BattleRules.h"
#include "game/common/UsingEngine.h"
#include "game/levels/ILevelMode.h"
#include "game/pvp/PvpConfig.h"
#include "game/pvp/PvpMatch.h"

namespace KV
{

/// A duel that has been arranged, fought by the clock.
class PvpLevelMode : public Living, public ILevelMode
{
public:
    explicit PvpLevelMode(PvpMatchPointer match) : match(std::move(match)) {}

    static BattleRules RulesOf(const PvpConfig& config, const PvpMatchSetup& match);

    LevelModeType Type() const override { return LevelModeType::Pvp; }

    void ConfigureLevel(Builder& level) override;
    void ConfigureGameplay(Builder& battle) override;

private:
    // Dereferenced when the level is configured, so it must not be null.
    PvpMatchPointer match;
};

} // namespace KV
