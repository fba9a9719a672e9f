/*
 * Works out where the rows of a league's table stand and where the player's row is at a given
 * share of its way. The geometry methods turn places into lengths and back. At finds the player
 * before and after the duel, picks either the exit to another league or the move within the table,
 * and derives place and trophies from one movement value, so that both advance together.
 */
#include "game/pvp/leagues/PvpLeagueTable.h"

#include <cmath>

namespace KV
{

float PvpLeagueTableGeometry::CenterOn(float place) const
{
    const float furthest = std::max(ContentHeight() - ViewHeight, 0.f);
    return std::clamp(TopOf(place) - (ViewHeight - RowHeight) / 2, 0.f, furthest);
}

int PvpLeagueTableGeometry::PoolSize() const
{
    // Three rows beyond the view's height cover the partly visible ones and the row FirstPlace
    // starts early. With a stride of 144 and a view of 1000, ceil(6.94) + 3 gives 10.
    return ToInt32(std::ceil(ViewHeight / Stride())) + 3;
}

int PvpLeagueTableGeometry::FirstPlace(float offset) const
{
    return std::max(ToInt32(std::floor((offset - Padding) / Stride())) - 1, 0);
}

int PvpLeagueTableGeometry::ParticipantAt(int place, int gap, int own)
{
    // With own 2 and gap 4, places 2 and 3 show participants 3 and 4, and place 5 shows 5. Asking
    // for the gap itself yields the participant of the place after it, so callers must leave that
    // place out.
    const int other = place > gap ? place - 1 : place;
    return other >= own ? other + 1 : other;
}

float DurationOf(const PvpLeagueTablePresentation& table, const PvpLeaderboardConfig& config)
{
    return std::max(table.LeavesLeague() ? config.LeagueExitDuration : config.AnimationDuration(), 0.01f);
}

PvpLeaguePlayerMoment PvpLeaguePlayerMoment::At(const PvpLeagueTablePresentation& table,
                                                const PvpLeaderboardConfig& config, float share)
{
    const int before = PvpLeagueRoster::PlayerIndex(table.Before), after = PvpLeagueRoster::PlayerIndex(table.After);
    const int trophiesBefore = table.Before[before].Trophies, trophiesAfter = table.After[after].Trophies;
    PvpLeaguePlayerMoment moment{.Place = static_cast<float>(after), .Trophies = trophiesAfter};
    if (!table.IsAutomatic) return moment;

    if (table.LeavesLeague())
    {
        // The row keeps its old place while Exit grows, since its new place belongs to another
        // league's table.
        moment.Exit = Clamp01(share);
        moment.Place = static_cast<float>(before);
        moment.Motion = {.Movement = moment.Exit, .Finished = share >= 1};
        moment.IsFlying = true;
    }
    else
    {
        const float elapsed = share * DurationOf(table, config);
        moment.Motion = PvpLeagueMotion::Evaluate(config, elapsed, after >= before);
        moment.Place = Lerp(static_cast<float>(before), static_cast<float>(after), moment.Motion.Movement);
        // Without a change of place just the progress is kept; the remaining motion values fall
        // back to their defaults and the row never counts as flying.
        if (before == after)
            moment.Motion = {.Movement = moment.Motion.Movement, .Finished = moment.Motion.Finished};
        else
            moment.IsFlying = elapsed >= config.StartHold && elapsed < config.LandingEnd();
    }
    const float trophies =
        Lerp(static_cast<float>(trophiesBefore), static_cast<float>(trophiesAfter), moment.Motion.Movement);
    moment.Trophies = ToInt32(RoundHalfEven(trophies));
    return moment;
}

} // namespace KV
