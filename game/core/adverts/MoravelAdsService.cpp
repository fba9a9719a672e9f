#include "game/core/adverts/MoravelAdsService.h"

#include "engine/core/Clock.h"
#include "engine/host/Application.h"
#include "partners/MoravelSdk.h"

namespace KV
{

using Partners::MoravelSdk;

float MoravelAdsService::BannerSize() const
{
    return isBannerActive.Value() ? MoravelSdk::Current().BannerHeight() : 0;
}

bool MoravelAdsService::IsNoAdsMode() const
{
    return MoravelSdk::Current().IsPremium();
}

void MoravelAdsService::SetNoAdsMode(bool value)
{
    if (!value) return;
    MoravelSdk::Current().EnablePremium();
    SetBannerActive(false);
}

void MoravelAdsService::SetBannerActive(bool active)
{
    isBannerActive.Set(active && !IsNoAdsMode());
    if (isBannerActive.Value())
        MoravelSdk::Current().ShowBanner();
    else
        MoravelSdk::Current().HideBanner();
}

bool MoravelAdsService::IsInterstitialReady(AdsPlacement placement)
{
    return !showing && !IsNoAdsMode() && MoravelSdk::Current().IsInterstitialAvailable(EnumText(placement));
}

void MoravelAdsService::ShowInterstitial(AdsPlacement placement, std::function<void()> closed)
{
    const bool isShown =
        IsInterstitialReady(placement) && MoravelSdk::Current().ShowInterstitial(EnumText(placement), closed);
    if (!isShown && closed) closed();
}

bool MoravelAdsService::IsRewardedReady(AdsPlacement placement)
{
    return !showing && MoravelSdk::Current().IsRewardedAvailable(EnumText(placement));
}

void MoravelAdsService::ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed)
{
    if (!IsRewardedReady(placement))
    {
        if (closed) closed(false);
        return;
    }
    const auto advert = std::make_shared<Rewarded>(std::move(closed));
    showing = advert;
    MoravelSdk::Current().ShowRewarded(EnumText(placement), [self = Ref(this), advert](bool success) {
        if (self) self->End(advert, success);
    });
}

void MoravelAdsService::Tick()
{
    const Application& application = Application::Current();
    if (!showing || !application.HasFocus() || application.IsPaused()) return;
    showing->Seconds += Clock::Current().UnscaledDelta();
    if (showing->Seconds >= LongestSeconds) End(showing, false);
}

void MoravelAdsService::End(const std::shared_ptr<Rewarded>& advert, bool success)
{
    const auto ended = advert;
    if (showing != ended) return;
    showing = nullptr;
    if (ended->Closed) ended->Closed(success);
}

void MoravelAdsService::OnRewardedOfferShow(AdsPlacement placement, std::string_view extra)
{
    MoravelSdk::Current().TrackRewardedOffer(EnumText(placement), extra, Partners::EventLimit::Enabled);
}

} // namespace KV
