#pragma once

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/core/Command.h"
#include "engine/ui/UIView.h"
#include "game/core/inventory/ItemViewModel.h"
#include "game/hud/IHidesLevel.h"
#include "game/hud/widgets/Placement.h"
#include "game/pvp/PvpService.h"
#include "game/pvp/leagues/PvpTopPlayers.h"

namespace KV
{

/// What a league pays to whoever gets there.
class PvpLeaguesRewardViewModel : public ViewModel
{
public:
    PvpLeaguesRewardViewModel(int amount, std::shared_ptr<Sprite> icon, bool isReceived, bool showsAmount)
        : Icon(std::move(icon)), Amount(amount), ShowAmount(showsAmount), Received(isReceived)
    {}

    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<int> Amount;
    Observable<bool> ShowAmount, Received;
    Command<ScreenAnchor> Click; // asks what it is

private:
    BOOST_DESCRIBE_CLASS(PvpLeaguesRewardViewModel, (ViewModel), (Icon, Amount, ShowAmount, Received, Click), (), ())
};

/// One league on the road.
class PvpLeaguesLeagueViewModel : public ViewModel
{
public:
    PvpLeaguesLeagueViewModel(const PvpLeagueConfig& league, LocalizedString topPlayers, bool isLocked,
                              std::vector<std::shared_ptr<PvpLeaguesRewardViewModel>> rewards);

    Observable<LocalizedString> Name, TopPlayers;
    Observable<int> MinimumTrophies;
    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<Color> Ground;
    Observable<bool> Locked;
    ObservableCollection<PvpLeaguesRewardViewModel> Rewards;

private:
    BOOST_DESCRIBE_CLASS(PvpLeaguesLeagueViewModel, (ViewModel),
                         (Name, TopPlayers, MinimumTrophies, Icon, Ground, Locked, Rewards), (), ())
};

/// The road through all leagues, the highest at the top. It shows what was true when it was opened.
class PvpLeaguesScreenViewModel : public ViewModel
{
public:
    PvpLeaguesScreenViewModel(const PvpLeaguesConfig& leagues, const PvpTopPlayers& topPlayers,
                              const PvpDataManager& data, const PvpService& duels,
                              const PlayerProfileDataManager& profile, ItemViewModelFactory& items);

    ObservableCollection<PvpLeaguesLeagueViewModel> Leagues;
    Observable<int> Trophies;
    Observable<std::shared_ptr<Sprite>> Avatar;
    Observable<float> Reached, Best; // shares of the road, from its lower end: today, and ever

    Observable<bool> IsPinAbove{false}, IsPinBelow{false}; // out of sight
    Command<float> PinMoved; // by how much it is out of sight: below zero, it lies further down
    Command<> Focus, Close;
    ObservableEvent<> FocusRequested;

    // Says of one reward what it is.
    Observable<ScreenAnchor> HintPlace;
    ObservableEvent<> HintRequested;

    /// Ends when the player has seen enough.
    Task<> WaitForCloseAsync(Token token) const { return Abandonable(closing.GetTask(), std::move(token)); }

    /// Each league has an equal piece of the road, which begins where one enters the league. In the last one the road
    /// ends there.
    static float PlaceOnRoad(const PvpLeaguesConfig& leagues, int trophies);

protected:
    void OnEnabled() override;

private:
    std::shared_ptr<PvpLeaguesLeagueViewModel> Describe(const PvpLeagueConfig& league) const;

    const PvpTopPlayers& topPlayers;
    const PvpDataManager& data;
    const PvpService& duels;
    ItemViewModelFactory& items;
    CompletionSource<> closing;

    BOOST_DESCRIBE_CLASS(PvpLeaguesScreenViewModel, (ViewModel),
                         (Leagues, Trophies, Avatar, Reached, Best, IsPinAbove, IsPinBelow, PinMoved, Focus, Close,
                          FocusRequested, HintPlace, HintRequested),
                         (), ())
};

class PvpLeaguesScreen : public Window<PvpLeaguesScreenViewModel>, public IHidesLevel
{};

} // namespace KV
