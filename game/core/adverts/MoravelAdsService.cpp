/*
 * Carries the game's advert calls to the publisher's SDK and keeps the banner in step with the No
 * Ads mode. The mode is on when either the saved data or the SDK says so, and banner and
 * interstitials both ask for it before they show anything. Loading subscribes to the saved flag,
 * and each switch to on hides the banner and is passed to the SDK. Rewarded adverts don't depend
 * on the mode.
 */
#include "game/core/adverts/MoravelAdsService.h"

#include "engine/core/Log.h"
#include "game/common/CountOne.h"
#include "game/core/analytics/AnalyticsService.h"
#include "partners/MoravelSdk.h"

namespace KV
{

using Partners::MoravelSdk;

namespace
{

void LogFailure(std::string_view what, const std::exception& error)
{
    Log::Error("[MoravelAdsService] " + std::string(what) + error.what());
}

} // namespace

Task<> MoravelAdsService::OnEntryPointLoading()
{
    noAdsModeChanged = data.NoAdsMode().Subscribe([this](bool isOn) { FollowNoAdsMode(isOn); });
    // A flag that was already on in the save is followed here, without waiting for a change.
    FollowNoAdsMode(data.NoAdsMode().Value());
    SetBannerActive(false);
    return {};
}

void MoravelAdsService::FollowNoAdsMode(bool isOn)
{
    // Switching the flag off undoes nothing here: the SDK isn't told, and the banner stays as it
    // is.
    if (!isOn) return;
    SetBannerActive(false);
    try
    {
        MoravelSdk::Current().EnablePremium();
    }
    catch (const std::exception& error)
    {
        LogFailure("Premium sync failed; local No Ads remains active: ", error);
    }
}

float MoravelAdsService::BannerSize() const
{
    // The mode is asked again, since the SDK can turn premium after the banner was switched on.
    return isBannerActive.Value() && !IsNoAdsMode() ? MoravelSdk::Current().BannerHeight() : 0;
}

bool MoravelAdsService::IsNoAdsMode() const
{
    return data.NoAdsMode().Value() || MoravelSdk::Current().IsPremium();
}

void MoravelAdsService::SetBannerActive(bool active)
{
    // In No Ads mode a request for true is stored as false and so ends in HideBanner.
    isBannerActive.Set(active && !IsNoAdsMode());
    try
    {
        if (isBannerActive.Value())
            MoravelSdk::Current().ShowBanner();
        else
            MoravelSdk::Current().HideBanner();
    }
    catch (const std::exception& error)
    {
        // After a failed call the banner counts as off, so BannerSize gives 0 and the layout keeps
        // no room for it.
        isBannerActive.Set(false);
        LogFailure("Banner update failed: ", error);
    }
}

bool MoravelAdsService::IsInterstitialReady(AdsPlacement placement)
{
    return !IsNoAdsMode() && MoravelSdk::Current().IsInterstitialAvailable(EnumText(placement));
}

void MoravelAdsService::ShowInterstitial(AdsPlacement placement, std::function<void()> closed)
{
    // All copies of `end` share one waiter, and the first call empties it before running it. The
    // SDK's call and the calls below can therefore both happen, and the caller still hears only
    // one.
    const auto end = [waiter = std::make_shared<std::function<void()>>(std::move(closed))] {
        if (const auto call = std::exchange(*waiter, nullptr)) call();
    };
    if (IsNoAdsMode()) return end();
    try
    {
        // False means that the SDK didn't take the request; the caller is released at once and no
        // view is counted.
        if (!MoravelSdk::Current().ShowInterstitial(EnumText(placement), end)) return end();
        CountOne(data.InterstitialsViewsCounter);
    }
    catch (const std::exception& error)
    {
        LogFailure("Interstitial failed: ", error);
        end();
    }
}

bool MoravelAdsService::IsRewardedReady(AdsPlacement placement)
{
    return MoravelSdk::Current().IsRewardedAvailable(EnumText(placement));
}

void MoravelAdsService::ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed)
{
    MoravelSdk::Current().ShowRewarded(EnumText(placement),
                                       [self = Ref(this), closed = std::move(closed)](bool success) {
                                           // Only the counter needs the service; the caller gets
                                           // its answer even when the service is gone.
                                           if (success && self) CountOne(self->data.RewardedViewsCounter);
                                           if (closed) closed(success);
                                       });
}

void MoravelAdsService::OnRewardedOfferShow(AdsPlacement placement, std::string_view extra)
{
    analytics.TrackRewardedOffer(EnumText(placement), extra);
}

} // namespace KV
