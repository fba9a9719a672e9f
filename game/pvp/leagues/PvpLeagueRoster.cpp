/*
 * Builds the rows of a league's table, highest trophies first, with the player put in at the
 * number asked for. Rows come from the server's cache if it has the league, and are otherwise made
 * up. Made-up ones are drawn from a generator seeded by league, row and the saved seed, so that
 * building them again gives the same people. Only the revision shifts the trophies of some.
 */
#include "game/pvp/leagues/PvpLeagueRoster.h"

#include "game/core/clock/TrustedClock.h"

#include <limits>

namespace KV
{

namespace
{

constexpr int Most = std::numeric_limits<int>::max();

/// Neighbours get numbers that have nothing in common. It wraps around.
Random RandomOf(int league, int row, int leagueSeed)
{
    // Unsigned, so that overflow and the negative rows used for missing avatars are well defined.
    // Without the seed, league 1 gives 100003 for row 0 and 107922 for row 1.
    return Random(static_cast<std::uint32_t>(league) * 100'003U + static_cast<std::uint32_t>(row) * 7919U +
                  static_cast<std::uint32_t>(leagueSeed));
}

int RandomNumber(Random& random)
{
    return random.Range(0, Most);
}

int ShiftOf(int revision, int row)
{
    // Repeats after six revisions, and neighbouring rows are one step apart. Row 3 gets 0 at
    // revision 4 (7 % 6 = 1) and 1 at revision 5. The sum is 64 bits wide and must not be
    // negative, or the index would be too.
    constexpr int shifts[] = {-1, 0, 1, 2, 1, 0};
    return shifts[(static_cast<std::int64_t>(revision) + row) % 6];
}

} // namespace

int PvpLeagueRoster::GetTrophies(int league, const PvpLeagueCacheRow& row) const
{
    if (!row.IsBot()) return row.Trophies;
    // Progress is in thousandths of the league's width: 250 in a league 200 wide that starts at
    // 1000 gives 1050. The clamp keeps a bot above the threshold and below the next league; the
    // inner max keeps its bounds in order for a very narrow league.
    const int range = leagues.IsLast(league) ? config.LastLeagueTrophyRange : leagues.GetWidth(league);
    const double above = RoundHalfAway(static_cast<double>(range) * row.Progress / 1000);
    return SaturatingAdd(leagues[league].TrophyThreshold, std::clamp(ToInt32(above), 1, std::max(1, range - 1)));
}

int PvpLeagueRoster::PlayerIndex(const PvpLeagueParticipants& rows)
{
    const auto found = std::ranges::find_if(rows, &PvpLeagueParticipant::IsPlayer);
    return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

PvpLeagueParticipants PvpLeagueRoster::Build(int league, int revision, int trophies) const
{
    const std::optional<PvpLeagueRows> known = table.TryGetRows(league);
    PvpLeagueParticipants rows =
        known ? CreateServerParticipants(*known, league) : CreateGeneratedParticipants(league, revision);
    // Equal trophies are ordered by Id, since the sort by itself promises no order for them and
    // rows could swap between two builds.
    std::ranges::sort(rows, [](const PvpLeagueParticipant& a, const PvpLeagueParticipant& b) {
        return a.Trophies != b.Trophies ? a.Trophies > b.Trophies : a.Id < b.Id;
    });
    // The first row that has no more than the player makes way for him. With 50, 40, 40, 30 and 40
    // of his own he gets index 1; if nobody has as few, he goes to the end.
    const auto place = std::ranges::find_if(rows, [&](const auto& row) { return row.Trophies <= trophies; });
    // Id is left at its default, which marks the row as the player's. The others count from 0.
    rows.insert(place,
                {.Trophies = trophies, .Name = profile.Name().Value(), .Avatar = SpriteOf(profile.Avatar().Value())});
    return rows;
}

PvpLeagueParticipants PvpLeagueRoster::CreateServerParticipants(const PvpLeagueRows& rows, int league) const
{
    const std::int64_t onlineSince = (clock.UtcNow() - config.OnlineWindow()).time_since_epoch().count();
    PvpLeagueParticipants participants;
    // One more than needed here, for the player whom Build inserts.
    participants.reserve(rows.Rows.size() + 1);
    for (int i = 0; i < std::ssize(rows.Rows); i++)
    {
        // The server's row of the player is left out, because Build adds him with the trophies it
        // was given and his present profile.
        if (i == rows.Self) continue;
        const PvpLeagueCacheRow& row = rows.Rows[static_cast<std::size_t>(i)];
        std::shared_ptr<Sprite> avatar =
            row.IsBot() ? PickAvatar(row.Avatar) : SpriteOf(avatars.GetByNumber(row.Avatar));
        if (!avatar)
        {
            // Rows from -1 downwards keep these draws apart from those of made-up players, and the
            // substitute stays the same in every build.
            Random random = RandomOf(league, -1 - i, duels.Data().LeagueSeed);
            avatar = PickAvatar(RandomNumber(random));
        }
        participants.push_back({.Id = i,
                                .Trophies = GetTrophies(league, row),
                                .Name = row.Name,
                                .Username = row.Username,
                                .Avatar = std::move(avatar),
                                .IsOnline = row.LastActiveUtcTicks > onlineSince});
    }
    return participants;
}

/// Most stand in the lower half of the league.
PvpLeagueParticipants PvpLeagueRoster::CreateGeneratedParticipants(int league, int revision) const
{
    const int least = leagues[league].TrophyThreshold;
    const int most = leagues.IsLast(league) ? SaturatingAdd(least, config.LastLeagueTrophyRange)
                                            : leagues[league + 1].TrophyThreshold - 1;
    // Both ends count: from 1000 to 1199 the span is 200.
    const double span = static_cast<double>(most) - least + 1;
    const std::vector<std::string>* names = matchmaking.Names ? &matchmaking.Names->Names : nullptr;
    PvpLeagueParticipants participants;
    participants.reserve(static_cast<std::size_t>(config.GeneratedTableSize));
    // One short of the table's size, as the player completes it.
    for (int i = 0; i < config.GeneratedTableSize - 1; i++)
    {
        // The order of the draws is part of the result. A draw added or moved would change the
        // people in every made-up table.
        Random random = RandomOf(league, i, duels.Data().LeagueSeed);
        const double middle = (random.Double() + random.Double()) / 2;
        const auto name = static_cast<std::size_t>(RandomNumber(random));
        const int avatar = RandomNumber(random);
        const bool isMoving = random.Range(0, 100) < config.MovingParticipantsPercent;
        // The mean of two draws gathers around the middle, and the power pulls it down: 0.5
        // becomes about 0.39, which is 78 of a span of 200. The shift may lead out of the league,
        // hence the clamp below.
        const std::int64_t trophies =
            least + static_cast<std::int64_t>(std::pow(middle, 1.35) * span) + (isMoving ? ShiftOf(revision, i) : 0);
        participants.push_back({.Id = i,
                                .Trophies = static_cast<int>(std::clamp<std::int64_t>(trophies, least, most)),
                                .Name = names && !names->empty() ? (*names)[name % names->size()] : "",
                                .Avatar = PickAvatar(avatar)});
    }
    return participants;
}

std::shared_ptr<Sprite> PvpLeagueRoster::PickAvatar(int number) const
{
    return SpriteOf(avatars.GetRandomPickByNumber(number));
}

} // namespace KV
