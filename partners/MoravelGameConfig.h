#pragma once

#include "engine/data/Marks.h"

#include <string>

namespace Partners
{

/// The documents with which the publisher changes the balance of the game from afar, as text. An empty one changes
/// nothing.
struct MoravelGameConfig
{
    std::string Game, Shooting, Wind, Ads, Revive, RateUs;
    std::string OpponentProgression, LevelsProgression, BotDifficulty;
    std::string PlayerProgression, PlayerMeta, VehicleMeta, ProjectileMeta;
    std::string FreeHardOffer, AdFreePassOffer;
    std::string VoxelGI, Tutorials, Pvp, OpponentPools, ServerTime, Emoji;
    std::string ProjectileCards, Chests, DailyChests;

    BOOST_DESCRIBE_CLASS(MoravelGameConfig, (),
                         (Game, Shooting, Wind, Ads, Revive, RateUs, OpponentProgression, LevelsProgression,
                          BotDifficulty, PlayerProgression, PlayerMeta, VehicleMeta, ProjectileMeta, FreeHardOffer,
                          AdFreePassOffer, VoxelGI, Tutorials, Pvp, OpponentPools, ServerTime, Emoji, ProjectileCards,
                          Chests, DailyChests),
                         (), ())
};

} // namespace Partners
