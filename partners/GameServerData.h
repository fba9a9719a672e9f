#pragma once

#include "engine/data/Marks.h"

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Partners
{

/// What a player shows to others, as the game uploads it.
struct PlayerSnapshot
{
    std::string Name, Tank, AppVersion;
    int Avatar = 0, Trophies = 0, League = 0, Level = 0;
    std::vector<int> Upgrades; // stars and step
    std::vector<std::pair<std::string, int>> Ammo;
    int Matches = 0, Wins = 0, Losses = 0, Forfeits = 0;
    int PvpVersion = 0;
    std::int64_t SpentCents = 0;
    int Interstitials = 0, Rewarded = 0;
    bool Development = false;

    /// Throws when a value is none that a game would send.
    void OnRead() const;

    static void Mark(Engine::Marks<PlayerSnapshot>& marks);

    BOOST_DESCRIBE_CLASS(PlayerSnapshot, (),
                         (Name, Avatar, Trophies, League, Tank, Upgrades, Ammo, Matches, Wins, Losses, Forfeits,
                          Development, PvpVersion, AppVersion, Level, SpentCents, Interstitials, Rewarded),
                         (), ())
};

/// The first shard for players who may meet: those of one league, one version and one kind of build.
std::int64_t FirstShardOf(const PlayerSnapshot& snapshot);

/// From there to the next one for the same players.
constexpr std::int64_t ShardStep = std::int64_t(1) << 40;

struct Account
{
    std::string Secret; // its hash: who steals the file can't sign in with it
    std::string User;
    std::int64_t LastSeen = 0; // UTC ticks
    std::optional<PlayerSnapshot> Snapshot;
    std::int64_t Shard = 0; // in whose table he stands; 0 before the first upload

    /// Throws for one that nobody could use: its player gets another one.
    void OnRead() const;

    BOOST_DESCRIBE_CLASS(Account, (), (Secret, User, LastSeen, Snapshot, Shard), (), ())
};

struct PlayerReport
{
    std::string By, About; // user names

    bool operator==(const PlayerReport&) const = default;
    BOOST_DESCRIBE_CLASS(PlayerReport, (), (By, About), (), ())
};

/// All that the game server remembers.
struct GameServerData
{
    std::vector<Account> Accounts;
    std::vector<PlayerReport> Reports;

    BOOST_DESCRIBE_CLASS(GameServerData, (), (Accounts, Reports), (), ())
};

} // namespace Partners
