#pragma once

#include "game/pvp/leagues/PvpLeagueMotion.h"
#include "game/pvp/leagues/PvpLeagueRoster.h"

namespace KV
{

/// What the table of a league shows: how it stands, or how a duel has changed the player's place in it.
struct PvpLeagueTablePresentation
{
    int LeagueIndex = 0;
    PvpLeagueParticipants Before, After; // with the player at his trophies before the duel, and after it
    bool IsAutomatic = false;            // after a duel
    int LeagueChange = 0;                // above 0 for a promotion, below for a demotion
    LocalizedString TopPlayers;

    bool LeavesLeague() const { return IsAutomatic && LeagueChange != 0; }
};

/// Where the rows of a table are, whatever moves them. Lengths are units of the canvas, places count from 0.
struct PvpLeagueTableGeometry
{
    float RowHeight = 132, Spacing = 12, Padding = 24;
    float ViewHeight = 0;
    int Rows = 0;

    float Stride() const { return RowHeight + Spacing; }

    float ContentHeight() const { return Stride() * static_cast<float>(Rows) + 2 * Padding - Spacing; }

    /// The top of a row below the top of the content.
    float TopOf(float place) const { return Padding + Stride() * place; }

    /// How far the content is scrolled when a place stands in the middle, or as near to it as it gets.
    float CenterOn(float place) const;

    /// So many rows are enough to fill the view at any offset.
    int PoolSize() const;

    /// The place of the first of them.
    int FirstPlace(float offset) const;

    /// Whose row stands at a place: the others close up behind the player and make room ahead of him. `gap` is the
    /// place that is kept free for him at this moment, `own` the one that he has in the list.
    static int ParticipantAt(int place, int gap, int own);
};

/// The player's row at one moment of its way. `share` is the passed part of the presentation's duration.
struct PvpLeaguePlayerMoment
{
    float Place = 0;
    float Exit = 0; // how far it has left the table for another league, 0 to 1
    PvpLeagueMotion Motion{.Movement = 1, .Finished = true};
    bool IsFlying = false; // over everything
    int Trophies = 0;

    static PvpLeaguePlayerMoment At(const PvpLeagueTablePresentation& table, const PvpLeaderboardConfig& config,
                                    float share);
};

/// Seconds of the player's way.
float DurationOf(const PvpLeagueTablePresentation& table, const PvpLeaderboardConfig& config);

} // namespace KV
