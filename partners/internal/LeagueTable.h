#pragma once

#include "partners/GameServerData.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Partners
{

constexpr int LeagueTableSize = 999; // players and bots

/// The answer to "pvp_table" for a player who has uploaded a vehicle: everybody in the same shard, and as many bots as
/// it takes to fill the table. `knownVersion` is that of the table which the player has.
std::string WriteLeagueTable(const std::vector<Account>& accounts, const Account& player, std::int64_t knownVersion);

} // namespace Partners
