/*
 * Turns the state of the gift service into values for the shop's view, and presses of its two
 * buttons into claims. While enabled it reads everything anew at each Changed and once a second,
 * which also moves the countdown. Free and rewarded claims share one ClaimAsync, which lets the
 * diamonds fly after a grant.
 */
#include "game/shop/gifts/FreeHardOfferViewModel.h"

#include "engine/async/Combine.h"
#include "engine/async/EverySecond.h"
#include "game/common/TimeText.h"
#include "game/shop/gifts/FreeHardOfferService.h"

namespace KV
{

// The member gifts is bound last, after the button is made, so the button's lambdas may run only
// once construction is over. They say this->gifts because the bare name would mean the parameter.
FreeHardOfferViewModel::FreeHardOfferViewModel(FreeHardOfferService& gifts, const ItemFlowViewModelFactory& flights,
                                               const RewardedAdButtonViewModelFactory& adverts)
    : RewardedAdButton(adverts.CreateForOperation(
          FreeHardOfferService::Placement,
          [this] { return this->gifts.Evaluate(true) == RequirementResult::Succeeded; },
          [this] { Forget(ClaimAsync(true, Activity()), this); })),
      RewardDropAnimation(flights.Create(ItemType::HardCurrency)), gifts(gifts)
{}

void FreeHardOfferViewModel::OnEnabled()
{
    RewardedAdButton.Value()->Enable();
    RewardDropAnimation.Value()->Enable();
    WhileEnabled(gifts.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(ClaimFreeCommand.Subscribe([this] { Forget(ClaimAsync(false, Activity()), this); }));
    WhileEnabled(EverySecond([this] {
        gifts.Evaluate(false); // a new day may have begun
        Refresh();
    }));
    // Shows the figures at once instead of leaving the old ones until the next second or change.
    Refresh();
}

void FreeHardOfferViewModel::OnDisabled()
{
    RewardedAdButton.Value()->Disable();
    RewardDropAnimation.Value()->Disable();
}

void FreeHardOfferViewModel::Refresh()
{
    const FreeHardOfferDataManager& data = gifts.Data();
    const bool isFree = data.FreeClaimsRemaining() > 0, isRewarded = data.RewardedClaimsRemaining() > 0;
    RewardAmount.Set(data.Config().RewardAmount);
    RewardedClaimsRemaining.Set(data.RewardedClaimsRemaining());
    RewardedClaimsPerDay.Set(std::max(0, data.Config().RewardedClaimsPerDay));
    // Exactly one of the three flags ends up true: 1 free and 2 rewarded claims left show the free
    // button, 0 and 2 the rewarded one, 0 and 0 exhaustion.
    ShowFreeButton.Set(isFree);
    ShowRewardedButton.Set(!isFree && isRewarded);
    IsExhausted.Set(!isFree && !isRewarded);
    TimeUntilReset.Set(ToClock(gifts.UntilReset()));
}

/// The counter waits for the flight from the frame of the grant on.
Task<> FreeHardOfferViewModel::ClaimAsync(bool isRewarded, Token activity)
{
    const int amount = co_await gifts.ClaimAsync(isRewarded, activity);
    // When the view has gone there is no flight, but the diamonds are in the inventory already.
    if (amount < 1 || activity.IsCancelled()) co_return;
    RewardDropAnimation.Value()->Prepare(amount);
    co_await RewardDropAnimation.Value()->PlayAsync(activity);
}

} // namespace KV
