#pragma once

#include "game/core/AvatarConfig.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/pvp/leagues/PvpLeaderboardConfig.h"
#include "game/pvp/matchmaking/PvpMatchmakingConfig.h"
#include "game/pvp/server/PvpLeagueCache.h"

namespace KV
{

/// A row of a league's table.
struct PvpLeagueParticipant
{
    static constexpr int Player = -1;

    int Id = Player;
    int Trophies = 0;
    std::string Name;
    std::string Username; // of a real player, at the server
    std::shared_ptr<Sprite> Avatar;
    bool IsOnline = false;

    bool IsPlayer() const { return Id == Player; }

    bool operator==(const PvpLeagueParticipant&) const = default;
};

using PvpLeagueParticipants = std::vector<PvpLeagueParticipant>;

/// Fills the tables of leagues: with what the server has shown, or else with a thousand made-up players, who are the
/// same each time and gain or lose a little from one revision to the next.
class PvpLeagueRoster
{
public:
    PvpLeagueRoster(const PvpLeaguesConfig& leagues, const PvpLeaderboardConfig& config,
                    const PvpMatchmakingConfig& matchmaking, const AvatarsConfig& avatars,
                    const PlayerProfileDataManager& profile, const PvpDataManager& duels, const PvpLeagueCache& table,
                    const TrustedClock& clock)
        : leagues(leagues), config(config), matchmaking(matchmaking), avatars(avatars), profile(profile), duels(duels),
          table(table), clock(clock)
    {}

    /// The table with the player at so many trophies; whoever has as many ranks below him.
    PvpLeagueParticipants Build(int league, int revision, int trophies) const;

    /// A player has as many as he has said; a bot stands somewhere within the league.
    int GetTrophies(int league, const PvpLeagueCacheRow& row) const;

    /// -1 when he isn't there.
    static int PlayerIndex(const PvpLeagueParticipants& rows);

private:
    PvpLeagueParticipants CreateServerParticipants(const PvpLeagueRows& rows, int league) const;
    PvpLeagueParticipants CreateGeneratedParticipants(int league, int revision) const;
    std::shared_ptr<Sprite> PickAvatar(int number) const;

    const PvpLeaguesConfig& leagues;
    const PvpLeaderboardConfig& config;
    const PvpMatchmakingConfig& matchmaking;
    const AvatarsConfig& avatars;
    const PlayerProfileDataManager& profile;
    const PvpDataManager& duels;
    const PvpLeagueCache& table;
    const TrustedClock& clock;
};

} // namespace KV
