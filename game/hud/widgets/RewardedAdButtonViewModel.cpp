/*
 * Drives a button in two forms: either it shows the advert itself and passes the result to
 * `onComplete`, or a press hands the whole operation to `onRequested`. While enabled, Refresh
 * keeps the readiness current each second, and Press picks the form. ShowAdvert and End share
 * `isBusy` and `request`, which tie a result to the press that began it.
 */
#include "game/hud/widgets/RewardedAdButtonViewModel.h"

#include "engine/async/Combine.h"
#include "engine/async/EverySecond.h"
#include "engine/async/Waits.h"

namespace KV
{

std::shared_ptr<RewardedAdButtonViewModel>
RewardedAdButtonViewModelFactory::Create(AdsPlacement placement, std::function<bool()> canRequest,
                                         std::function<void(bool)> onComplete) const
{
    const std::shared_ptr<RewardedAdButtonViewModel> button(
        new RewardedAdButtonViewModel(ads, placement, std::move(canRequest)));
    button->onComplete = std::move(onComplete);
    return button;
}

std::shared_ptr<RewardedAdButtonViewModel>
RewardedAdButtonViewModelFactory::CreateForOperation(AdsPlacement placement, std::function<bool()> isAvailable,
                                                     std::function<void()> onRequested) const
{
    const std::shared_ptr<RewardedAdButtonViewModel> button(
        new RewardedAdButtonViewModel(ads, placement, std::move(isAvailable)));
    button->onRequested = std::move(onRequested);
    return button;
}

void RewardedAdButtonViewModel::OnEnabled()
{
    WhileEnabled(ShowRewardedVideo.Subscribe([this] { Press(); }));
    WhileEnabled(Placement.Subscribe([this] { Refresh(); }));
    WhileEnabled(EverySecond([this] { Refresh(); })); // nobody tells when an advert is ready
    Refresh();
    // Started once for each enabling, so an offer isn't reported again when readiness comes and
    // goes.
    Forget(ReportOffer(Activity()), this);
}

void RewardedAdButtonViewModel::OnDisabled()
{
    isBusy = false;
    // A result that arrives after this no longer matches in End and is dropped.
    request++;
    IsReady.Set(false);
}

/// What can't be had is no offer.
Task<> RewardedAdButtonViewModel::ReportOffer(Token activity)
{
    co_await NextFrame(activity);
    co_await WaitUntil([this] { return IsReady.Value(); }, activity);
    ads.OnRewardedOfferShow(Placement.Value(), "");
}

void RewardedAdButtonViewModel::Refresh()
{
    IsFree.Set(ads.IsRewardedFree());
    IsReady.Set(onRequested ? canRequest() : !isBusy && ads.IsRewardedReady(Placement.Value()));
}

void RewardedAdButtonViewModel::Press()
{
    if (!onRequested) return ShowAdvert();
    if (!canRequest()) return IsReady.Set(false);
    onRequested();
    // The operation may have disabled the button, and a refresh would then undo the false that
    // OnDisabled set.
    if (IsEnabled()) Refresh();
}

void RewardedAdButtonViewModel::ShowAdvert()
{
    if (isBusy || !canRequest()) return;
    if (!ads.IsRewardedReady(Placement.Value())) return IsReady.Set(false);
    isBusy = true;
    // The first press makes this 1. End(1) moves it to 2, so a second callback with 1 changes
    // nothing.
    const int begun = ++request;
    IsReady.Set(false);
    RewardedVideoRequested.Raise();
    ads.ShowRewarded(Placement.Value(), [self = Ref(*this), begun](bool success) {
        if (self) self->End(begun, success);
    });
}

void RewardedAdButtonViewModel::End(int ended, bool success)
{
    if (!isBusy || ended != request) return;
    isBusy = false;
    request++;
    // The button's own state is settled before the owner hears the result, as the owner may
    // disable it in response.
    Refresh();
    if (onComplete) onComplete(success);
}

} // namespace KV
