/*
 * Turns a participant into what a row displays; places come in counted from 0 and are shown from
 * 1.
 */
#include "game/pvp/leagues/PvpLeagueRowViewModel.h"

namespace KV
{

void PvpLeagueRowViewModel::Show(const PvpLeagueParticipant& who, int place, int trophies,
                                 const PvpLeaderboardConfig& config)
{
    participant = who;
    const auto medal = static_cast<std::size_t>(place);
    Place.Set(std::to_string(place + 1));
    Name.Set(who.Name);
    Trophies.Set(std::to_string(trophies));
    Avatar.Set(who.Avatar);
    // Places beyond the configured medals get none, which also hides the medal's element.
    Medal.Set(medal < config.Medals.size() ? config.Medals[medal] : nullptr);
    ShowMedal.Set(Medal.Value() != nullptr);
    ShowOnline.Set(who.IsOnline && !who.IsPlayer());
}

void PvpLeaguePlayerRowViewModel::ShowChange(int places)
{
    // Splits the signed change into two amounts that are never negative: -3 gives 0 gained and 3
    // lost.
    PlacesGained.Set(std::max(places, 0));
    PlacesLost.Set(std::max(-places, 0));
    HasGained.Set(places > 0);
    HasLost.Set(places < 0);
}

} // namespace KV
