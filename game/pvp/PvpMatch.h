#pragma once

#include "game/core/AvatarConfig.h"
#include "game/levels/LevelsConfig.h"
#include "game/levels/bots/BotDifficultyConfig.h"
#include "game/meta/vehicles/VehicleBuild.h"

namespace KV
{

/// Another player's vehicle, or one that could be, with a bot at the controls.
struct PvpOpponent
{
    // Where he comes from, as analytics calls it.
    static constexpr std::string_view League = "league";        // a real player's upload
    static constexpr std::string_view LeagueBot = "league_bot"; // a bot of the server's, with a vehicle made here
    static constexpr std::string_view Generated = "generated";  // all made here

    std::string Name;
    std::shared_ptr<AvatarConfig> Avatar;
    int Trophies = 0;
    VehicleBuildPointer Build;
    std::shared_ptr<BotDifficultyConfig> Difficulty;
    int DifficultyTier = 0;
    std::string_view Source;
};

using PvpOpponentPointer = std::shared_ptr<const PvpOpponent>;

/// A duel that has been arranged.
struct PvpMatchSetup
{
    std::string Id;
    VehicleBuildPointer Player;
    PvpOpponentPointer Opponent;
    std::shared_ptr<LevelConfig> Map;
    bool PlayerStarts = false;
    float Difficulty = 0; // the player's, when it was found
};

using PvpMatchPointer = std::shared_ptr<const PvpMatchSetup>;

} // namespace KV
