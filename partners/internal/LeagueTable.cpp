#include "partners/internal/LeagueTable.h"

#include "engine/core/Clock.h"
#include "engine/core/Encoding.h"
#include "engine/core/Random.h"

#include <algorithm>
#include <array>
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>
#include <boost/json/serialize.hpp>
#include <fmt/format.h>

using namespace Engine;
namespace json = boost::json;

namespace Partners
{

namespace
{

constexpr std::size_t EnoughPlayers = 100;
constexpr std::int64_t MinuteTicks = 60 * Clock::TicksPerSecond;
constexpr std::int64_t UnixSeconds = 719'162LL * 86'400; // 1970-01-01, counted from 0001-01-01

constexpr std::array<std::string_view, 32> FirstHalves = {
    "Iron",  "Rusty", "Mad",   "Silent", "Lucky", "Steel", "Grim",  "Sandy", "Red",   "Old",  "Night",
    "Storm", "Frost", "Wild",  "Lone",   "Heavy", "Dusty", "Swift", "Stone", "Smoky", "Blue", "Angry",
    "Slow",  "Clay",  "Thorn", "Copper", "Ghost", "Brave", "Salty", "Tiny",  "Ash",   "Gold"};
constexpr std::array<std::string_view, 32> SecondHalves = {
    "Badger", "Mortar", "Wolf",   "Gunner", "Boar",  "Turtle", "Hammer", "Falcon", "Miner", "Rhino", "Anvil",
    "Otter",  "Barrel", "Viper",  "Mole",   "Crow",  "Tinker", "Bear",   "Turret", "Fox",   "Hound", "Cannon",
    "Goat",   "Digger", "Beetle", "Raven",  "Major", "Lynx",   "Bolt",   "Hornet", "Yak",   "Pilot"};

/// The same bot for the same place, for ever.
json::array Bot(std::int64_t shard, std::size_t place)
{
    Random random(static_cast<std::uint64_t>(shard) * 1000 + place);
    std::string name(FirstHalves[static_cast<std::size_t>(random.Range(0, FirstHalves.size()))]);
    name += SecondHalves[static_cast<std::size_t>(random.Range(0, SecondHalves.size()))];
    if (random.Value() < 0.4f) name += fmt::to_string(random.Range(1, 100));
    return {name, random.Range(0, 1000), random.Range(0, 1001)};
}

json::array Row(const Account& account)
{
    const PlayerSnapshot& shown = *account.Snapshot;
    json::array ammo;
    for (const auto& [id, step] : shown.Ammo)
        ammo.push_back(json::array{id, step});
    return {shown.Name,
            shown.Avatar,
            shown.Trophies,
            shown.Tank,
            json::array(shown.Upgrades.begin(), shown.Upgrades.end()),
            std::move(ammo),
            account.User};
}

/// Changes with the rows.
std::int64_t VersionOf(const json::array& rows)
{
    return 1 + std::int64_t(Crc32(json::serialize(rows)));
}

/// The trophies that reach the best 1, 2 … 100 percent of all players; nothing while few are known.
std::vector<int> TopThresholds(const std::vector<Account>& accounts)
{
    std::vector<int> trophies;
    for (const Account& account : accounts)
        if (account.Snapshot) trophies.push_back(account.Snapshot->Trophies);
    if (trophies.size() < EnoughPlayers) return {};
    std::ranges::sort(trophies, std::greater());
    std::vector<int> thresholds;
    for (std::size_t percent = 1; percent <= 100; percent++)
        thresholds.push_back(trophies[trophies.size() * percent / 100 - 1]);
    return thresholds;
}

} // namespace

std::string WriteLeagueTable(const std::vector<Account>& accounts, const Account& player, std::int64_t knownVersion)
{
    json::object reply;
    if (const std::vector<int> top = TopThresholds(accounts); !top.empty())
        reply["top"] = json::array(top.begin(), top.end());

    std::vector<const Account*> players;
    for (const Account& account : accounts)
        if (account.Shard == player.Shard) players.push_back(&account);
    std::ranges::sort(players, {}, &Account::User);

    json::array rows;
    for (const Account* account : players)
        rows.push_back(Row(*account));
    for (std::size_t place = rows.size(); place < LeagueTableSize; place++)
        rows.push_back(Bot(player.Shard, place));

    const std::int64_t version = VersionOf(rows), now = Clock::Current().UtcTicks();
    reply["same"] = version == knownVersion;
    if (version == knownVersion) return json::serialize(reply);
    for (std::size_t i = 0; i < players.size(); i++)
        rows[i].as_array().push_back(std::max<std::int64_t>(0, now - players[i]->LastSeen) / MinuteTicks);
    reply["at"] = now / Clock::TicksPerSecond - UnixSeconds;
    reply["lg"] = player.Snapshot->League;
    reply["shard"] = player.Shard;
    reply["ver"] = version;
    reply["pv"] = player.Snapshot->PvpVersion;
    reply["self"] = std::ranges::find(players, &player) - players.begin();
    reply["rows"] = std::move(rows);
    return json::serialize(reply);
}

} // namespace Partners
