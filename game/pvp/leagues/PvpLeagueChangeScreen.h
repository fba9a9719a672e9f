/*
 * Declares one view model for both directions of a league change, and a window for each. Whoever
 * shows it waits for WaitForCompletionAsync, which ends through Continue, a finished Claim or the
 * given token.
 */
#pragma once

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/ui/UIView.h"
#include "game/hud/IHidesLevel.h"
#include "game/hud/items/RewardContentViewModel.h"
#include "game/pvp/leagues/PvpLeaguesConfig.h"

namespace KV
{

/// Another league. Its rewards were paid when the duel was settled: here they only fly to their counters.
class PvpLeagueChangeScreenViewModel : public ViewModel
{
public:
    PvpLeagueChangeScreenViewModel(const PvpLeagueConfig& league, LocalizedString topPlayers,
                                   std::vector<std::shared_ptr<RewardContentViewModel>> rewards);

    Observable<LocalizedString> LeagueName, TopPlayers;
    Observable<std::shared_ptr<Sprite>> Icon;
    ObservableCollection<RewardContentViewModel> Rewards;
    // Set once in the constructor: false if the league change brings no rewards.
    Observable<bool> ShowReward;
    Command<> Claim, Continue; // nothing while rewards fly

    Task<> WaitForCompletionAsync(Token token) const { return Abandonable(completion.GetTask(), std::move(token)); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Task<> ClaimAsync(Token activity);

    // Never reset, so a view model that has completed can't be waited for anew.
    CompletionSource<> completion;
    // The first holds while rewards fly, the second from the end of a full flight on.
    bool isClaiming = false, isClaimed = false;

    BOOST_DESCRIBE_CLASS(PvpLeagueChangeScreenViewModel, (ViewModel),
                         (LeagueName, TopPlayers, Icon, Rewards, ShowReward, Claim, Continue), (), ())
};

/// After a promotion.
class PvpLeagueChangeScreen : public Window<PvpLeagueChangeScreenViewModel>, public IHidesLevel
{};

// After a demotion. It shares the view model and adds no behaviour; its own type tells the two
// windows apart.
class PvpLeagueDemotionScreen : public Window<PvpLeagueChangeScreenViewModel>, public IHidesLevel
{};

} // namespace KV
