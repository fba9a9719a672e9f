#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/ui/UIView.h"
#include "game/hud/IHidesLevel.h"
#include "game/hud/items/ItemFlowAnimationViewModel.h"
#include "game/pvp/leagues/PvpLeagueRowViewModel.h"
#include "game/pvp/leagues/PvpLeagueTable.h"

namespace KV
{

class CommandsFactory;

/// The table of a league. After a duel, trophies fly into the player's row, which then travels to its new place:
///
///     screen.Prepare(presentation);
///     co_await uiFrame.Show<PvpLeagueScreen>(screen);
///     co_await screen.PlayAsync(token);
///     co_await screen.WaitForCloseAsync(token);
class PvpLeagueScreenViewModel : public ViewModel
{
public:
    PvpLeagueScreenViewModel(const PvpLeaguesConfig& leagues, const PvpLeaderboardConfig& config,
                             const PlayerProfileDataManager& profile, const ItemFlowViewModelFactory& flights,
                             CommandsFactory& commands);

    Observable<LocalizedString> Title, TopPlayers;
    Observable<std::shared_ptr<Sprite>> Icon{nullptr};
    Observable<float> Progress{0};        // to the next league
    Observable<std::string> ProgressText; // "82/150"
    ObservableCollection<PvpLeagueRowViewModel> Rows;
    Observable<std::shared_ptr<PvpLeaguePlayerRowViewModel>> Player{std::make_shared<PvpLeaguePlayerRowViewModel>()};
    Observable<std::shared_ptr<ItemFlowAnimationViewModel>> TrophyFlight;

    Observable<bool> CanScroll{true}; // by hand
    Observable<bool> CanSkip{false};  // the motion, with a tap anywhere
    Observable<bool> ShowCloseButton{false};
    Observable<bool> IsPlayerAbove{false}, IsPlayerBelow{false}; // out of sight
    Observable<bool> CanOpenLeagues{false};                      // not after a duel
    Command<> OpenLeagues{CanOpenLeagues};
    Command<> Close, FocusPlayer;
    ObservableEvent<> FocusRequested;

    void Prepare(PvpLeagueTablePresentation next);

    /// Plays trophies and motion. A request to close ends both at once.
    Task<> PlayAsync(Token token);
    Task<> WaitForCloseAsync(Token token);

    /// For the list: fills the rows that can be seen, and places the player's.
    void Arrange(const PvpLeagueTableGeometry& geometry, float offset);

    const PvpLeagueTablePresentation& Table() const { return table; }

    const PvpLeaguePlayerMoment& Moment() const { return moment; }

    const PvpLeaderboardConfig& Config() const { return config; }

protected:
    void OnEnabled() override;

private:
    Task<> FlyTrophiesAsync(Token token);
    void MoveTo(float share);
    void TellMotion(float elapsed);
    void ShowTrophies(int trophies);
    void ArrangePlayer(const PvpLeagueTableGeometry& geometry, float offset);
    void OpenActionsOf(const PvpLeagueRowViewModel& row, const ScreenAnchor& anchor);

    enum class Stage
    {
        Resting,
        Lifted,
        Landed
    };

    const PvpLeaguesConfig& leagues;
    const PvpLeaderboardConfig& config;
    const PlayerProfileDataManager& profile;
    CommandsFactory& commands;
    PvpLeagueTablePresentation table;
    PvpLeaguePlayerMoment moment;
    CompletionSource<> closing;
    std::vector<Subscription> rowActions;
    std::optional<int> arrivedTrophies; // while they fly, and afterwards
    Stage stage = Stage::Landed;
    float lastTickPlace = 0;
    double lastTick = 0;

    BOOST_DESCRIBE_CLASS(PvpLeagueScreenViewModel, (ViewModel),
                         (Title, TopPlayers, Icon, Progress, ProgressText, Rows, Player, TrophyFlight, CanScroll,
                          CanSkip, ShowCloseButton, IsPlayerAbove, IsPlayerBelow, CanOpenLeagues, OpenLeagues, Close,
                          FocusPlayer, FocusRequested),
                         (), ())
};

class PvpLeagueScreen : public Window<PvpLeagueScreenViewModel>, public IHidesLevel
{};

} // namespace KV
