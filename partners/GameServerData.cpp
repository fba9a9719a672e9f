/*
 * Checks snapshots and accounts, gives the snapshot's fields their short names in JSON, and
 * computes the first shard from a snapshot. The checks carry the arithmetic: with a league from 0
 * to 99 and a version that isn't negative, each league, version and kind of build has a number of
 * its own.
 */
#include "partners/GameServerData.h"

#include "engine/core/Errors.h"
#include "engine/core/Text.h"

#include <algorithm>

using namespace Engine;

namespace Partners
{

namespace
{

// Part of the stored shard numbers: with another value most of them no longer fit, and the server
// places those players anew when it starts.
constexpr int MostLeagues = 100;

bool IsName(const std::string& text)
{
    return !text.empty() && text.size() <= 100 && !HasControlCharacters(text);
}

} // namespace

void PlayerSnapshot::OnRead() const
{
    const auto isCount = [](auto number) { return number >= 0; };
    // The list widens the numbers to 64 bits, so that SpentCents can be checked together with the
    // ints.
    const bool hasCounts = std::ranges::all_of(
        std::initializer_list<std::int64_t>{Avatar, Trophies, League, Level, Matches, Wins, Losses, Forfeits,
                                            PvpVersion, SpentCents, Interstitials, Rewarded},
        isCount);
    const bool hasAmmo = Ammo.size() <= 32 && std::ranges::all_of(Ammo, [&](const auto& entry) {
                             return IsName(entry.first) && isCount(entry.second);
                         });
    if (!IsName(Name) || !IsName(Tank) || AppVersion.size() > 100 || !hasCounts || !hasAmmo || League >= MostLeagues ||
        Upgrades.size() != 2 || !std::ranges::all_of(Upgrades, isCount))
        throw InvalidDataError("This is no snapshot of a player.");
}

void PlayerSnapshot::Mark(Marks<PlayerSnapshot>& marks)
{
    marks[&PlayerSnapshot::Name].Named("n");
    marks[&PlayerSnapshot::Avatar].Named("a");
    marks[&PlayerSnapshot::Trophies].Named("t");
    marks[&PlayerSnapshot::League].Named("lg");
    marks[&PlayerSnapshot::Tank].Named("tank");
    marks[&PlayerSnapshot::Upgrades].Named("u");
    marks[&PlayerSnapshot::Ammo].Named("ammo");
    marks[&PlayerSnapshot::Matches].Named("m");
    marks[&PlayerSnapshot::Wins].Named("w");
    marks[&PlayerSnapshot::Losses].Named("l");
    marks[&PlayerSnapshot::Forfeits].Named("f");
    marks[&PlayerSnapshot::Development].Named("dev");
    marks[&PlayerSnapshot::PvpVersion].Named("pv");
    marks[&PlayerSnapshot::AppVersion].Named("app");
    marks[&PlayerSnapshot::Level].Named("lvl");
    marks[&PlayerSnapshot::SpentCents].Named("spent");
    marks[&PlayerSnapshot::Interstitials].Named("inter");
    marks[&PlayerSnapshot::Rewarded].Named("rewarded");
}

void Account::OnRead() const
{
    if (User.empty()) throw InvalidDataError("An account needs the name of its user.");
}

// League 2, version 3 and a release build give 1 + 2 + 100 * 6 = 603; a development build gives
// 703. The 1 keeps 0 free for "no shard yet". Even the highest version stays below ShardStep, so
// the server can get this number back as a remainder.
std::int64_t FirstShardOf(const PlayerSnapshot& snapshot)
{
    return 1 + snapshot.League + MostLeagues * (2 * std::int64_t(snapshot.PvpVersion) + snapshot.Development);
}

} // namespace Partners
