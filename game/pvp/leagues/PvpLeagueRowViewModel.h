#pragma once

#include "engine/core/Command.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/hud/widgets/Placement.h"
#include "game/pvp/leagues/PvpLeagueRoster.h"

namespace KV
{

/// One row of a league's table. There are only as many as can be seen; each shows whoever stands where it is.
class PvpLeagueRowViewModel : public ViewModel
{
public:
    Observable<std::string> Place, Name, Trophies;
    Observable<std::shared_ptr<Sprite>> Avatar{nullptr}, Medal{nullptr};
    Observable<bool> ShowOnline{false}, ShowMedal{false};
    Observable<bool> IsVisible{false};
    Observable<Vec2> Position;
    Observable<bool> CanOpenActions{false};
    Command<ScreenAnchor> OpenActions;

    const PvpLeagueParticipant& Participant() const { return participant; }

    void Show(const PvpLeagueParticipant& who, int place, int trophies, const PvpLeaderboardConfig& config);

private:
    PvpLeagueParticipant participant;

    BOOST_DESCRIBE_CLASS(PvpLeagueRowViewModel, (ViewModel),
                         (Place, Name, Trophies, Avatar, Medal, ShowOnline, ShowMedal, IsVisible, Position,
                          CanOpenActions, OpenActions),
                         (), ())
};

/// The player's own, which lies over the others and travels.
class PvpLeaguePlayerRowViewModel : public PvpLeagueRowViewModel
{
public:
    ObservableEvent<> Lifting, Falling, Promoted, Landed;
    ObservableEvent<> MovementTicked; // it passes others

    // What it has come to on this way. It stands beside the row, and stays when that leaves for another league.
    Observable<int> PlacesGained{0}, PlacesLost{0};
    Observable<bool> HasGained{false}, HasLost{false};
    Observable<Vec2> ChangePosition;

    /// So many places, below zero for those that were lost.
    void ShowChange(int places);

private:
    BOOST_DESCRIBE_CLASS(PvpLeaguePlayerRowViewModel, (PvpLeagueRowViewModel),
                         (Lifting, Falling, Promoted, Landed, MovementTicked, PlacesGained, PlacesLost, HasGained,
                          HasLost, ChangePosition),
                         (), ())
};

} // namespace KV
