/*
 * Declares what the view of the daily gift can bind to: figures, the choice of button, a
 * countdown, a command and two child view models. The public fields are listed a second time in
 * BOOST_DESCRIBE_CLASS, and Boost.Describe knows only what stands there, so a new field has to be
 * added in both places.
 */
#pragma once

#include "engine/data/LocalizedString.h"
#include "game/hud/items/ItemFlowAnimationViewModel.h"
#include "game/hud/widgets/RewardedAdButtonViewModel.h"

namespace KV
{

class FreeHardOfferService;

/// The gift of the day, as the shop shows it.
class FreeHardOfferViewModel : public ViewModel
{
public:
    FreeHardOfferViewModel(FreeHardOfferService& gifts, const ItemFlowViewModelFactory& flights,
                           const RewardedAdButtonViewModelFactory& adverts);

    // These stay at 0 until OnEnabled runs the first Refresh.
    Observable<int> RewardAmount{0};
    Observable<int> RewardedClaimsRemaining{0}, RewardedClaimsPerDay{0};

    // One of these three.
    Observable<bool> ShowFreeButton{false}, ShowRewardedButton{false}, IsExhausted{false};

    Observable<std::string> TimeUntilReset; // "05:12:44"
    Command<> ClaimFreeCommand;
    // Both children are made in the constructor and are enabled and disabled together with this
    // view model.
    Observable<std::shared_ptr<RewardedAdButtonViewModel>> RewardedAdButton;
    Observable<std::shared_ptr<ItemFlowAnimationViewModel>> RewardDropAnimation;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Refresh();
    Task<> ClaimAsync(bool isRewarded, Token activity);

    FreeHardOfferService& gifts;

    BOOST_DESCRIBE_CLASS(FreeHardOfferViewModel, (ViewModel),
                         (RewardAmount, RewardedClaimsRemaining, RewardedClaimsPerDay, ShowFreeButton,
                          ShowRewardedButton, IsExhausted, TimeUntilReset, ClaimFreeCommand, RewardedAdButton,
                          RewardDropAnimation),
                         (), ())
};

} // namespace KV
