#pragma once

#include "engine/data/TypeOf.h"

#include <optional>
#include <string>

namespace KV
{

struct PlayerProfileSaveData
{
    std::optional<std::string> Name; // that the player gave himself
    std::string GeneratedName;       // kept for life
    std::string AvatarId;
    std::optional<int> AvatarNumber; // older saves have none
    int Wins = 0, Losses = 0;
    int CurrentWinStreak = 0, LongestWinStreak = 0;
    int Shots = 0, Hits = 0;
};
BOOST_DESCRIBE_STRUCT(PlayerProfileSaveData, (),
                      (Name, GeneratedName, AvatarId, AvatarNumber, Wins, Losses, CurrentWinStreak, LongestWinStreak,
                       Shots, Hits))

} // namespace KV
