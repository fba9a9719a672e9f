/*
 * Builds the league table of one shard as JSON: a row for each of its accounts, then computed bots
 * up to LeagueTableSize. Nothing about the bots is stored, because their names and numbers come
 * from a random generator seeded with shard and place. A checksum of the rows serves as the
 * version, and a caller who already has that version gets a short reply without rows.
 */
#include "partners/internal/LeagueTable.h"

#include "engine/core/Clock.h"
#include "engine/core/Encoding.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"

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

// TopThresholds needs at least 100: for the best percent, 100 * 1 / 100 - 1 is index 0, while 99
// players would give 0 - 1, which wraps around.
constexpr std::size_t EnoughPlayers = 100;
constexpr std::int64_t MinuteTicks = 60 * Clock::TicksPerSecond;
constexpr std::int64_t UnixSeconds = 719'162LL * 86'400; // 1970-01-01, counted from 0001-01-01

// The words are picked by index, so a change to the order or length of these three lists renames
// bots and thereby changes table versions.
constexpr std::array<std::string_view, 32> FirstHalves = {
    "Iron",  "Rusty", "Mad",   "Silent", "Lucky", "Steel", "Grim",  "Sandy", "Red",   "Old",  "Night",
    "Storm", "Frost", "Wild",  "Lone",   "Heavy", "Dusty", "Swift", "Stone", "Mossy", "Blue", "Angry",
    "Slow",  "Clay",  "Thorn", "Copper", "Foggy", "Brave", "Salty", "Tiny",  "Ash",   "Gold"};
constexpr std::array<std::string_view, 32> SecondHalves = {
    "Badger", "Mortar", "Wolf",   "Loader", "Boar",  "Turtle", "Hammer", "Falcon", "Miner", "Rhino", "Anvil",
    "Otter",  "Barrel", "Viper",  "Mole",   "Crow",  "Kettle", "Bear",   "Turret", "Fox",   "Hound", "Cannon",
    "Goat",   "Marmot", "Beetle", "Raven",  "Major", "Lynx",   "Bolt",   "Hornet", "Yak",   "Pilot"};

constexpr std::array<std::string_view, 64> People = {
    "Anna",  "Jonas",  "Mia",   "Pavel",  "Yuki",   "Leon",   "Sofia", "Mateo",  "Олег",   "さくら", "민준",
    "小雨",  "Chloé",  "Björn", "Ewa",    "Tariq",  "Zeynep", "Kofi",  "Lars",   "Ines",   "Hugo",   "Nadia",
    "Tomás", "Λένα",   "Ravi",  "Aino",   "Marek",  "Lucía",  "Emre",  "Freya",  "Dmitri", "Gábor",  "Amélie",
    "Jan",   "Thiago", "Noor",  "Sven",   "Катя",   "Ли",     "Bruno", "Elif",   "Oskar",  "Priya",  "Rosa",
    "Finn",  "Zofia",  "Nico",  "Leila",  "たろう", "지우",   "阿明",  "Matteo", "Ida",    "Sam",    "Ondřej",
    "Greta", "Ivo",    "Mila",  "Rafael", "Juno",   "Kai",    "Wanda", "Théo",   "Minh"};

template <std::size_t Count>
std::string_view PickAny(const std::array<std::string_view, Count>& words, Random& random)
{
    return words[static_cast<std::size_t>(random.Range(0, Count))];
}

/// As players call themselves: each in his own way.
std::string DrawName(Random& random)
{
    // All words and the number are drawn before the form is chosen, even those it leaves out. So
    // each name takes the same five draws, in a fixed order.
    const std::string_view first = PickAny(FirstHalves, random), second = PickAny(SecondHalves, random),
                           person = PickAny(People, random);
    const int number = random.Range(2, 10); // two digits can be a code of extremists, or coarse
    switch (random.Range(0, 8))
    {
    case 0:
        return fmt::format("{}{}", first, second);
    case 1:
        return fmt::format("{} {}", first, second);
    case 2:
        return ToLower(fmt::format("{}_{}", first, second));
    case 3:
        return fmt::format("{}{}", second, number);
    case 4:
        return ToLower(fmt::format("{}{}{}", first, second, number));
    case 5:
        return fmt::format("{}_{}", person, number);
    case 6:
        return fmt::format("{} {}", person, number);
    default:
        return std::string(person);
    }
}

/// The same bot for the same place, for ever.
json::array Bot(std::int64_t shard, std::size_t place)
{
    // Places stay below 1000, so no two shards share a seed: shard 3 ends at 3998, and shard 4
    // begins at 4000. A larger table needs a larger factor.
    Random random(static_cast<std::uint64_t>(shard) * 1000 + place);
    const std::string name = DrawName(random);
    const int avatar = random.Range(0, 1000);
    return {name, avatar, random.Range(0, 1001)};
}

// Readers go by position, so the order of the fields is part of the format. The account must have
// a snapshot.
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
    // Widened before adding, so the sum can't wrap. The version is at least 1, and a known version
    // of 0 never matches.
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
    // With 250 players, 1 percent gives 250 * 1 / 100 - 1 = 1, the second best, and 100 percent
    // gives 249, the last.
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
    // A fixed order keeps the version independent of the order of `accounts`.
    std::ranges::sort(players, {}, &Account::User);

    json::array rows;
    for (const Account* account : players)
        rows.push_back(Row(*account));
    // Bots start at the place after the last player: with 3 players they fill 3 to 998. A newcomer
    // displaces the first bot and leaves the others as they were.
    for (std::size_t place = rows.size(); place < LeagueTableSize; place++)
        rows.push_back(Bot(player.Shard, place));

    // Taken before the minutes since each player was last seen are added; otherwise the version
    // would change as time passes.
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
    // Compares addresses, so `player` must be an element of `accounts` and not a copy.
    reply["self"] = std::ranges::find(players, &player) - players.begin();
    reply["rows"] = std::move(rows);
    return json::serialize(reply);
}

} // namespace Partners
