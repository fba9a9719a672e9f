/*
 * Turns the server's JSON answer about a league into the structures that the cache keeps. Reply
 * looks up the members of the answer, where a missing one counts as zero, false or no list, while
 * numbers, flags and texts of a wrong type throw. ReadRow then turns each compact array into a bot
 * or a player, by its length. One unreadable row makes the whole answer fail, so the caller never
 * gets half a table.
 */
#include "game/pvp/server/PvpLeagueTable.h"

#include "engine/data/Json.h"

#include <algorithm>
#include <boost/json/value.hpp>
#include <limits>

namespace KV
{

namespace
{

using Array = boost::json::array;

constexpr std::int64_t MinuteTicks = 60 * Clock::TicksPerSecond;
// The start of 1970 in the ticks used here; added to convert from seconds since 1970.
constexpr std::int64_t UnixEpochTicks = 621'355'968'000'000'000;
constexpr std::int64_t LastUnixSecond = 253'402'300'799; // of the year 9999

// Throws for what isn't a number, and for one that a 64-bit integer can't hold exactly.
std::int64_t ReadLong(const JsonValue& value)
{
    return value.to_number<std::int64_t>();
}

int ReadInt(const JsonValue& value)
{
    using Limits = std::numeric_limits<int>;
    // Held at the limits instead of wrapping: 3,000,000,000 becomes 2,147,483,647.
    return static_cast<int>(std::clamp<std::int64_t>(ReadLong(value), Limits::min(), Limits::max()));
}

std::vector<int> ReadInts(const JsonValue& value)
{
    std::vector<int> numbers;
    // Null stands for an empty list; anything else that isn't an array throws.
    if (value.is_null()) return numbers;
    for (const JsonValue& number : value.as_array())
        numbers.push_back(ReadInt(number));
    return numbers;
}

std::string ReadText(const JsonValue& value)
{
    return std::string(value.as_string());
}

/// The members of a reply may be missing.
class Reply
{
public:
    // as_object() is called for its check alone: it throws unless the root is an object, which
    // Find relies on.
    explicit Reply(const std::string& payload) : tree(ParseTree(payload)) { (void)tree.as_object(); }

    std::int64_t Long(std::string_view key) const
    {
        const JsonValue* value = Find(key);
        return value ? ReadLong(*value) : 0;
    }

    int Int(std::string_view key) const
    {
        const JsonValue* value = Find(key);
        return value ? ReadInt(*value) : 0;
    }

    bool Flag(std::string_view key) const
    {
        const JsonValue* value = Find(key);
        return value && value->as_bool();
    }

    /// Null for what isn't one.
    const Array* List(std::string_view key) const
    {
        const JsonValue* value = Find(key);
        return value ? value->if_array() : nullptr;
    }

private:
    // get_object() doesn't check the type; the constructor has done so.
    const JsonValue* Find(std::string_view key) const { return tree.get_object().if_contains(key); }

    JsonValue tree;
};

/// `at` is the moment in which the server wrote it, in seconds since 1970.
PvpLeagueCacheRow ReadRow(const Array& row, std::int64_t at)
{
    // Three members make a bot: name, avatar and progress. Its Tank stays empty, by which IsBot()
    // knows it.
    if (row.size() == 3) return {.Name = ReadText(row[0]), .Avatar = ReadInt(row[1]), .Progress = ReadInt(row[2])};
    // A player needs at least seven members; at() throws when one is absent. Having passed at(6),
    // the code below can use row[5] unchecked.
    PvpLeagueCacheRow player{.Name = ReadText(row.at(0)),
                             .Avatar = ReadInt(row.at(1)),
                             .Trophies = ReadInt(row.at(2)),
                             .Tank = ReadText(row.at(3)),
                             .Upgrades = ReadInts(row.at(4)),
                             .Username = ReadText(row.at(6))};
    if (const Array* ammo = row[5].if_array())
        for (const JsonValue& projectile : *ammo)
        {
            // Id and step are added in pairs, so the same index in both lists means the same
            // projectile.
            player.AmmoIds.push_back(ReadText(projectile.as_array().at(0)));
            player.AmmoSteps.push_back(ReadInt(projectile.as_array().at(1)));
        }
    if (row.size() > 7)
    {
        // The row tells how many minutes ago the player was active. The upper bound keeps the
        // result from falling before 1970: with `at` 600, 3 minutes give second 420, while 50 are
        // cut to 10 and give second 0.
        const std::int64_t minutes = std::clamp<std::int64_t>(ReadLong(row[7]), 0, at / 60);
        player.LastActiveUtcTicks = UnixEpochTicks + at * Clock::TicksPerSecond - minutes * MinuteTicks;
    }
    return player;
}

} // namespace

// Short names for saved rows. The server's rows have no names and go through ReadRow, so changing
// a name here affects the saved files and not the reading of replies.
void PvpLeagueCacheRow::Mark(Marks<PvpLeagueCacheRow>& marks)
{
    marks[&PvpLeagueCacheRow::Name].Named("n");
    marks[&PvpLeagueCacheRow::Avatar].Named("a");
    marks[&PvpLeagueCacheRow::Trophies].Named("t");
    marks[&PvpLeagueCacheRow::Tank].Named("tank");
    marks[&PvpLeagueCacheRow::Upgrades].Named("u");
    marks[&PvpLeagueCacheRow::AmmoIds].Named("ammo");
    marks[&PvpLeagueCacheRow::AmmoSteps].Named("ammoSteps");
    marks[&PvpLeagueCacheRow::Progress].Named("p");
    marks[&PvpLeagueCacheRow::Username].Named("un");
    marks[&PvpLeagueCacheRow::LastActiveUtcTicks].Named("la");
}

PvpTableReply PvpTableReply::Read(const std::string& payload)
{
    const Reply given(payload);
    PvpTableReply reply;
    // Read before the "same" check, because thresholds may come with an unchanged table too.
    if (const Array* top = given.List("top"))
        for (const JsonValue& threshold : *top)
            reply.TopThresholds.push_back(ReadInt(threshold));
    reply.IsSame = given.Flag("same");
    if (reply.IsSame) return reply;

    reply.Table = {.Shard = given.Long("shard"),
                   .Version = given.Long("ver"),
                   .League = given.Int("lg"),
                   .PvpVersion = given.Int("pv"),
                   .Self = given.Int("self")};
    // Bounded so that the conversion to ticks in ReadRow stays within 64 bits.
    const std::int64_t at = std::clamp<std::int64_t>(given.Long("at"), 0, LastUnixSecond);
    if (const Array* rows = given.List("rows"))
    {
        reply.Table.Rows.reserve(rows->size());
        for (const JsonValue& row : *rows)
            reply.Table.Rows.push_back(ReadRow(row.as_array(), at));
    }
    return reply;
}

} // namespace KV
