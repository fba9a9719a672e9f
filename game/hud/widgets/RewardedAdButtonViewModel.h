#pragma once

#include "engine/async/Task.h"
#include "engine/core/Command.h"
#include "engine/core/Observable.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/core/adverts/IAdsService.h"

#include <functional>
#include <memory>

namespace KV
{

/// A button that offers a reward for watching an advert, to be shown by `UI/Kit/AdvertButton`. Its owner enables it
/// while it can be seen:
///
///     Multiply(adverts.Create(AdsPlacement::MultiplyLevelReward, [this] { return HasBonus(); },
///                             [this](bool watched) { if (watched) ClaimBonus(); }))
class RewardedAdButtonViewModel : public ViewModel
{
public:
    Observable<bool> IsReady{false};
    Observable<bool> IsFree{false}; // no advert has to be watched
    Observable<AdsPlacement> Placement;
    Command<> ShowRewardedVideo;
    ObservableEvent<> RewardedVideoRequested; // an advert begins

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class RewardedAdButtonViewModelFactory;

    RewardedAdButtonViewModel(IAdsService& ads, AdsPlacement placement, std::function<bool()> canRequest)
        : Placement(placement), ads(ads), canRequest(std::move(canRequest))
    {}

    void Refresh();
    void Press();
    void ShowAdvert();
    void End(int ended, bool success);
    Task<> ReportOffer(Token activity);

    IAdsService& ads;
    std::function<bool()> canRequest;
    std::function<void()> onRequested; // shows the advert in place of this button
    std::function<void(bool)> onComplete;
    int request = 0; // counts those that began or ended: what comes late belongs to an earlier one
    bool isBusy = false;

    BOOST_DESCRIBE_CLASS(RewardedAdButtonViewModel, (ViewModel),
                         (IsReady, IsFree, Placement, ShowRewardedVideo, RewardedVideoRequested), (), ())
};

/// Makes both kinds of such buttons.
class RewardedAdButtonViewModelFactory
{
public:
    explicit RewardedAdButtonViewModelFactory(IAdsService& ads) : ads(ads) {}

    /// The button shows the advert and hands over whether the reward is earned. That is lost when the button was
    /// disabled meanwhile: who grants something that must not be lost takes the other form. `onComplete` may be empty.
    std::shared_ptr<RewardedAdButtonViewModel> Create(AdsPlacement placement, std::function<bool()> canRequest,
                                                      std::function<void(bool success)> onComplete) const;

    /// A press only calls `onRequested`, whose operation shows the advert. `isAvailable` has to ask for a ready advert
    /// itself.
    std::shared_ptr<RewardedAdButtonViewModel> CreateForOperation(AdsPlacement placement,
                                                                  std::function<bool()> isAvailable,
                                                                  std::function<void()> onRequested) const;

private:
    IAdsService& ads;
};

} // namespace KV
